import type { UserId } from '@/records/kinds/codes'
import { type CaseEnding, caseStage, isCaseFiled } from '@/records/serverCase'
import { looseText } from '@/records/values'
import { t, tKnown } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { casesOfReferral, fetchCaseOfReferral, type ReferralKeys } from './referralCase'

export interface Unexamined {
  /** How the referral ended. */
  title: string
  text: string
}

/** What to tell of a referral that ended without an examination: its traveller may still be here. */
export function unexamined(title: string): Unexamined {
  const text = t(
    'Nobody has examined this traveller for this referral. If the traveller is here, screen them again at the primary desk.',
  )
  return { title, text }
}

/** Null for a case that is open or was filed. */
export function unexaminedCase(ending: CaseEnding): Unexamined | null {
  if (caseStage(ending) !== 'closedUnscreened') return null
  return unexamined(tKnown(looseText(ending.disposition_details)))
}

function unknownEnding(): Unexamined {
  return {
    title: t('This phone does not know how the referral ended'),
    text: t('If the traveller is here, screen them again at the primary desk.'),
  }
}

interface ReferralEnding {
  /** The key of the case in its register; empty where none is known. */
  caseId: string
  told: Unexamined | null
}

/**
 * How a closed referral ended. Only a case that was filed tells of an examination. Of another post's
 * referral, the server may hide the case as if there were none.
 */
export async function endingOfReferral(
  referral: ReferralKeys,
  userId: UserId | null | undefined,
  timeoutMs: number,
  isOfOwnPost = true,
): Promise<ReferralEnding> {
  const canAsk = isOnline.value
  const stored = (await casesOfReferral(referral).catch(() => [])).find(isCaseFiled)
  if (stored) return { caseId: stored.client_uuid, told: unexaminedCase(stored) }
  const asked = canAsk ? await fetchCaseOfReferral(referral, userId, timeoutMs) : null
  const served = asked?.serverCase
  if (served) return { caseId: looseText(served.id), told: unexaminedCase(served) }
  const hasNoCase = isOfOwnPost && asked?.answer.status === 404
  const told = hasNoCase ? unexamined(t('Closed without an examination')) : unknownEnding()
  return { caseId: '', told }
}
