/*
 * Shows the referral queue over 20,200 stored referrals, times its first cards and then watches
 * three polls that bring nothing new. The store is filled and fetch replaced before the queue
 * starts, so answerQueue stands in for the server from the first request. It also counts the
 * polls, and nextPoll waits on that count, so that each watch begins as a poll does.
 */
import { promiseTimeout } from '@vueuse/core'
import { commitsTo } from '@/records/database/commits'
import { dbPutBatch } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import NotificationsCenter from '@/screening/secondary/queue/NotificationsCenter.vue'
import { referralFromServer } from '@/screening/secondary/serverReferral'
import { longestBlock, officer } from './page'
import { timeFirstCards, until } from './screen'

export interface QueueFigures {
  firstCardsMs: number
  /** The median of three polls. */
  pollBlockMs: number
  pollWrites: number
}

const WAITING = 200
const CLOSED = 20_000
const PAGE_SIZE = 200
/** At the most, also on a slow phone. */
const POLL_TAKES_MS = 1000
/** Referrals of the last five minutes come again with every poll. */
const RECENT = 20

/**
 * Newest first and five minutes apart, with the open ones in front: index 199 is the last that
 * waits, 200 the first that is closed.
 */
const referrals = Array.from({ length: WAITING + CLOSED }, (_, index) =>
  referralFromServer(
    {
      client_uuid: crypto.randomUUID(),
      id: index + 1,
      primary_uuid: crypto.randomUUID(),
      country_code: 'QV',
      status: index < WAITING ? 'OPEN' : 'CLOSED',
      priority: (['CRITICAL', 'HIGH', 'NORMAL', 'NORMAL'] as const)[index % 4],
      created_at: new Date(Date.now() - index * 5 * 60_000).toISOString(),
      traveler_full_name: `Traveller ${index}`,
      gender: 'FEMALE',
      temperature_value: 38.1,
      reason_text: 'Symptoms present. Direction: ENTRY. Sex: FEMALE. Temp: 38.1°C. Priority: HIGH.',
      screener_name: 'Amina Kato',
    },
    officer,
  ),
)

let polls = 0

/** A server that holds what the phone holds. */
async function answerQueue(address: RequestInfo | URL) {
  const query = new URL(String(address), location.href).searchParams
  const isPoll = query.has('updated_after')
  // A poll gets the rows around the border, 190 to 199 still open and 200 to 209 closed. Any other
  // request gets its page: page 1 starts at 0, page 2 at 200.
  const start = isPoll ? WAITING - RECENT / 2 : (Number(query.get('page')) - 1) * PAGE_SIZE
  // Taken from the very rows that were stored, so an answer never tells the phone of a change.
  const items = referrals.slice(start, start + (isPoll ? RECENT : PAGE_SIZE)).map(row => ({
    notification_uuid: row.client_uuid,
    notification_id: row.id,
    notification_status: row.status,
  }))
  if (isPoll) polls += 1
  const total = isPoll ? RECENT : referrals.length
  // 101 pages for the whole queue and one for a poll.
  const pages = Math.ceil(total / PAGE_SIZE)
  const server_time = new Date().toISOString()
  return Response.json({ success: true, data: { items, total, pages, server_time } })
}

const isUpdated = () => document.querySelector('[aria-live=polite]')?.textContent?.includes('ago')

/**
 * Ends when the next poll has been asked, not when its answer has been worked in.
 */
async function nextPoll() {
  const before = polls
  await until(() => polls > before, 10)
}

/** Not the pause before it: so long a watch fills the memory, and clearing that would be measured. */
async function watchPoll() {
  await nextPoll()
  // The timeout does nothing by itself, so what blocks meanwhile is the work of the page.
  return longestBlock(() => promiseTimeout(POLL_TAKES_MS))
}

export default async function measure(): Promise<QueueFigures> {
  await dbPutBatch(STORES.NOTIFICATIONS, referrals)
  globalThis.fetch = answerQueue
  const firstCardsMs = await timeFirstCards(NotificationsCenter)

  // Until all waiting cards stand and an update is told, work of the first load could pass for
  // that of a poll.
  await until(() => isUpdated() && document.querySelectorAll('article').length === WAITING, 200)
  await nextPoll()
  // The count includes earlier commits, such as the filling of the store, so only the difference
  // at the end is reported.
  const commits = commitsTo(STORES.NOTIFICATIONS)
  const blocks: number[] = []
  for (let poll = 1; poll <= 3; poll += 1) blocks.push(await watchPoll())
  const pollBlockMs = blocks.sort((a, b) => a - b)[1] ?? Number.NaN
  return { firstCardsMs, pollBlockMs, pollWrites: commitsTo(STORES.NOTIFICATIONS) - commits }
}
