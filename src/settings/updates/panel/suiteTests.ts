// The tests' names and findings go to the release engineer. @englishFile
import { Capacitor } from '@capacitor/core'
import { isRecord } from '@/records/guards'
import { OTA_STATE_KEY } from '@/shell/updates/otaState'
import { settleWithin } from '../../settleWithin'
import { updater } from '../updater'
import type { Breaker } from './circuitBreaker'
import type { LogLevel } from './eventLog'
import { readStoredState } from './storedState'
import {
  ADMIN_PATH,
  askUpdateService,
  HEALTH_PATH,
  healthText,
  readHealth,
  requireUpdateService,
} from './updateService'
import type { OtaServerProbeResult } from './useServerProbe'

/**
 * In milliseconds, for one request and not for a whole test.
 */
const SERVICE_LIMIT_MS = 6000
const IMPORT_LIMIT_MS = 3000
/**
 * The name and the description of test 7 state this limit as 10s, so they change with it.
 */
const CHECK_LIMIT_MS = 10_000

/**
 * What a test is given from outside. The breaker is the panel's own and not a copy, so a test that
 * changes it changes what the panel shows.
 */
export interface TestBench {
  breaker: Breaker
  probe: OtaServerProbeResult | null
  /** Since the test began. */
  elapsedMs(): number
}

/**
 * The outcome of a test that came to an end. A run can also throw or reject, as `testPoll` does
 * when the check fails to settle, so the caller has to handle both.
 */
export interface Finding {
  /** Null when the test does not apply here. */
  passed: boolean | null
  detail: string
  /** Shown only when it failed. */
  error?: string
  /**
   * Level and text of the line for the event log.
   */
  log: [LogLevel, string]
}

/**
 * One entry of the suite. The flags only describe how the test behaves; `run` does not read them.
 */
export interface SuiteTest {
  id: string
  name: string
  description: string
  /** It waits for the network, and is seen to run. */
  waits?: boolean
  /** The others record no time. */
  timed?: boolean
  /**
   * Some tests answer at once and others with a promise, so the result has to be awaited.
   */
  run(bench: TestBench): Finding | Promise<Finding>
}

/**
 * Passes on any status below 500, even a 404: an answer shows that the host can be reached, and
 * what it says is left to the next test.
 */
async function testNetwork({ elapsedMs }: TestBench): Promise<Finding> {
  const { status } = await askUpdateService('HEAD', HEALTH_PATH, SERVICE_LIMIT_MS, 'net-check')
  const passed = status < 500
  return {
    passed,
    detail: `HTTP ${status}`,
    error: `Unexpected status ${status}`,
    log: [passed ? 'ok' : 'error', `network: HTTP ${status} in ${elapsedMs()}ms`],
  }
}

/**
 * Needs both a status of `ok` and the expected shape of the body; either one alone fails.
 */
async function testHealth(): Promise<Finding> {
  const answer = await askUpdateService('GET', HEALTH_PATH, SERVICE_LIMIT_MS, 'health')
  const health = readHealth(answer.json())
  const passed = health.status === 'ok' && health.shapeOk
  const detail = healthText(health)
  return {
    passed,
    detail,
    error: 'The bundles field is missing or the service is not ok — deploy item 1 of its hardening',
    log: [passed ? 'ok' : 'warn', `health shape: ${detail}`],
  }
}

/**
 * Here a refusal is the success. No token is handed over, so the service has to answer 401 with
 * the reason `missing_bearer`; a 200 fails, and so does a 401 for another reason.
 */
async function testAuth(): Promise<Finding> {
  const { status, json } = await askUpdateService('GET', ADMIN_PATH, SERVICE_LIMIT_MS, 'auth')
  const { reason } = json()
  const passed = status === 401 && reason === 'missing_bearer'
  const detail = `HTTP ${status} reason=${reason}`
  return {
    passed,
    detail,
    error: `Expected 401 missing_bearer, got ${status} ${reason}`,
    log: [passed ? 'ok' : 'error', `auth: ${detail}`],
  }
}

