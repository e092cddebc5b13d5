/*
 * Runs the diagnostic suites in turn and makes a report of them. `runAllDiagnostics` hands each
 * suite to `runProbeSuite`, which turns its probes into one verdict and one sentence, and passes
 * the result to the caller's listener before the next suite starts. `reportText` works on a
 * finished run and counts afresh over the probes of all suites.
 */
import { callListeners } from '@/records/logger/callListeners'
import { makeProbe, type ProbeResult, type ProbeStatus, stopwatch } from './probe'
import { runtimePlatform } from './runtimePlatform'
import { DIAGNOSTIC_SUITES } from './suites/all'

export type SuiteOverall = 'pass' | 'partial' | 'fail' | 'skip'

export interface ProbeSuiteResult {
  id: string
  title: string
  summary: string
  overall: SuiteOverall
  durationMs: number
  tests: ProbeResult[]
}

export type DiagnosticsRun = Awaited<ReturnType<typeof runAllDiagnostics>>

export function countByStatus(probes: readonly Pick<ProbeResult, 'status'>[]) {
  // Each status starts at 0, so the report names all four even when none occurred.
  const counts: Record<ProbeStatus, number> = { pass: 0, warn: 0, fail: 0, skip: 0 }
  for (const { status } of probes) counts[status] += 1
  return counts
}

/**
 * One warning is enough for "partial", as is a pass beside a fail. Skips do not count: a pass and
 * a skip give "pass", while skips alone, or no probes, give "skip".
 */
export function suiteOverall(probes: readonly Pick<ProbeResult, 'status'>[]): SuiteOverall {
  const { pass, warn, fail } = countByStatus(probes)
  if (warn || (pass && fail)) return 'partial'
  if (fail) return 'fail'
  return pass ? 'pass' : 'skip'
}

function summarize(overall: SuiteOverall, tests: readonly ProbeResult[]) {
  return {
    pass: `${tests.length} probe(s) passed.`,
    partial: `${countByStatus(tests).pass}/${tests.length} probes passed; see details.`,
    fail: 'Plugin is not functional in this environment.',
    skip: 'Skipped (not applicable on this device).',
  }[overall]
}

/** Never fails: a suite that breaks down is one failed probe. */
export async function runProbeSuite(
  id: string,
  title: string,
  run: () => Promise<ProbeResult[]>,
): Promise<ProbeSuiteResult> {
  const elapsed = stopwatch()
  // Started before the suite, so that a crash is reported with the time that passed until then.
  const start = makeProbe('suite-init', 'Suite initialisation')
  let tests: ProbeResult[]
  try {
    tests = await run()
  } catch (error) {
    const detail = 'The diagnostic suite itself crashed before running tests.'
    tests = [start.fail(detail, 'Check the imports / module load for the plugin wrapper.', error)]
  }
  const overall = suiteOverall(tests)
  return { id, title, summary: summarize(overall, tests), overall, durationMs: elapsed(), tests }
}

/** Runs the suites one after the other; `onSuite` gets each as soon as it has ended. */
export async function runAllDiagnostics(onSuite: (suite: ProbeSuiteResult) => void) {
  const elapsed = stopwatch()
  const startedAt = new Date().toISOString()
  const suites: ProbeSuiteResult[] = []
  for (const { id, title, run } of DIAGNOSTIC_SUITES) {
    const suite = await runProbeSuite(id, title, run)
    suites.push(suite)
    // Called through `callListeners`, so that an `onSuite` that throws does not stop the remaining
    // suites.
    callListeners([onSuite], suite, 'diagnostics')
  }
  const finishedAt = new Date().toISOString()
  const env = {
    ...runtimePlatform(),
    userAgent: navigator.userAgent || null,
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  }
  return { startedAt, finishedAt, durationMs: elapsed(), env, suites }
}

/** The report that goes to support: JSON, and always in English. */
export function reportText({ finishedAt, durationMs, env, suites }: DiagnosticsRun) {
  const counts = countByStatus(suites.flatMap(({ tests }) => tests))
  // The keys are written in the order given here.
  return JSON.stringify({ generatedAt: finishedAt, durationMs, env, counts, suites }, null, 2)
}
