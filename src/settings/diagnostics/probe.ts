import { errorText } from '@/records/logger/errorText'
import { settleWithin } from '../settleWithin'

export type ProbeStatus = 'pass' | 'warn' | 'fail' | 'skip'

/** The fields stand in the order in which the report writes them. */
export interface ProbeResult {
  id: string
  name: string
  status: ProbeStatus
  detail: string
  /** What may set it right. */
  hint?: string
  error: { name: string; message: string; stack: string | null } | null
  durationMs: number
}

export type Verdicts = ReturnType<typeof makeProbe>

/** One check of a subject, which is mostly the module of a plugin's wrapper. */
export interface Probe<Subject = void> {
  id: string
  name: string
  /** Gives one of the verdicts. */
  check(verdict: Verdicts, subject: Subject): ProbeResult | Promise<ProbeResult>
  /** The detail when the check throws or runs out of time, and the hint that goes with it. */
  threw: string
  threwHint?: string
}

const IMPORT_LIMIT_MS = 6000
const CALL_LIMIT_MS = 4000
const STACK_LINES = 8

/** The result tells the whole milliseconds since this call. */
export function stopwatch() {
  const startedAt = performance.now()
  return () => Math.round(performance.now() - startedAt)
}

function describeError(error: unknown): ProbeResult['error'] {
  const { name, stack }: Partial<Error> = Object(error)
  return {
    name: name || 'Error',
    message: errorText(error) || String(error),
    stack: stack?.split('\n').slice(0, STACK_LINES).join('\n') || null,
  }
}

/** Starts a probe's clock; each of the four verdicts ends it. */
export function makeProbe(id: string, name: string) {
  const elapsed = stopwatch()
  function end(status: ProbeStatus, detail: string, hint?: string, error?: unknown): ProbeResult {
    return {
      id,
      name,
      status,
      detail,
      ...(hint && { hint }),
      error: error === undefined ? null : describeError(error),
      durationMs: elapsed(),
    }
  }
  return {
    pass: (detail = 'OK') => end('pass', detail),
    warn: (detail: string, hint?: string, error?: unknown) => end('warn', detail, hint, error),
    fail: (detail: string, hint?: string, error?: unknown) => end('fail', detail, hint, error),
    skip: (detail = 'Skipped') => end('skip', detail),
  }
}

/** One after the other; whatever a probe throws becomes its verdict. */
export async function runProbes<Subject>(probes: readonly Probe<Subject>[], subject: Subject) {
  const results: ProbeResult[] = []
  for (const { id, name, check, threw, threwHint } of probes) {
    const verdict = makeProbe(id, name)
    try {
      results.push(await check(verdict, subject))
    } catch (error) {
      results.push(verdict.fail(threw, threwHint, error))
    }
  }
  return results
}

export const imported = <Module>(label: string, loading: Promise<Module>) =>
  settleWithin(loading, IMPORT_LIMIT_MS, label)

export const answered = <Answer>(label: string, call: Promise<Answer>) =>
  settleWithin(call, CALL_LIMIT_MS, label)

/** Passes true and false alike: the probe asks whether the wrapper answers, not what. */
export function judgeFlag(verdict: Verdicts, label: string, answer: unknown, otherwise: string) {
  return typeof answer === 'boolean' ? verdict.pass(`${label}=${answer}`) : verdict.fail(otherwise)
}
