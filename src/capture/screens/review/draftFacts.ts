/*
 * Turns an identity draft into what a reviewer sees around its fields: tags, the tone of a note,
 * the labels of doubtful fields and rows of further facts. The draft is only read, so everything
 * can be worked out again after each edit. Expiry also depends on the current day and on whether
 * the clock is trusted.
 */
import { CORE_IDENTITY_FIELDS } from '@/recognition/fusion/fuseSession'
import type { DraftConfidence, IdentityDraft } from '@/recognition/identityDraft'
import { ageInYears } from '@/recognition/mrz/mrzDates'
import { poeToday } from '@/recognition/poeClock'
import { formatDocumentDate } from '@/recognition/printed/documentDate'
import type { Tone } from '@/shell/theme/tone'
import { captureText } from '../../captureText'
import type { MessageKey } from '../../data/messages/en'
import { capApp } from '../../settings/captureApp'
import { fieldLabel, isMistypedDate, isReviewField, rowEvidence } from './reviewFields'

export interface DraftTag {
  text: string
  tone: Tone
}

const CONFIDENCES: Record<DraftConfidence, [MessageKey, Tone]> = {
  'chip-verified': ['chipVerified', 'success'],
  chip: ['chipIntegrity', 'info'],
  validated: ['validated', 'success'],
  extracted: ['extracted', 'warning'],
  unverified: ['unverified', 'warning'],
  manual: ['manualEntry', 'neutral'],
  none: ['noDocument', 'neutral'],
}

const HIDDEN_EXTRAS = new Set([
  'layout',
  'ocrText',
  'passes',
  'faceFormat',
  'nfcMs',
  'dataGroups',
  'chipState',
  'vaccinations',
  'electronicTicket',
  'documentFamily',
  'documentFamilySource',
])
const MAX_EXTRAS = 24

function confidenceTag({ confidence, verification }: IdentityDraft): DraftTag {
  const [key, tone] = CONFIDENCES[confidence]
  // Only an explicit `false` turns the tag red; a check with no result leaves the tone of the
  // table.
  const isBrokenChip = confidence === 'chip' && verification?.integrity === false
  return { text: captureText(key), tone: isBrokenChip ? 'danger' : tone }
}

/** A date that lacks its month or day, or that is still being typed, has not expired. */
function isExpired(expiry: string | null) {
  // "2030-05" fails the pattern and "2030-05-00" the search for "-00"; "2030-13-01" gets past both
  // and is stopped by `isMistypedDate`.
  const isComplete = expiry !== null && /^\d{4}-\d\d-\d\d$/.test(expiry) && !expiry.includes('-00')
  // Compared as text, which works with the year first. On its last day a document has not expired
  // yet, and without a trusted clock none counts as expired.
  return isComplete && !isMistypedDate(expiry) && capApp.clockTrusted && expiry < poeToday()
}

/** What the officer should know of a draft at a glance. */
export function draftTags(draft: IdentityDraft): DraftTag[] {
  const tags = [confidenceTag(draft)]
  const age = ageInYears(draft.dateOfBirth)
  if (draft.nameTruncated) tags.push({ text: captureText('nameTruncated'), tone: 'warning' })
  // Compared with null, so that an infant's age of 0 is shown too.
  if (age !== null) tags.push({ text: `${age} y`, tone: 'neutral' })
  if (isExpired(draft.dateOfExpiry)) {
    tags.push({ text: `Expired ${formatDocumentDate(draft.dateOfExpiry)}`, tone: 'danger' })
  }
  return tags
}

export function noteTone(note: string): Tone {
  // Danger is tried first: "not confirmed" matches both patterns and has to come out as danger.
  if (/not|mismatch|fail|tamper|refer/i.test(note)) return 'danger'
  return /truncat|confirm|inferred|unverified/i.test(note) ? 'warning' : 'info'
}

/** The labels of the core fields whose readings leave a doubt. */
export function doubtfulFields(draft: IdentityDraft): string[] {
  // `rowEvidence` turns a good reading of the print alone into "uncertain", so such fields are
  // listed as well.
  return CORE_IDENTITY_FIELDS.filter(isReviewField)
    .filter(field => ['conflict', 'uncertain'].includes(rowEvidence(draft, field)?.status ?? ''))
    .map(fieldLabel)
}

export function extraRows({ extra }: IdentityDraft) {
  // Empty and hidden entries go before the cut: 30 entries, 8 of them hidden, give 22 rows.
  return Object.entries(extra)
    .filter(([key, value]) => value && !HIDDEN_EXTRAS.has(key))
    .slice(0, MAX_EXTRAS)
    .map(([label, value]) => ({ label, value }))
}
