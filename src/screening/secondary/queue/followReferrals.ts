import { computed, ref } from 'vue'
import { type AuthSession, readSession } from '@/records/access/session'
import { emitAppEvent, onAppEvent } from '@/records/appEvents'
import { commitsTo } from '@/records/database/commits'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { REFERRALS_FOLLOWED_KEY } from '@/records/storageKeys'
import { serverNowMs } from '@/records/time/clock'
import { isOnline } from '@/shell/screen/isOnline'
import { stampQueueRefresh, trustedMarker } from './pull/marker'
import { FIRST_LOAD_PAGES, fetchServerPage } from './pull/serverPage'
import { storeReferrals } from './pull/storeReferrals'
import { isCountedFor } from './store/scope'
import { REFERRALS, readUnclosed } from './store/storedReferrals'

/** One reading of the server's pages. Where a weak line ends it, the next call goes on. */
interface Reading {
  /** The user and the post whose referrals they are. */
  of: string
  beganMs: number
  /** Null for a whole reading; the later ones ask for changes. */
  sinceMs: number | null
  page: number
  /** Who waits by the phone's copy, and is still to be heard of in a whole reading. */
  unheard: Set<string>
}

let reading: Reading | null = null
let running: Promise<void> | null = null
let commitsTold = 0

const hasFollowed = ref(false)
onAppEvent('poe-auth-cleared', () => (hasFollowed.value = false))
/** Whether the copy lacks nobody, as far as the server has lately said. */
export const isCopyCurrent = computed(() => hasFollowed.value && isOnline.value)

/**
 * Lets the phone's copy of the referrals follow the server, for screens that list and count it without
 * being the queue: it tells nobody of a new one, which the queue still has to do. Who shows the copy
 * hears `referrals:followed` when it has changed.
 */
export function followReferrals(): Promise<void> {
  running ??= follow().finally(() => (running = null))
  return running
}

async function follow() {
  // Another screen may have written what this one has not shown yet.
  tellOfChanges()
  try {
    await readPages()
    hasFollowed.value = reading === null
  } catch (error) {
    console.warn('[NQ] followReferrals error', error)
  }
  tellOfChanges()
}

function tellOfChanges() {
  const commits = commitsTo(REFERRALS)
  if (commits === commitsTold) return
  commitsTold = commits
  emitAppEvent('referrals:followed')
}

async function readPages() {
  const user = readSession()
  if (!user) return
  const of = `${user.id} ${user.poe_code}`
  if (reading?.of !== of) reading = await beginReading(of, user)
  const current = reading

  while (await readPage(current, user)) current.page += 1
}

/** Takes in the next page; true while there are more to read. */
async function readPage({ of, beganMs, sinceMs, page, unheard }: Reading, user: AuthSession) {
  const answer = await fetchServerPage({ user }, page, sinceMs)
  if (!answer || readSession()?.id !== user.id) return false
  let isStored = true
  const storing = { user, tells: false, onFailure: () => (isStored = false) }
  for await (const received of storeReferrals(answer.items, storing)) {
    for (const { record } of received) unheard.delete(record.client_uuid)
  }
  if (!isStored) return false

  // A post may have years of closed referrals, of which the phone needs no more than the queue does.
  const isEnough = sinceMs === null && page >= FIRST_LOAD_PAGES && unheard.size === 0
  if (page < answer.pages && !isEnough) return true
  deviceStorage.set(REFERRALS_FOLLOWED_KEY, JSON.stringify({ of, at: beganMs }))
  stampQueueRefresh()
  reading = null
  return false
}

async function beginReading(of: string, user: AuthSession): Promise<Reading> {
  const last = parseJson(deviceStorage.get(REFERRALS_FOLLOWED_KEY))
  const sinceMs = isRecord(last) && last.of === of ? trustedMarker(last.at) : null
  const waiting = (await readUnclosed()).filter(
    row => row.sync_status === 'SYNCED' && isCountedFor(row, user),
  )
  return {
    of,
    beganMs: serverNowMs(),
    sinceMs,
    page: 1,
    unheard: new Set(waiting.map(row => row.client_uuid)),
  }
}
