import { readCount } from '@/records/values'

// The phone names a notice by a whole number, and a notice takes the place of one with its number.

/** The server's number of a record, or the uuid of one that the server has not seen yet. */
export type RecordId = number | string | null | undefined

const NOTICE_KIND_BASES = {
  ACKNOWLEDGED: 500_000,
  CLOSED: 600_000,
  REOPENED: 700_000,
  ESCALATED: 800_000,
  REASSIGNED: 900_000,
  PHEIC: 1_100_000,
  COMMENT: 1_200_000,
  FOLLOWUP: 1_300_000,
  REFERRAL: 1_400_000,
  OVERRIDE: 1_500_000,
  SYNC_FAIL: 1_600_000,
}

export type EventKind = keyof typeof NOTICE_KIND_BASES

const BAND = 1_000_000

const numberOf = (id: RecordId) => readCount(id) ?? 0

export const alertNoticeId = (id: RecordId) => 100_000 + (numberOf(id) % BAND)

export const screeningNoticeId = (id: RecordId) => 200_000 + (numberOf(id) % BAND)

/** Tasks that wait to be sent have only their uuid, and each of their reminders must ring. */
export function followupNoticeId(id: RecordId) {
  return 300_000 + ((readCount(id) ?? stableHash(String(id ?? '').trim())) % BAND)
}

export function noticeId(kind: EventKind, id: RecordId, offset = 0) {
  return NOTICE_KIND_BASES[kind] + ((7 * numberOf(id) + offset) % 999_000)
}

/** For events that repeat on one alert, so that the second does not hide the first. */
export const timeOffset = () => Date.now() % 2 ** 24

function stableHash(text: string) {
  return [...text].reduce((hash, letter) => (hash * 31 + letter.charCodeAt(0)) >>> 0, 0)
}
