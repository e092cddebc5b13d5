/*
 * Reduces the counts of records and of waiting work to one verdict: a level, a title and a
 * sentence. The cases are tried in order of gravity: refused records, then anything waiting, then
 * all sent or empty. Sentences are put together from parts, and a part that does not apply is
 * false and drops out. The choice of the status explanations that a store carries stands apart
 * from this.
 */
import { earliest } from '@/records/time/timestamps'
import type { WaitingWork } from '@/records/waitingWork'
import { t, tf, tn } from '@/shell/language/translate'
import { formatWaitAge } from './ages'
import { type StoreSyncStats, totalsOf } from './storeStats'

export interface Verdict {
  level: 'ok' | 'warn' | 'bad'
  title: string
  sentence: string
}

/**
 * Parts come as `condition && text`, so a false one is dropped before the join and leaves no
 * double space.
 */
const joined = (...sentences: (string | false)[]) => sentences.filter(Boolean).join(' ')
const whenOnline = () => t('They upload by themselves as soon as the device is online.')
const ofAccounts = ({ accounts }: WaitingWork) =>
  accounts > 0 && t('Account changes are sent from the Users screen.')

/** How the phone gets rid of what waits. */
export function howItIsSent(work: WaitingWork, byThemselves = whenOnline()) {
  // `total` includes the account changes, so only a surplus over them uploads by itself. Total 3
  // with accounts 3 gives the accounts sentence alone; total 5 with accounts 3 gives both.
  return joined(work.total > work.accounts && byThemselves, ofAccounts(work))
}

/** The one thing to know about this phone's records. `stores` has those of the user's post. */
export function verdictOf(
  stores: readonly StoreSyncStats[],
  work: WaitingWork,
  parked: number,
  online: boolean,
): Verdict {
  if (parked > 0) {
    // Parked records still count as waiting. With total 5 and parked 2, the sentence speaks of 3
    // others.
    const others = work.total - parked
    return {
      level: 'bad',
      title: tn(parked, '{n} needs attention', '{n} need attention'),
      sentence: joined(
        t('The server refused these records. Read below what to do about each.'),
        others > 0 && tn(others, '{n} other waits to upload.', '{n} others wait to upload.'),
        ofAccounts(work),
      ),
    }
  }
  const { waiting, total } = totalsOf(stores)
  // Work can wait outside `stores`, so `work.total` decides here, while `waiting` only decides
  // whether Sync Now is mentioned.
  if (work.total > 0) {
    const oldestAt = earliest(stores.map(store => store.oldestAt))
    const byThemselves =
      online && waiting > 0
        ? t('They upload by themselves; Sync Now sends them this instant.')
        : whenOnline()
    return {
      level: 'warn',
      title: tf('{n} waiting to upload', { n: work.total }),
      sentence: joined(
        oldestAt !== null && tf('Oldest has waited {age}.', { age: formatWaitAge(oldestAt) }),
        howItIsSent(work, byThemselves),
      ),
    }
  }
  const allSent = work.settled
    ? tn(
        work.settled,
        '{n} settled record stays on this phone only.',
        '{n} settled records stay on this phone only.',
      )
    : t('Everything saved on this device has been uploaded.')
  if (total > 0) {
    return {
      level: 'ok',
      title: tf('All {n} records on server', { n: total }),
      sentence: allSent,
    }
  }
  // Without a post there are no stores, whatever the phone holds.
  const isEmpty = stores.length > 0 && !work.settled
  return {
    level: 'ok',
    title: t('Nothing waiting'),
    sentence: isEmpty ? t('No records on this device yet.') : allSent,
  }
}

const GLOSSES = [
  ['pending', 'Pending — saved on this device, waiting to reach the server.'],
  ['failed', 'Failed — the last upload did not land; the engine retries it by itself.'],
  ['synced', 'Uploaded — the server has confirmed it.'],
] as const

/** Each status is explained once, under the first store that has a record of it. */
export function glossesOf(store: StoreSyncStats, stores: readonly StoreSyncStats[]) {
  // Compares by identity, so `store` must be an element of `stores` and not a copy. With pending
  // counts of 0, 2 and 5, the second store gets the gloss.
  return GLOSSES.filter(([count]) => stores.find(row => row[count] > 0) === store).map(
    ([, gloss]) => t(gloss),
  )
}
