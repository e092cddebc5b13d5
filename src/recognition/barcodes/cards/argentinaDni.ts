/*
 * Reads the barcode of Argentina's identity card, whose fields are parted by @. The text does not
 * name its layout, so the known ones are tried on its fields, and the first that fits tells at
 * which position each fact is read. When none fits, the result is null.
 */
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import {
  barcodeDraft,
  isoOfPrinted,
  normalizeNameText,
  setIssuingState,
  sexOf,
} from '../barcodeDraft'

/** Where each fact stands among the fields, and what the first field looks like. */
const LAYOUTS = [
  {
    opening: /^\d{8,11}$/,
    surname: 1,
    givenNames: 2,
    sex: 3,
    number: 4,
    copy: 5,
    birth: 6,
    issue: 7,
  },
  { opening: /^$/, number: 1, copy: 2, surname: 4, givenNames: 5, birth: 7, sex: 8, issue: 9 },
]

/** Argentina's identity card, in its current or its older layout. */
export function decodeArgentinaDni(text: string): IdentityDraft | null {
  const fields = text.split('@')
  if (fields.length < 8) return null
  const field = (position: number) => fields[position]?.trim() ?? ''
  // The first field tells the layouts apart: digits in the current one, nothing in the older one,
  // whose text begins with @. The number and the sex must fit as well, so a text with other
  // contents in those places is refused.
  const layout = LAYOUTS.find(
    ({ opening, number, sex }) =>
      opening.test(field(0)) && /^\d{7,8}$/.test(field(number)) && /^[MFX]$/.test(field(sex)),
  )
  if (!layout) return null
  const base = barcodeDraft('Argentina DNI (PDF417)', 'national_id', 'AR_DNI', text)
  return {
    ...setIssuingState(base, 'ARG'),
    confidence: 'extracted',
    nationality: 'ARG',
    documentNumber: field(layout.number),
    surname: normalizeNameText(field(layout.surname)),
    givenNames: normalizeNameText(field(layout.givenNames)),
    sex: sexOf(field(layout.sex)),
    dateOfBirth: isoOfPrinted(field(layout.birth), 'dob'),
    extra: statedTexts({
      dateOfIssue: isoOfPrinted(field(layout.issue), 'any') ?? field(layout.issue),
      copy: field(layout.copy),
    }),
    notes: ['Argentina DNI barcode is unsigned — compare with the printed card.'],
  }
}
