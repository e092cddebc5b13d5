import type { SessionUser } from '@/records/access/session'
import { isRecord, recordList } from '@/records/guards'
import { askPatiently } from '@/records/server/askPatiently'
import { updateServerSkew } from '@/records/time/clock'
import { normalizeRecordTimestamps, parseTimestamp } from '@/records/time/timestamps'
import { isFlagSet, looseText, readCount, upperCode } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import type { ReferralFacts } from '../../serverReferral'

const SERVER_PAGE_SIZE = 200
export const FIRST_LOAD_PAGES = 5
/** A row may be stamped a while before the server shows it. */
const PULL_LOOKBACK_MS = 5 * 60_000

/** A referral of the server's queue, its times in UTC. */
export type QueueServerItem = ReferralFacts

const text = (value: unknown) => looseText(value) || null

function oneOf<const Code extends string>(codes: readonly Code[], value: unknown) {
  return codes.find(code => code === upperCode(value)) ?? null
}

export const readUserId = (value: unknown) => (typeof value === 'number' ? value : text(value))

/** Null without a uuid. Of the claim and the void mark, one that is left out stays undefined. */
function readQueueItem(given: unknown): QueueServerItem | null {
  const item = normalizeRecordTimestamps(given, 'notification')
  if (!isRecord(item) || !looseText(item.notification_uuid)) return null
  const ifNamed = <Value>(field: string, read: (value: unknown) => Value) =>
    field in item ? read(item[field]) : undefined
  return {
    client_uuid: looseText(item.notification_uuid),
    id: readCount(item.notification_id),
    status: oneOf(['OPEN', 'IN_PROGRESS', 'CLOSED'], item.notification_status),
    priority: oneOf(['CRITICAL', 'HIGH', 'NORMAL'], item.priority),
    reason_code: text(item.reason_code),
    reason_text: text(item.reason_text),
    assigned_role_key: text(item.assigned_role_key),
    assigned_user_id: ifNamed('assigned_user_id', readUserId),
    assigned_user_name: ifNamed('assigned_user_name', text),
    is_voided_primary: ifNamed('is_voided_primary', isFlagSet),
    public_ref: text(item.public_ref),
    primary_screening_id: text(item.primary_screening_id),
    primary_uuid: text(item.primary_uuid),
    created_at: text(item.notification_created_at),
    updated_at: text(item.notification_updated_at) ?? text(item.updated_at),
    opened_at: text(item.notification_opened_at) ?? text(item.opened_at),
    closed_at: text(item.notification_closed_at) ?? text(item.closed_at),
    record_version: readCount(item.record_version),
    screener_name: text(item.screener_name),
    gender: oneOf(['MALE', 'FEMALE', 'OTHER', 'UNKNOWN'], item.gender),
    traveler_direction: oneOf(['ENTRY', 'EXIT', 'TRANSIT'], item.traveler_direction),
    temperature_value: readCount(item.temperature_value),
    temperature_unit: oneOf(['C', 'F'], item.temperature_unit),
    traveler_full_name: text(item.traveler_full_name),
    captured_at: text(item.captured_at),
    country_code: text(item.country_code),
    province_code: text(item.province_code),
    pheoc_code: text(item.pheoc_code),
    district_code: text(item.district_code),
    poe_code: text(item.poe_code),
  }
}

export interface ServerPage {
  items: QueueServerItem[]
  total: number
  page: number
  pages: number
  /** 0 when the server did not tell. */
  serverTimeMs: number
}

export interface PageAsker {
  user: SessionUser
  ended?: AbortSignal
  /** Runs when the answer takes longer than an officer waits for it. */
  goOn?: () => void
}

/** One page of the queue, or of its changes since the marker; null when no list came. */
export async function fetchServerPage(
  { user, ended, goOn }: PageAsker,
  page = 1,
  markerMs: number | null = null,
): Promise<ServerPage | null> {
  if (!isOnline.value || !user.id) return null
  const updated_after = markerMs && new Date(markerMs - PULL_LOOKBACK_MS).toISOString()
  const query = { user_id: user.id, status: 'ALL', page, per_page: SERVER_PAGE_SIZE, updated_after }
  const askedAt = Date.now()
  const { data } = await askPatiently('/referral-queue', { query, signal: ended }, goOn)
  if (!isRecord(data)) return null
  const items = recordList(data.items)
  if (!items) return null
  const serverTimeMs = parseTimestamp(data.server_time, 'server')
  if (serverTimeMs) updateServerSkew(serverTimeMs, Date.now(), askedAt)
  return {
    items: items.map(readQueueItem).filter(item => item !== null),
    total: readCount(data.total) ?? 0,
    page: readCount(data.page) || page,
    pages: readCount(data.pages) || 1,
    serverTimeMs,
  }
}

/**
 * All changes since the marker as one page, or the first of the whole queue; null when one is missing.
 * `take` gets the items of each as it comes, and tells whether they were stored.
 */
export async function fetchChanges(
  asker: PageAsker,
  markerMs: number | null,
  take: (items: QueueServerItem[]) => Promise<boolean>,
) {
  const items: QueueServerItem[] = []
  let areStored = true
  for (let page = 1; ; page += 1) {
    const answer = await fetchServerPage(asker, page, markerMs)
    if (!answer) return null
    areStored = (await take(answer.items)) && areStored
    items.push(...answer.items)
    if (markerMs === null || page >= answer.pages) return { ...answer, items, areStored }
  }
}

/** The first pages as one, under the number of the last that answered; null when none did. */
export async function fetchFirstPages(asker: PageAsker) {
  let pulled: ServerPage | null = null
  for (let page = 1; page <= FIRST_LOAD_PAGES; page += 1) {
    const answer = await fetchServerPage(asker, page)
    if (!answer) break
    const before: Partial<ServerPage> = pulled ?? {}
    pulled = {
      ...answer,
      page,
      items: [...(before.items ?? []), ...answer.items],
      serverTimeMs: answer.serverTimeMs || before.serverTimeMs || 0,
    }
    if (answer.page >= answer.pages) break
  }
  if (!pulled) return null
  const stoppedAtLimit = pulled.page === FIRST_LOAD_PAGES && pulled.pages > FIRST_LOAD_PAGES
  return { ...pulled, complete: !stoppedAtLimit }
}
