/*
 * Condenses the result of an engine flush into a few figures and a level, words it for the screen
 * and keeps a short history on the device. Results and stored entries are both treated as unknown
 * data, and figures that cannot be read count as zero. A flush is summarized first; the summary
 * then goes to the line of text or into the history.
 */
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { sumOf } from '@/records/numbers'
import { readCount, trimmedText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { OutcomeLevel } from '../sendOutcome'

const HISTORY_KEY = 'sync.flushHistory.v1'
/**
 * Applied on reading as well as on writing, so a longer stored list is also cut.
 */
const FLUSH_HISTORY_LIMIT = 10

type FlushFigures = Record<'dur' | 'pushed' | 'deferred' | 'errored' | 'parked', number>

export interface FlushSummary extends FlushFigures {
  /** The engine's reason for doing nothing. */
  skipped?: string
  level: OutcomeLevel
}

export interface FlushHistoryEntry extends FlushFigures {
  at: string
  result: OutcomeLevel
}

/**
 * Asks for each figure by name, so that zeros, summed tallies and stored entries all end up in the
 * same shape.
 */
function figuresBy(count: (figure: keyof FlushFigures) => number): FlushFigures {
  return {
    dur: count('dur'),
    pushed: count('pushed'),
    deferred: count('deferred'),
    errored: count('errored'),
    parked: count('parked'),
  }
}

/** Adds up the tallies of a flush. A case counts in both of its phases. */
export function summarizeFlush(result: unknown, dur: number): FlushSummary {
  // A result that is no record is treated as a skipped flush with the reason "unknown".
  if (!isRecord(result) || result.skipped) {
    const skipped = (isRecord(result) && trimmedText(result.skipped)) || 'unknown'
    return { ...figuresBy(() => 0), skipped, level: 'warn' }
  }
  const tallies = Object.values(result).filter(isRecord)
  // The measured duration must come after the spread, as it replaces the sum made under the same
  // name.
  const figures = {
    ...figuresBy(name => sumOf(tallies, tally => readCount(tally[name]) ?? 0)),
    dur,
  }
  const hasLeftSome = figures.deferred > 0 || figures.parked > 0
  // Errors outweigh what was left behind: 1 errored and 4 deferred give "err", 4 deferred alone
  // give "warn".
  return { ...figures, level: figures.errored > 0 ? 'err' : hasLeftSome ? 'warn' : 'ok' }
}

/**
 * The level is taken out here so that only the figures named in the text are passed on to it.
 */
export function flushLine({ skipped, level: _level, ...figures }: FlushSummary) {
  if (skipped === 'offline') return t('Flush skipped — the device is offline.')
  if (skipped === 'in-progress') return t('Flush skipped — one is already running.')
  if (skipped) return t('Flush skipped — the server asked this phone to wait.')
  return tf(
    'Last flush: {pushed} pushed · {deferred} deferred · {errored} errored · {parked} parked · {dur} ms',
    figures,
  )
}

/** The oldest first. */
export function readFlushHistory(): FlushHistoryEntry[] {
  // Anything but a stored list counts as no history. Entries that are no records are dropped after
  // the cut, so fewer than ten may remain, and an unknown result is read as "warn".
  const stored = parseJson(deviceStorage.get(HISTORY_KEY))
  if (!Array.isArray(stored)) return []
  return stored
    .slice(-FLUSH_HISTORY_LIMIT)
    .filter(isRecord)
    .map(entry => ({
      at: trimmedText(entry.at),
      ...figuresBy(name => readCount(entry[name]) ?? 0),
      result: entry.result === 'ok' || entry.result === 'err' ? entry.result : 'warn',
    }))
}

export function appendFlushHistory(
  history: readonly FlushHistoryEntry[],
  { skipped, level, ...figures }: FlushSummary,
) {
  // A skipped flush leaves the history as it was, and nothing is written.
  if (skipped) return history
  const entry = { at: new Date().toISOString(), ...figures, result: level }
  // With ten entries held, the eleventh pushes out the oldest.
  const latest = [...history, entry].slice(-FLUSH_HISTORY_LIMIT)
  deviceStorage.set(HISTORY_KEY, JSON.stringify(latest))
  return latest
}
