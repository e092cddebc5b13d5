/*
 * Runs the suite's tests one after another and keeps a row per test for the panel. A row goes from
 * pending, for some tests through running, to pass, fail or skip, and is replaced whole at its
 * index. The number of the current test doubles as the lock: it is set before the first await and
 * cleared after the closing log line, so a second start in between does nothing.
 */
import { computed, ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import type { LogEvent } from './eventLog'
import { type Finding, SUITE_TESTS, type SuiteTest, type TestBench } from './suiteTests'

export interface OtaTestCase {
  id: string
  name: string
  description: string
  status: 'pending' | 'running' | 'pass' | 'fail' | 'skip'
  durationMs: number | null
  detail: string | null
  error: string | null
}

function pendingCase({ id, name, description }: SuiteTest): OtaTestCase {
  return { id, name, description, status: 'pending', durationMs: null, detail: null, error: null }
}

/**
 * A test that throws becomes a failed finding, so the tests after it still run.
 */
async function findingOf(test: SuiteTest, bench: TestBench): Promise<Finding> {
  try {
    return await test.run(bench)
  } catch (thrown) {
    const error = errorText(thrown)
    return { passed: false, detail: '', error, log: ['error', `threw: ${error}`] }
  }
}

/** `benchNow` gives the breaker and the latest probe as they are when a test begins. */
export function useTestSuite(logEvent: LogEvent, benchNow: () => Omit<TestBench, 'elapsedMs'>) {
  const cases = ref(SUITE_TESTS.map(pendingCase))
  /** The number of the test in progress, from 1; null between runs. */
  const current = ref<number | null>(null)
  const hasRun = ref(false)

  // Pending and running rows are in none of the three counts.
  const tally = computed(() => {
    const count = (wanted: OtaTestCase['status']) =>
      cases.value.filter(({ status }) => status === wanted).length
    return { pass: count('pass'), fail: count('fail'), skip: count('skip') }
  })

  async function runTest(test: SuiteTest, index: number) {
    const number = index + 1
    const startedAt = Date.now()
    const elapsedMs = () => Date.now() - startedAt
    current.value = number
    // Tests without this mark stay pending until their finding arrives.
    if (test.waits) cases.value[index] = { ...pendingCase(test), status: 'running' }

    const { passed, detail, error, log } = await findingOf(test, { ...benchNow(), elapsedMs })
    // A null in passed means skipped, and only false keeps its error. Untimed tests get 0, because
    // a null duration belongs to rows that have not finished.
    cases.value[index] = {
      ...pendingCase(test),
      status: passed === null ? 'skip' : passed ? 'pass' : 'fail',
      durationMs: test.timed ? elapsedMs() : 0,
      detail: detail || null,
      error: (passed === false && error) || null,
    }
    logEvent(log[0], 'suite', `T${number} ${log[1]}`)
  }

  async function runTestSuite() {
    if (current.value !== null) return
    hasRun.value = true
    cases.value = SUITE_TESTS.map(pendingCase)
    logEvent('info', 'suite', '──── Automated test suite started ────')
    for (const [index, test] of SUITE_TESTS.entries()) await runTest(test, index)
    const { pass, fail, skip } = tally.value
    // Skipped tests do not spoil the result: 9 pass, 0 fail and 1 skip is logged as ok.
    logEvent(
      fail === 0 ? 'ok' : 'error',
      'suite',
      `──── Suite complete: ${pass} pass · ${fail} fail · ${skip} skip ────`,
    )
    current.value = null
  }

  return { cases, current, hasRun, tally, runTestSuite }
}
