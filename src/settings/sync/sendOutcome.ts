/*
 * Puts the result of a sending run into words: a level, a title and sometimes a description. One
 * function judges a run over everything, the other a run over a single store. Both take their
 * numbers from the result, and the first also looks at the work still waiting.
 */
import type { SyncAllResult, SyncNowResult } from '@/records/sync'
import { waitingWork } from '@/records/waitingWork'
import { t, tf } from '@/shell/language/translate'
import { howItIsSent } from './verdict'

export type OutcomeLevel = 'ok' | 'warn' | 'err'

/**
 * Maps each level to the tone it is shown in.
 */
export const LEVEL_TONES = { ok: 'success', warn: 'warning', err: 'danger' } as const

export interface SyncOutcome {
  level: OutcomeLevel
  title: string
  desc?: string
}

/** Why a record was not sent, in the server's or the engine's words. */
export const reasonOf = ({ error, detail }: SyncNowResult) => error || detail || t('Not sent yet')

export function outcomeOfAll({ total, synced: sent, results }: SyncAllResult): SyncOutcome {
  // Nothing was tried in this run, yet work may still wait. The description then tells how that
  // work will be sent.
  if (total === 0) {
    const work = waitingWork.value
    const desc = work?.total ? howItIsSent(work) : t('All local records are already uploaded.')
    return { level: 'ok', title: t('Nothing to sync'), desc }
  }
  // Only the first unsent record gives its reason, however many there are.
  const unsent = results.find(({ ok }) => !ok)
  if (!unsent) return { level: 'ok', title: tf('Sync complete — {sent} uploaded', { sent }) }
  const reason = reasonOf(unsent)
  // Of 5 records, 0 sent is an error, while 3 sent is a warning that reads "3 uploaded · 2 not
  // sent yet".
  if (sent === 0) return { level: 'err', title: t('Sync failed'), desc: reason }
  return {
    level: 'warn',
    title: tf('{sent} uploaded · {failed} not sent yet', { sent, failed: total - sent }),
    desc: tf('First reason: {reason}', { reason }),
  }
}

export function outcomeOfStore(label: string, { total, synced: sent }: SyncAllResult): SyncOutcome {
  const failed = total - sent
  // A run that found nothing, 0 of 0, counts as ok and reads "0 uploaded".
  return failed === 0
    ? { level: 'ok', title: tf('{label}: {sent} uploaded', { label, sent }) }
    : {
        level: 'warn',
        title: tf('{label}: {sent} sent · {failed} not sent yet', { label, sent, failed }),
      }
}