/**
 * Asks Capacitor directly and not the updater, so the answer does not depend on the updater's
 * state.
 */
function testNative(): Finding {
  const passed = Capacitor.isNativePlatform()
  return {
    passed,
    detail: passed ? 'isNativePlatform() = true' : 'Running in web preview — OTA is a no-op here',
    error: 'Must run on a physical device with the native APK',
    log: [passed ? 'ok' : 'warn', `native: ${passed}`],
  }
}

async function testPlugin(): Promise<Finding> {
  // An import has no time limit of its own, and without one a load that hangs would hold up the
  // test.
  const plugin = await settleWithin(
    import('@capgo/capacitor-updater'),
    IMPORT_LIMIT_MS,
    'plugin-import',
  )
  const importable = Boolean(plugin.CapacitorUpdater)
  const { pluginReady, isNative } = updater
  // Off a native device the import alone is enough. Importable but not ready passes in a web
  // preview and fails on a phone.
  return {
    passed: importable && (pluginReady || !isNative),
    detail: `importable=${importable} pluginReady=${pluginReady} native=${isNative}`,
    error: isNative ? 'Plugin imported but pluginReady=false — init() may have failed' : undefined,
    log: [importable ? 'ok' : 'error', `plugin: importable=${importable} ready=${pluginReady}`],
  }
}

async function askActiveBundles() {
  const body = (await askUpdateService('GET', HEALTH_PATH, SERVICE_LIMIT_MS)).json()
  // What `readHealth` made of the body comes first; if that is null or undefined, the field is
  // read from the raw body, and without a `bundles` object the result is null.
  return readHealth(body).bundlesActive ?? (isRecord(body.bundles) ? body.bundles.active : null)
}

async function testBundle({ probe }: TestBench): Promise<Finding> {
  // Called here because with a probe result at hand no request follows.
  requireUpdateService()
  // An earlier probe saves a request. If that probe has no count, the service is not asked again,
  // and the detail reads `bundles.active=null`.
  const active = (probe ? probe.bundlesActive : await askActiveBundles()) ?? null
  // The count may come from a raw body, so its type is checked first: a 0 fails, and so does the
  // text "3".
  const passed = typeof active === 'number' && active >= 1
  return {
    passed,
    detail: `bundles.active=${active}`,
    error: 'No bundle is active — publish one with the update service\'s "publish" command',
    log: [passed ? 'ok' : 'warn', `bundle: active=${active}`],
  }
}

/**
 * Runs a real check and reports to the panel's breaker: a throw or a timeout counts as a failed
 * poll, and a good result closes the circuit.
 */
async function testPoll({ breaker, elapsedMs }: TestBench): Promise<Finding> {
  // The limit ends only the wait. A promise cannot be called off, so a slow check may still change
  // the updater's state later. The error is thrown again after it is counted, so that the caller
  // learns of it.
  const result = await settleWithin(updater.checkNow(), CHECK_LIMIT_MS, 'checkNow').catch(error => {
    breaker.recordFailure()
    throw error
  })
  if (result.ok) breaker.closeCircuit()
  // `unsupported` is the right answer off a native device, which `testWebPreview` checks by
  // itself.
  const passed = result.ok || result.reason === 'unsupported'
  const time = `in ${elapsedMs()}ms`
  return {
    passed,
    detail: `ok=${result.ok} reason=${result.ok ? updater.lastResult : result.reason} ${time}`,
    error: `checkNow returned ok=false: ${(!result.ok && result.error) || updater.lastError}`,
    log: [passed ? 'ok' : 'error', `poll: ok=${result.ok} result=${updater.lastResult} ${time}`],
  }
}

