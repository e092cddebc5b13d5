/*
 * Tries the possible readings of a draft in a fixed order and returns the first that succeeds, or
 * a reason for refusal. A boarding pass is tried first, then a pass token in the raw payload, and
 * last an identity document. Callers branch on `ok` and then on `kind`, which tells them which
 * payload is there. The helpers for boarding passes fall back on the name alone when the code
 * cannot be parsed, and put the officer's correction above the name in the code.
 */
import { bcbpPassengerName } from '@/recognition/barcodes/boardingPass/bcbpText'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { passTokenFromText } from '@/recognition/passToken'
import { iataToCountry, parseBCBP } from '@/recognition/services/bcbp'
import { isRecord } from '@/records/guards'
import { trimmedText } from '@/records/values'
import type { BoardingPassCapture } from './documentCapture'
import { documentFromDraft } from './documentFromDraft'
import type { ScannedDocument } from './scannedDocument'

/**
 * `empty-result` means there was no draft object, `no-document` a draft in which nothing was found
 * or typed, and `no-identity` a document with neither name nor number.
 */
export type IntakeRefusal =
  'empty-result' | 'boarding-pass-unreadable' | 'no-document' | 'no-identity'

/** What the capture form makes of a confirmed draft. */
export type ScreeningIntake =
  | { ok: true; kind: 'bcbp'; payload: BoardingPassCapture }
  | { ok: true; kind: 'health_pass'; token: string }
  | { ok: true; kind: 'passport'; doc: ScannedDocument }
  | { ok: false; reason: IntakeRefusal }

const refuse = (reason: IntakeRefusal): ScreeningIntake => ({ ok: false, reason })

/** Sorts what was captured: a boarding pass, a self-screening pass or an identity document. */
export function toScreeningIntake(
  draft: Partial<IdentityDraft> | null | undefined,
): ScreeningIntake {
  if (!isRecord(draft)) return refuse('empty-result')
  const { category, source, rawFormat, rawPayload } = draft

  // Either mark is enough to try the code, but the category alone makes a failure final. A draft
  // marked just by its raw format goes on to the tests below.
  if (rawFormat === 'IATA-BCBP' || category === 'boarding_pass') {
    const payload = readBoardingPass(draft)
    if (payload) return { ok: true, kind: 'bcbp', payload }
    if (category === 'boarding_pass') return refuse('boarding-pass-unreadable')
  }
  // This comes before the document, so a draft with both a pass link and a name becomes a health
  // pass.
  const token = passTokenFromText(rawPayload)
  if (token) return { ok: true, kind: 'health_pass', token }
  // A value the officer typed counts as content, even where the capture itself found neither
  // category nor source.
  const isUntouched = !Object.values(draft.fields ?? {}).some(({ value }) => value)
  if (category === 'none' && source === 'none' && isUntouched) return refuse('no-document')

  const doc = documentFromDraft(draft)
  return doc.name || doc.passport_no ? { ok: true, kind: 'passport', doc } : refuse('no-identity')
}

/**
 * Rebuilds the "SURNAME/GIVEN" form that `bcbpPassengerName` reads, so DOE and JANE MRS become
 * "JANE DOE" just as from a code.
 */
const passengerOf = ({ surname, givenNames }: Partial<IdentityDraft>) =>
  bcbpPassengerName(`${surname ?? ''}/${givenNames ?? ''}`)

/** The passenger as the officer corrected the name; null as long as it stands. */
function correctedName(draft: Partial<IdentityDraft>): string | null {
  const { surname, givenNames } = draft.fields ?? {}
  // A field that is absent counts as not corrected. One edit in either part is enough to rebuild
  // the whole name from both.
  const isCorrected = [surname, givenNames].some(field => field?.edits.length)
  return isCorrected ? passengerOf(draft) : null
}

/** What is left of a pass whose code cannot be read: the name that is printed on it, or typed. */
function passWithoutCode(draft: Partial<IdentityDraft>) {
  const { category, fullName } = draft
  if (category !== 'boarding_pass') return null
  // The separate parts come first; the full name is used when they give nothing.
  const name = passengerOf(draft) || bcbpPassengerName(trimmedText(fullName))
  // Has the shape of a parsed pass, with zero legs to match the empty list, so the caller treats
  // both alike.
  const data = { pax_name: name, pax_name_raw: name, n_legs: 0, e_ticket: false }
  return name ? { data, legs: [] } : null
}

/** Its name has the given names first. */
function readBoardingPass(draft: Partial<IdentityDraft>): BoardingPassCapture | null {
  const parsed = parseBCBP(draft.rawPayload)
  const pass = parsed.ok ? parsed : passWithoutCode(draft)
  if (!pass) return null
  const { data, legs } = pass
  // Without legs the destructured value would be undefined; the default makes `first_leg` null,
  // and the origin lookup then gets no airport.
  const [firstLeg = null] = legs
  // The flight date status is fixed because the code holds a day of the year, such as 123, but no
  // year.
  return {
    kind: 'bcbp',
    name: correctedName(draft) ?? data.pax_name,
    origin_country: iataToCountry(firstLeg?.from_iata),
    data,
    legs,
    first_leg: firstLeg,
    scan: {
      source: 'FOLIOSCAN',
      format: draft.rawFormat ?? null,
      flight_date_status: 'year-unverified',
    },
  }
}
