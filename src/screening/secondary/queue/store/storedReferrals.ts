import { promiseTimeout } from '@vueuse/core'
import type { SessionUser } from '@/records/access/session'
import { keptRows } from '@/records/database/keptRows'
import { dbGetAllByIndex } from '@/records/database/operations'
import { recordsOf } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import { transact } from '@/records/database/transact'
import { untilWritten } from '@/records/database/untilWritten'
import type { ReferralNotification } from '@/records/kinds/referral'
import { serverNowIso } from '@/records/time/clock'
import { inListOrder, type QueueRow, toQueueRow, waitingSince } from '../queueRow'
import { isCountedFor, isListedFor } from './scope'

export const REFERRALS = STORES.NOTIFICATIONS
export const LOCAL_PAGE_SIZE = 200

/** As much of a stored referral as it takes to order, count and repair a year of them. */
export function outlineOf(stored: ReferralNotification) {
  return {
    client_uuid: stored.client_uuid,
    id: stored.id,
    screening: stored.primary_screening_id,
    isReferral: stored.notification_type === 'SECONDARY_REFERRAL',
    notification_status: stored.status,
    priority: stored.priority || 'NORMAL',
    waitingSinceMs: waitingSince(stored),
    country_code: stored.country_code,
    poe_code: stored.poe_code,
    /** How many of sex and name it holds. */
    filled: Number(Boolean(stored.gender)) + Number(Boolean(stored.traveler_full_name)),
    version: stored.record_version || 0,
    sync_status: stored.sync_status,
    synced_at: stored.synced_at,
    deleted_at: stored.deleted_at,
  }
}

export type Outline = ReturnType<typeof outlineOf>

const keptOutlines = keptRows(REFERRALS, outlineOf)

/**
 * Every row of the store in the order of the keys. The first read after a write takes a while, and
 * those who waited for it go on one by one, so that the screen has a turn between them.
 */
export async function readOutlines() {
  const outlines = await keptOutlines()
  await promiseTimeout(0)
  return outlines
}

/** Makes a reader of what `derive` finds in all rows, kept until the store is written to. */
function ofWholeStore<T>(derive: (outlines: readonly Outline[], user: SessionUser) => T) {
  const kept = new WeakMap<readonly Outline[], { user: SessionUser; found: T }>()
  return async (user: SessionUser) => {
    const outlines = await readOutlines()
    const last = kept.get(outlines)
    if (last?.user === user) return last.found
    const found = derive(outlines, user)
    kept.set(outlines, { user, found })
    return found
  }
}

const keptUnclosed = untilWritten(async () => {
  const byStatus = (status: string) => dbGetAllByIndex(REFERRALS, 'status', status)
  const rows = await Promise.all([byStatus('OPEN'), byStatus('IN_PROGRESS')])
  return rows.flat().filter(({ deleted_at }) => !deleted_at)
})

/** The referrals that wait or are being screened: quick, however many are closed. */
export const readUnclosed = () => keptUnclosed(REFERRALS)

/** The keys of the user's queue in list order, one for each primary screening. */
function listedKeys(outlines: readonly Outline[], user: SessionUser): string[] {
  const best = new Map<string, Outline>()
  for (const row of outlines) {
    const isLive = row.isReferral && !row.deleted_at && row.sync_status !== 'FAILED'
    if (!isLive || !isListedFor(row, user)) continue
    const key = row.screening || row.client_uuid
    const held = best.get(key)
    if (!held || (row.filled - held.filled || row.version - held.version) > 0) best.set(key, row)
  }
  return [...best.values()].sort(inListOrder).map(row => row.client_uuid)
}

const readListedKeys = ofWholeStore(listedKeys)

export async function readReferrals(uuids: readonly string[]): Promise<ReferralNotification[]> {
  const referrals: ReferralNotification[] = []
  for await (const slice of recordsOf(REFERRALS, uuids)) {
    referrals.push(...slice.filter(stored => stored !== undefined))
  }
  return referrals
}

/** One page of the user's queue; empty when the store cannot be read. */
export async function readIdbPage(user: SessionUser, offset = 0): Promise<QueueRow[]> {
  try {
    const keys = (await readListedKeys(user)).slice(offset, offset + LOCAL_PAGE_SIZE)
    return (await readReferrals(keys)).map(toQueueRow)
  } catch (error) {
    console.warn('[NQ] readIdbPage', error)
    return []
  }
}

/** The user's whole queue in list order, a slice of the store at a time. */
export async function* readWholeQueue(user: SessionUser): AsyncGenerator<QueueRow[]> {
  for await (const slice of recordsOf(REFERRALS, await readListedKeys(user))) {
    yield slice.filter(stored => stored !== undefined).map(toQueueRow)
  }
}

/** The first page without its closed rows, for which the whole store has to be read. */
export async function readUnclosedPage(user: SessionUser): Promise<ReferralNotification[]> {
  const unclosed = await readUnclosed()
  const keys = new Set(listedKeys(unclosed.map(outlineOf), user).slice(0, LOCAL_PAGE_SIZE))
  return unclosed.filter(({ client_uuid }) => keys.has(client_uuid))
}

/** `unstored` rows count in place of the store's. */
export async function countUnclosed(user: SessionUser, unstored: readonly QueueRow[]) {
  const replaced = new Set(unstored.map(row => row.notification_uuid))
  const stored = (await readUnclosed()).filter(row => !replaced.has(row.client_uuid))
  const others = unstored.map(row => ({ ...row, status: row.notification_status }))
  const counted = [...stored, ...others].filter(
    row => row.status !== 'CLOSED' && isCountedFor(row, user),
  )
  const open = counted.filter(({ status }) => status === 'OPEN')
  return {
    openCount: open.length,
    inProgressCount: counted.length - open.length,
    criticalOpenCount: open.filter(({ priority }) => priority === 'CRITICAL').length,
  }
}

export const countClosed = ofWholeStore((outlines, user) => {
  const isCounted = (row: Outline) =>
    row.notification_status === 'CLOSED' && !row.deleted_at && isCountedFor(row, user)
  return outlines.filter(isCounted).length
})

type Changes = Partial<ReferralNotification> | null

/**
 * Changes fields of a referral as it is stored at that moment, and gives the result; null when the
 * phone does not hold it or `changesTo` gives none. A sent row stays sent.
 */
export function reviseReferral(uuid: string, changesTo: (stored: ReferralNotification) => Changes) {
  return transact(REFERRALS, async tx => {
    const stored = await tx.get(REFERRALS, uuid)
    const changes = stored && changesTo(stored)
    return (
      changes && tx.putServerCopy(REFERRALS, { ...stored, updated_at: serverNowIso(), ...changes })
    )
  })
}

/** For what the server or a case already holds: if the write fails, the next pull brings it. */
export async function noteOnReferral(...revision: Parameters<typeof reviseReferral>) {
  await reviseReferral(...revision).catch(error => console.warn('[NQ] referral not stored', error))
}
