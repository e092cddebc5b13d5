import type { AuthSession } from '@/records/access/session'
import { dbGet } from '@/records/database/operations'
import { isSent, storeServerRows } from '@/records/database/serverCopies'
import { STORES } from '@/records/database/stores'
import { transact } from '@/records/database/transact'
import { isRecord } from '@/records/guards'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { withPlainFields } from '@/records/plainFields'
import { askPatiently, PATIENCE_MS } from '@/records/server/askPatiently'
import { isServersWord, type Query } from '@/records/server/requestJson'
import { caseStage, fullCopyVersion, isCaseFiled, winsByStage } from '@/records/serverCase'
import { fillFromServer } from '@/records/sync/pushes/fillFromServer'
import { normalizeRecordTimestamps } from '@/records/time/timestamps'
import { looseText } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { fetchCaseOfReferral, storeCaseOfReferral, workableCaseOf } from '../../referralCase'
import { referralFromServer } from '../../serverReferral'
import { caseLog } from '../caseLog'

// Each record is looked for on the phone first. Without an answer the form works from what is there,
// and `noAnswer` hears that the server itself has not spoken.

const { NOTIFICATIONS: REFERRALS, PRIMARY_SCREENINGS: SCREENINGS, SECONDARY_SCREENINGS } = STORES

/** As the store would give it back: the server's word is taken for its shape. */
const plainCopy = <Stored>(row: object | null): Stored => JSON.parse(JSON.stringify(row))

async function askServer(path: string, query: Query, noAnswer?: () => void) {
  if (!isOnline.value) return undefined
  const answer = await askPatiently(path, { query })
  if (!answer.accepted) caseLog.info(`No answer from ${path}`, { status: answer.status })
  if (!isServersWord(answer)) noAnswer?.()
  return answer.data
}

async function askAboutReferral(uuid: string, user: AuthSession, noAnswer?: () => void) {
  const path = `/notifications/by-uuid/${encodeURIComponent(uuid)}`
  const data = await askServer(path, { user_id: user.id }, noAnswer)
  return isRecord(data) ? withPlainFields(data) : {}
}

/**
 * Gives the screening as the phone holds it afterwards; its own unsent one is never replaced. One
 * for which a full phone has no room serves all the same.
 */
async function keepScreening(row: unknown): Promise<PrimaryScreeningRecord | null> {
  if (!isRecord(row)) return null
  const copy = {
    ...normalizeRecordTimestamps(row, 'screening'),
    full_copy_version: undefined,
    // Only a referred traveller's is asked for here, and the server leaves it out.
    referral_created: 1,
    server_id: row.id,
    sync_status: 'SYNCED',
  }
  const merge = (stored: PrimaryScreeningRecord | null) =>
    stored && !isSent(stored)
      ? null
      : { record_version: 1, record_status: 'COMPLETED', ...stored, ...copy }
  const [kept] = await storeServerRows(SCREENINGS, [copy], merge).catch(error => {
    caseLog.warn('The screening could not be stored; the form uses it as it was fetched', error)
    return [{ record: plainCopy<PrimaryScreeningRecord>(merge(null)) }]
  })
  return kept?.record ?? null
}

export async function findReferral(uuid: string, user: AuthSession, noAnswer?: () => void) {
  const stored = await dbGet(REFERRALS, uuid)
  if (stored) return stored
  const told = await askAboutReferral(uuid, user, noAnswer)
  const { notification, primary_screening, self_screen } = told
  if (!isRecord(notification)) return null

  const screening = await keepScreening(primary_screening)
  const facts = { ...screening, ...normalizeRecordTimestamps(notification, 'notification') }
  const referral = {
    ...referralFromServer(
      { ...facts, client_uuid: uuid, primary_uuid: screening?.client_uuid },
      user,
    ),
    ...(isRecord(self_screen) && { self_screen }),
  }
  // Unstored, the referral still serves: the first save stores it with the case.
  return keepReferral(referral, looseText(notification.client_uuid)).catch(() => referral)
}

/**
 * The server and each phone may know one referral by different uuids, and a case names any of them.
 * Where this phone has the traveller's referral already, that one serves and takes the case over.
 */
function keepReferral(referral: ReferralNotification, serverUuid: string) {
  const { client_uuid, primary_screening_id } = referral
  return transact([REFERRALS, SECONDARY_SCREENINGS], async tx => {
    const stored = await tx.get(REFERRALS, client_uuid)
    if (stored) return stored
    const ofScreening = primary_screening_id
      ? await tx.getAllByIndex(REFERRALS, 'primary_screening_id', primary_screening_id)
      : []
    const own = ofScreening.find(
      row => row.notification_type === 'SECONDARY_REFERRAL' && !row.deleted_at,
    )
    if (!own) return tx.put(REFERRALS, referral)
    for (const held of await tx.getAllByIndex(
      SECONDARY_SCREENINGS,
      'notification_id',
      client_uuid,
    )) {
      tx.put(SECONDARY_SCREENINGS, { ...held, notification_id: own.client_uuid })
    }
    if (!serverUuid || serverUuid === own.client_uuid) return own
    return tx.put(REFERRALS, { ...own, server_uuid: serverUuid })
  })
}

