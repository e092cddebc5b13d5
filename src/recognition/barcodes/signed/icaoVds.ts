/*
 * Turns the bytes of a visible digital seal into a draft. readSeal takes header and features
 * apart, and its null is passed on for bytes that are no seal. The header's reference picks label
 * and category, and decides whether the features that only a visa has are read. The holder comes
 * from a machine-readable zone, looked for in the features by ascending tag and cut into lines in
 * several ways until the checks fit.
 */
import type { DocumentCategory, IdentityDraft } from '../../identityDraft'
import { draftFromMrz } from '../../mrz/draftFromMrz'
import type { MrzReading } from '../../mrz/mrzReading'
import { readMrz } from '../../mrz/readMrz'
import { statedTexts } from '../../statedTexts'
import { barcodeDraft, setIssuingState } from '../barcodeDraft'
import { decodeC40, readSeal, type Seal } from './sealBytes'

const VISA_REFERENCE = 93

/** @english */
const VDS_FEATURE_LABELS = new Map<number, [label: string, category: DocumentCategory]>([
  [VISA_REFERENCE, ['Visa (ICAO VDS)', 'visa']],
  [94, ['Emergency travel document (ICAO VDS)', 'travel_document']],
  [249, ['Address sticker (VDS)', 'travel_document']],
  [250, ['Supplementary sheet (VDS)', 'travel_document']],
  [251, ['Residence / arrival document (VDS)', 'residence_permit']],
  [253, ['Arrival attestation (VDS)', 'travel_document']],
])

/** A visa's seal leaves out the end of its second line, so a zone may be shorter than its lines. */
const ZONE_CUTS = [
  { shortest: 72, width: 44, lineStarts: [0, 44] },
  { shortest: 60, width: 36, lineStarts: [0, 36] },
  { shortest: 90, width: 30, lineStarts: [0, 30, 60] },
]

/** A seal does not say where its zone's lines end, and a wrong cut may pass two checks by chance. */
function mrzFromSealText(text: string): MrzReading | null {
  // C40 as read here has no "<", so the zone's fillers arrive as spaces.
  const zone = text.replaceAll(' ', '<')
  let best: MrzReading | null = null
  for (const { shortest, width, lineStarts } of ZONE_CUTS) {
    if (zone.length < shortest) continue
    // With 64 characters and lines of 36, the second line has only 28 and gets 8 fillers.
    const lines = lineStarts.map(start => zone.slice(start, start + width).padEnd(width, '<'))
    const reading = readMrz(lines.join('\n'))
    // A reading must score above 1 to count at all, and on a tie the earlier cut stays.
    if (reading && reading.score > (best?.score ?? 1)) best = reading
  }
  return best
}

function holderOf({ features }: Seal): Partial<IdentityDraft> {
  // The map has the order of the seal, so it is sorted by tag, in a copy. Features without a zone,
  // such as a passport number, are mostly too short for any cut and are passed over.
  for (const [, bytes] of [...features].sort(([a], [b]) => a - b)) {
    const reading = mrzFromSealText(decodeC40(bytes))
    if (!reading) continue
    // Members are picked one by one because the result is spread over the seal's own draft, where
    // a whole draft could replace its label and category.
    const zone = draftFromMrz(reading)
    const { surname, givenNames, documentNumber, dateOfBirth, dateOfExpiry, sex, nationality } =
      zone
    const { mrzLines, nameTruncated, checks } = zone
    return {
      surname,
      givenNames,
      documentNumber,
      dateOfBirth,
      dateOfExpiry,
      sex,
      nationality,
      mrzLines,
      nameTruncated,
      checks,
    }
  }
  return {}
}

/** In the seals of other documents, the same tags mean other things. */
function visaFacts({ features }: Seal) {
  // An absent feature reads as empty, so its facts come out empty or missing instead of throwing.
  const feature = (tag: number) => features.get(tag) ?? new Uint8Array()
  // The last of the three is tested below because it is missing whenever the feature is too short.
  // Zeros are kept: 90, 0, 0 gives "90d 0m 0y".
  const [days, months, years] = feature(4)
  return {
    passportNumber: decodeC40(feature(5)).trim(),
    numberOfEntries: feature(3)[0]?.toString(),
    durationOfStay: years === undefined ? null : `${days}d ${months}m ${years}y`,
    visaType: Array.from(feature(6), byte => byte.toString(16).padStart(2, '0')).join(''),
  }
}

/** The visible digital seal of a visa or another travel document. */
export function decodeIcaoVds(bytes: Uint8Array, payload: string): IdentityDraft | null {
  const seal = readSeal(bytes)
  if (!seal) return null
  const [label, category] = VDS_FEATURE_LABELS.get(seal.featureReference) ?? [
    `ICAO visible digital seal (feature 0x${seal.featureReference.toString(16)})`,
    'travel_document',
  ]
  const draft = {
    ...barcodeDraft(label, category, 'ICAO_VDS', payload),
    ...holderOf(seal),
    extra: statedTexts({
      vdsIssuer: seal.issuer,
      vdsSigner: seal.signer,
      vdsCertRef: seal.certificateReference,
      vdsTypeCategory: String(seal.typeCategory),
      dateOfIssue: seal.issued,
      sealSigned: seal.signed,
      ...(seal.featureReference === VISA_REFERENCE && visaFacts(seal)),
    }),
    notes: [
      'ICAO digital seal decoded — signature NOT verified offline (no CSCA/signer certificate bundled).',
    ],
  }
  // readSeal trims only the ends of the issuer, so spaces inside it are removed here.
  return setIssuingState(draft, seal.issuer.replaceAll(' ', ''))
}
