import { t, tf, tn } from '@/shell/language/translate'
import { formatWaitAge } from './ages'
import { type CentreStats, earliest, type StoreSyncStats, totalsOf } from './storeStats'

export interface Verdict {
  level: 'ok' | 'warn' | 'bad'
  title: string
  sentence: string
}

const waitingTitle = (n: number) => tf('{n} waiting to upload', { n })
const whenOnline = () => t('They upload by themselves as soon as the device is online.')

/** The one thing to know about this phone's records. */
export function verdictOf(stats: CentreStats, parked: number, online: boolean): Verdict {
  if (parked > 0) {
    return {
      level: 'bad',
      title: tn(parked, '{n} needs attention', '{n} need attention'),
      sentence: t(
        'The server refused these records. Read the reason below, fix the record where it lives, then retry.',
      ),
    }
  }
  const { waiting, synced } = totalsOf(stats.stores)
  if (waiting > 0) {
    const oldestAt = earliest(stats.stores.map(store => store.oldestAt))
    const age = oldestAt ? tf('Oldest has waited {age}.', { age: formatWaitAge(oldestAt) }) : ''
    const advice = online
      ? t('They upload by themselves; Sync Now sends them this instant.')
      : whenOnline()
    return { level: 'warn', title: waitingTitle(waiting), sentence: `${age} ${advice}`.trim() }
  }
  if (stats.waitingAnywhere > 0) {
    return { level: 'warn', title: waitingTitle(stats.waitingAnywhere), sentence: whenOnline() }
  }
  if (synced === 0) {
    return {
      level: 'ok',
      title: t('Nothing waiting'),
      sentence: t('No records on this device yet.'),
    }
  }
  return {
    level: 'ok',
    title: tf('All {n} records on server', { n: synced }),
    sentence: t('Everything saved on this device has been uploaded.'),
  }
}

const GLOSSES = [
  ['pending', 'Pending — saved on this device, waiting to reach the server.'],
  ['failed', 'Failed — the last upload did not land; the engine retries it by itself.'],
  ['synced', 'Uploaded — the server has confirmed it.'],
] as const

/** Each status is explained once, under the first store that has a record of it. */
export function glossesOf(store: StoreSyncStats, stores: readonly StoreSyncStats[]) {
  return GLOSSES.filter(([count]) => stores.find(row => row[count] > 0) === store).map(
    ([, gloss]) => t(gloss),
  )
}