/** The declaration as the server has it now, kept on the stored referral too; null without one. */
export async function refreshDeclaration(
  referral: ReferralNotification,
  user: AuthSession,
  noAnswer?: () => void,
) {
  const { client_uuid, server_uuid } = referral
  if (referral.self_screen && !referral.self_screen.public_ref) return null
  const { self_screen } = await askAboutReferral(server_uuid || client_uuid, user, noAnswer)
  if (!isRecord(self_screen)) return null
  await transact(REFERRALS, async tx => {
    const stored = await tx.get(REFERRALS, client_uuid)
    if (stored) tx.put(REFERRALS, { ...stored, self_screen })
  }).catch(error => caseLog.warn('The declaration could not be stored', error))
  return self_screen
}

/** Whether the phone knows all that the screener has found; a list's copy lacks the symptoms. */
export const isWholeScreening = (screening: PrimaryScreeningRecord | null) =>
  screening !== null && screening.full_copy_version !== 0

const screeningKeyOf = ({ primary_uuid, primary_screening_id }: ReferralNotification) =>
  primary_uuid || primary_screening_id

/** What the phone has of the screening, which may be only a list's copy. */
export async function storedScreeningOf(referral: ReferralNotification) {
  const key = screeningKeyOf(referral)
  return key ? dbGet(SCREENINGS, key) : null
}

/** Where the phone has no more than a list's copy, the server is asked for the whole. */
export async function findPrimaryRecord(
  referral: ReferralNotification,
  user: AuthSession,
  noAnswer?: () => void,
) {
  if (!screeningKeyOf(referral)) {
    caseLog.warn('Notification has no primary_screening_id — this is unexpected')
    return null
  }
  const stored = await storedScreeningOf(referral)
  if (isWholeScreening(stored)) return stored
  const uuid = referral.server_uuid || referral.client_uuid
  const query = { notification_id: uuid, user_id: user.id, per_page: 1 }
  const data = await askServer('/primary-screenings', query, noAnswer)
  const rows = isRecord(data) ? data.items : data
  return (await keepScreening(Array.isArray(rows) ? withPlainFields(rows[0]) : null)) ?? stored
}

/** One under an earlier key of the referral gets its uuid. */
export async function storedCaseOf(referral: ReferralNotification): Promise<SecondaryCase | null> {
  const found = await workableCaseOf(referral)
  if (!found || found.notification_id === referral.client_uuid) return found
  return transact(SECONDARY_SCREENINGS, async tx => {
    const stored = (await tx.get(SECONDARY_SCREENINGS, found.client_uuid)) ?? found
    return tx.put(SECONDARY_SCREENINGS, { ...stored, notification_id: referral.client_uuid })
  }).catch(() => found)
}

interface CaseSearch {
  /** The officer has findings that are not saved yet: a mere close does not lock them out. */
  isExamining?: () => boolean
  noAnswer?: () => void
}

/**
 * The server's case is taken when the phone has nothing left to send, unless it is older. Each phone
 * counts versions alone, so one of the same number may hold a colleague's findings.
 */
export async function findCase(
  referral: ReferralNotification,
  user: AuthSession,
  { isExamining, noAnswer }: CaseSearch = {},
) {
  const known = await storedCaseOf(referral)
  if (!isOnline.value || (known && !isSent(known))) return known
  const { answer, serverCase } = await fetchCaseOfReferral(referral, user.id, PATIENCE_MS)
  if (!isServersWord(answer)) noAnswer?.()
  if (!serverCase) caseLog.info('The server has given no case', { status: answer.status })
  // A slow answer finds the officer at work.
  const stored = await storedCaseOf(referral)
  if (!serverCase || (stored && !isSent(stored))) return stored
  if (isExamining?.() && caseStage(serverCase) === 'closedUnscreened') return stored
  const version = serverCase.record_version ?? 0
  if (stored && !winsByStage(serverCase, stored) && version < fullCopyVersion(stored)) {
    return stored
  }
  if (stored) {
    caseLog.info(`Overlaying v${fullCopyVersion(stored)} with the server's v${version}`)
  }
  await storeCaseOfReferral(serverCase, referral).catch(error =>
    caseLog.warn('cross-device hydrate skipped', error),
  )
  return storedCaseOf(referral)
}

/**
 * Takes in what others have found, also beside what is still to be sent. What they have decided does
 * not count here: of two filings each is kept.
 */
export async function takeOthersFindings(referral: ReferralNotification, user: AuthSession) {
  const { serverCase } = await fetchCaseOfReferral(referral, user.id, PATIENCE_MS)
  const stored = await storedCaseOf(referral)
  if (!serverCase || isCaseFiled(serverCase) || (stored && isCaseFiled(stored))) return
  if (stored && !isSent(stored)) await fillFromServer(stored, serverCase)
  else await storeCaseOfReferral(serverCase, referral)
}
