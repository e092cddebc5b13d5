import type { AlertOperation, NotedAlert } from '@/records/alertOutbox'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { ServerAlertRow } from '@/records/kinds/alert'
import type { JsonObject } from '@/records/server/requestJson'
import { looseText } from '@/records/values'
import { currentUser } from '@/shell/signIn/currentUser'
import { readAlertRow } from '../../alertRow'
import { noteCaseFile, withOwnWrite } from '../outbox/notedAlert'

const INDEX_KEY = 'AWR_CACHE_INDEX_V1'
const MOST_ENTRIES = 25
const DROPPED_WHEN_FULL = 5

const entryKey = (alertId: number) => `AWR_CACHE_${alertId}`

export interface CaseFileCacheEntry {
  /** As the server sent it, with the changes of the writes made since. */
  data: JsonObject
  cached_at: string
  /** What of it the server holds. */
  noted: NotedAlert
}

const isNotedAlert = (value: unknown): value is NotedAlert =>
  isRecord(value) && Array.isArray(value.own)

/** An entry holds a traveller's identity and its loader's rights, so no other user finds it. */
export function readCaseFileCache(alertId: number, userId: number): CaseFileCacheEntry | null {
  const entry = alertId ? parseJson(deviceStorage.get(entryKey(alertId))) : null
  if (!isRecord(entry) || !isRecord(entry.data)) return null
  if (entry.user_id != null && Number(entry.user_id) !== userId) return null
  const noted = isNotedAlert(entry.noted) ? entry.noted : noteCaseFile(entry.data)
  return { data: entry.data, cached_at: looseText(entry.cached_at), noted }
}

export function writeCaseFileCache(
  alertId: number,
  userId: number,
  data: JsonObject,
  noted = noteCaseFile(data),
) {
  if (!alertId) return
  const entry = { data, cached_at: new Date().toISOString(), user_id: userId, noted }
  if (!makingRoom(() => deviceStorage.set(entryKey(alertId), JSON.stringify(entry)))) return
  keepFirst(MOST_ENTRIES, [alertId, ...readCacheIndex().filter(id => id !== alertId)])
}

/** What the server has taken, or may have, until its next case file brings it. */
export function cacheOwnWrite(write: AlertOperation, hasArrived: boolean) {
  const { alert_id, uid, kind, body } = write
  const entry = readCaseFileCache(alert_id, uid)
  if (!entry) return
  const isRecorded = hasArrived && kind === 'outcome.record'
  const data = isRecorded ? { ...entry.data, case_outcome: body } : entry.data
  writeCaseFileCache(alert_id, uid, data, withOwnWrite(entry.noted, write, hasArrived))
}

/** When storage is full, the oldest case files go: the server can send them again. */
export function makingRoom(store: () => boolean) {
  if (store()) return true
  const index = readCacheIndex()
  keepFirst(Math.max(index.length - DROPPED_WHEN_FULL, 0), index)
  return store()
}

/** The signed-in user's cached alerts, the most recently stored first. */
export function listCachedAlerts() {
  const userId = Number(currentUser.value?.id) || 0
  return readCacheIndex().flatMap(id => {
    const entry = readCaseFileCache(id, userId)
    return entry ? [{ id, cached_at: entry.cached_at, alert: readAlertRow(entry.data.alert) }] : []
  })
}

export function patchCachedAlert(data: JsonObject, fields: ServerAlertRow): JsonObject {
  return isRecord(data.alert) ? { ...data, alert: { ...data.alert, ...fields } } : data
}

const timelineOf = ({ timeline }: JsonObject): unknown[] =>
  Array.isArray(timeline) ? timeline : []

export function addPendingTimelineEvent(data: JsonObject, fields: JsonObject): JsonObject {
  const event = {
    pending: true,
    created_at: new Date().toISOString(),
    severity: 'INFO',
    event_category: 'WORKFLOW',
    ...fields,
  }
  return { ...data, timeline: [event, ...timelineOf(data)] }
}

/** Puts the alert back to what it was `before` a pending event, unless the server has told of it since. */
export function takeBackPending(data: JsonObject, id: string, { alert }: JsonObject): JsonObject {
  const events = timelineOf(data)
  const others = events.filter(event => !isRecord(event) || event.id !== id)
  return others.length < events.length ? { ...data, alert, timeline: others } : data
}

function readCacheIndex(): number[] {
  const index = parseJson(deviceStorage.get(INDEX_KEY))
  return Array.isArray(index) ? index.map(Number) : []
}

function keepFirst(count: number, index: number[]) {
  for (const id of index.slice(count)) deviceStorage.remove(entryKey(id))
  deviceStorage.set(INDEX_KEY, JSON.stringify(index.slice(0, count)))
}
