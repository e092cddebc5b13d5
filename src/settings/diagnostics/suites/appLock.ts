/*
 * Checks the wrapper for biometrics and PIN without touching the user's own PIN. The enrolment
 * probe only reads, and the hash probe enrols and verifies against a store in memory that it makes
 * for itself. The hardware probe asks only whether biometrics are available.
 */
import type { PinStore } from '@/shell/plugins/biometric'
import { answered, judgeFlag } from '../probe'
import { runtimePlatform } from '../runtimePlatform'
import { wrapperSuite } from './wrapperSuite'

const TEST_PIN = '246810'
/**
 * Has to differ from the test PIN, since the probe passes only if this one is turned down.
 */
const WRONG_PIN = '135791'

/** The test PIN must never get near the real one, which it would replace. */
function storeInMemory(): PinStore {
  const values = new Map<string, string>()
  return {
    get: key => values.get(key) ?? null,
    // `Map.set` returns the map, which `Boolean` turns into the true that tells of a successful
    // write.
    set: (key, value) => Boolean(values.set(key, value)),
    remove: key => values.delete(key),
  }
}

export const probeBiometric = wrapperSuite(
  {
    label: 'import wrapper',
    // Loaded only when the suite runs, so a wrapper that cannot load fails here and not where the
    // suites are listed.
    load: () => import('@/shell/plugins/biometric'),
    needs: ['hasPin'],
    found: 'hasPin / enrollPin / verifyPin exported.',
    missing: 'Expected exports missing.',
    notLoaded: 'Could not import wrapper.',
  },
  () => [
    {
      id: 'has-pin',
      name: 'Reports current PIN enrolment',
      threw: 'hasPin() threw.',
      check: (verdict, { hasPin }) =>
        judgeFlag(verdict, 'hasPin()', hasPin(), 'hasPin() did not return a boolean.'),
    },
    {
      id: 'crypto-roundtrip',
      name: 'PIN hash round-trips correctly (with a fixed test PIN)',
      threw: 'Crypto round-trip threw.',
      threwHint:
        'crypto.subtle may be missing; the wrapper then falls back to a non-cryptographic hash.',
      async check({ pass, fail }, { enrollPin, verifyPin }) {
        const store = storeInMemory()
        // Thrown so that it is reported with `threw` and its hint, apart from a wrong answer of
        // `verifyPin`.
        if (!(await enrollPin(TEST_PIN, store)))
          throw new Error('enrollPin returned false for valid 6-digit PIN')
        const good = await verifyPin(TEST_PIN, store)
        // Without this second call, a `verifyPin` that accepts everything would pass.
        const bad = await verifyPin(WRONG_PIN, store)
        return good && !bad
          ? pass('verifyPin returned true for the right PIN, false for the wrong one.')
          : fail(
              `verifyPin returned good=${good}, bad=${bad}.`,
              'Check sha256Hex/randomSalt in plugins/biometric.',
            )
      },
    },
    {
      id: 'hw-probe',
      name: 'Hardware probe (biometricAvailable)',
      threw: 'biometricAvailable() threw.',
      async check({ pass, warn }, { biometricAvailable }) {
        const hardware = await answered('biometricAvailable', biometricAvailable())
        // Off a phone the result is a warning whatever the answer, as it says nothing about real
        // hardware.
        if (!runtimePlatform().isNative)
          return warn(`Non-native: hardware probe returned ${JSON.stringify(hardware)}.`)
        return hardware.available
          ? pass(`Hardware reports available: type=${hardware.type}`)
          : warn(
              'Hardware reports unavailable. The PIN fallback still works.',
              'Enrol a fingerprint/face in OS settings to enable.',
            )
      },
    },
  ],
)
