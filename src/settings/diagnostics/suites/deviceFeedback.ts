/*
 * Probes the two wrappers that act on the device itself, vibration and keeping the screen on. Each
 * wrapper is loaded only when its suite runs. The haptics probe really calls the wrapper, while
 * the keep-awake probes change nothing.
 */
import { settleWithin } from '../../settleWithin'
import { judgeFlag } from '../probe'
import { availabilityProbe, wrapperSuite } from './wrapperSuite'

const HAPTIC_LIMIT_MS = 2000

export const probeHaptics = wrapperSuite(
  {
    load: () => import('@/shell/plugins/haptics'),
    needs: ['hapticLight'],
    found: 'hapticLight / hapticSuccess / hapticError exported.',
  },
  () => [
    {
      id: 'flag',
      name: 'Honours the haptics.enabled flag',
      threw: 'Threw reading flag.',
      check(verdict, { hapticsEnabled }) {
        const otherwise = 'hapticsEnabled() did not return a boolean.'
        // Haptics that are switched off pass too; only an answer that is no boolean fails.
        return judgeFlag(verdict, 'hapticsEnabled()', hapticsEnabled(), otherwise)
      },
    },
    {
      id: 'non-throwing',
      name: 'hapticLight() never throws',
      threw: 'hapticLight() threw — should be a no-op when unavailable.',
      async check({ pass }, { hapticLight }) {
        // `Promise.resolve` takes a plain return value as well as a promise. A call that hangs is
        // given up after 2000 ms and counts as a throw.
        await settleWithin(Promise.resolve(hapticLight()), HAPTIC_LIMIT_MS, 'hapticLight')
        return pass('Returned without throwing.')
      },
    },
  ],
)

/** Only reads: an open case may be holding the screen on. */
export const probeKeepAwake = wrapperSuite(
  {
    load: () => import('@/shell/plugins/keepAwake'),
    needs: ['activate'],
    found: 'activate / deactivate exported.',
  },
  () => [
    {
      id: 'initial-state',
      name: 'Reports inactive at start',
      threw: 'isActive() threw.',
      // Anything but false is a warning and no failure, since the wrapper may rightly be in use.
      check: ({ pass, warn }, { isActive }) =>
        isActive() === false
          ? pass('isActive()=false (expected on a fresh probe).')
          : warn(
              'isActive()=true — another part of the app already activated keep-awake. The probe will not toggle to avoid disturbing it.',
            ),
    },
    availabilityProbe('Wrapper isAvailable() resolves'),
  ],
)