async function testWebPreview(): Promise<Finding> {
  // Returns before `checkNow`, so that no second real poll starts on a phone.
  if (updater.isNative) {
    const detail = 'Running on native — cannot test web-only path here'
    return { passed: null, detail, log: ['info', 'skipped (native device)'] }
  }
  const result = await updater.checkNow()
  // A good result has no reason, so it gives undefined and fails the comparison below.
  const reason = result.ok ? undefined : result.reason
  const passed = reason === 'unsupported'
  const detail = `ok=${result.ok} reason=${reason}`
  return {
    passed,
    detail,
    error: `Expected ok=false reason=unsupported, got ${detail}`,
    log: [passed ? 'ok' : 'error', `web: ${detail}`],
  }
}

function testStorage(): Finding {
  // With nothing stored the empty object lets both fields fall back to null, and the test fails in
  // the normal way. A refused storage or broken text throws instead and is passed on to the
  // caller.
  const { lastCheckAt = null, version = null } = readStoredState() ?? {}
  // Looks at what an earlier check left behind and makes none itself, so before any check has been
  // stored it fails.
  const passed = Boolean(lastCheckAt)
  return {
    passed,
    detail: passed
      ? `lastCheckAt=${lastCheckAt} currentBundle=${version}`
      : `${OTA_STATE_KEY} missing or has no lastCheckAt`,
    error: 'OTA state was not persisted — safeStorage.write may be failing',
    log: [passed ? 'ok' : 'error', `persist: ok=${passed} lastCheckAt=${lastCheckAt}`],
  }
}

/**
 * Reads the same circuit that `testPoll` changes, so the finding depends on which of the two ran
 * first.
 */
function testBreaker({ breaker }: TestBench): Finding {
  const { open, failures } = breaker.circuit
  const detail = `open=${open} failures=${failures}`
  return {
    passed: !open,
    detail,
    error: `Circuit is still open with ${failures} failures — poll is being blocked`,
    log: [open ? 'warn' : 'ok', `circuit: ${detail}`],
  }
}

/**
 * For tests whose time is spent waiting for the service. The plugin test sets only `timed`, as it
 * loads a module and sends no request.
 */
const ASKS = { waits: true, timed: true }

/**
 * The names carry their position as a number, and step 10 of `QA_STEPS` refers to test 8 by it, so
 * a test put in between means changing both. The poll stands before the storage and circuit tests,
 * which look at what a check leaves behind.
 */
export const SUITE_TESTS: readonly SuiteTest[] = [
  {
    id: 'net',
    name: '1 — Network reachability',
    description: "The device can reach the update service's host over HTTPS",
    run: testNetwork,
    ...ASKS,
  },
  {
    id: 'health',
    name: '2 — Server health shape',
    description: 'healthz returns 200 + status=ok + bundles.active field present',
    run: testHealth,
    ...ASKS,
  },
  {
    id: 'auth',
    name: '3 — Bearer auth enforcement',
    description: 'GET /admin/apps without token returns 401 missing_bearer',
    run: testAuth,
    ...ASKS,
  },
  {
    id: 'native',
    name: '4 — Native platform detected',
    description: 'The runtime reports a native platform',
    run: testNative,
  },
  {
    id: 'plugin',
    name: '5 — Plugin imported & ready',
    description: 'The updater plugin can be imported and pluginReady is true',
    run: testPlugin,
    timed: true,
  },
  {
    id: 'bundle',
    name: '6 — Active bundle on server',
    description: 'healthz bundles.active ≥ 1 (at least one bundle has been published)',
    run: testBundle,
  },
  {
    id: 'poll',
    name: '7 — checkNow() completes <10s',
    description: 'ota.checkNow() returns within 10s with ok=true or ok=false+unsupported',
    run: testPoll,
    ...ASKS,
  },
  {
    id: 'web',
    name: '8 — Web-preview returns unsupported',
    description: 'Off a native device checkNow() must return ok=false with reason=unsupported',
    run: testWebPreview,
  },
  {
    id: 'persist',
    name: '9 — OTA state persists to storage',
    description: `After a check, ${OTA_STATE_KEY} holds lastCheckAt`,
    run: testStorage,
  },
  {
    id: 'circuit',
    name: '10 — Circuit breaker closes clean',
    description: 'circuit.failures is 0 after a successful poll (circuit self-heals)',
    run: testBreaker,
  },
]
