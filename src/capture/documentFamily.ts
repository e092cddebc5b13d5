/*
 * Sorts a draft into a document family, a finer division than its category, and writes an
 * officer's own choice back into the draft. The choice is kept in extra.documentFamily, where
 * familyOfDraft looks first. Without a known one it tests the lower-cased label against the rules
 * for the category, then falls back to the first family listed for that category, and at last to
 * 'other'.
 */
import { type DocumentCategory, hasName, type IdentityDraft } from '@/recognition/identityDraft'
import { DOCUMENT_FAMILIES } from './data/documentFamilies'

type LabelRules = [words: RegExp, family: string][]

const ANY = /^/
const VISA_RULES: LabelRules = [
  [/electronic|e-visa/, 'electronic_visa'],
  [ANY, 'visa_sticker'],
]
/**
 * The first match wins, so order counts: a passport labelled "Temporary diplomatic passport"
 * becomes diplomatic_passport. The patterns are in lower case because the label is lowered before
 * the test.
 */
const RULES: Partial<Record<DocumentCategory, LabelRules>> = {
  passport: [
    [/laissez/, 'laissez_passer'],
    [/diplomatic/, 'diplomatic_passport'],
    [/service|official/, 'service_passport'],
    [/temporary/, 'temporary_passport'],
  ],
  refugee_document: [[/stateless/, 'stateless_travel']],
  health_certificate: [
    [/test/, 'test_certificate'],
    [/smart|digital|vds-nc/, 'digital_vaccination'],
  ],
  travel_document: [
    [/laissez/, 'laissez_passer'],
    [/emergency/, 'emergency_travel'],
    [/border/, 'border_pass'],
    [/entry|exit|arrival/, 'entry_exit'],
    [ANY, 'travel_document'],
  ],
  other: [
    [/itinerary|e-?ticket receipt/, 'itinerary'],
    [ANY, 'other'],
  ],
}

const findFamily = (id: string | undefined) => DOCUMENT_FAMILIES.find(family => family.id === id)

/** The family that the officer chose, else the one that category and label suggest. */
export function familyOfDraft({ category, docLabel, extra }: IdentityDraft): string {
  const chosen = findFamily(extra.documentFamily)
  if (chosen) return chosen.id

  const label = docLabel.toLowerCase()
  const isVisa = category === 'visa' || label.includes('visa') || extra.layout?.startsWith('MRV-')
  // A travel_document labelled "E-Visa" takes the visa rules and gives electronic_visa, while a
  // passport keeps its own rules even if its label mentions a visa.
  const rules = isVisa && category !== 'passport' ? VISA_RULES : RULES[category]
  return (
    rules?.find(([words]) => words.test(label))?.[1] ??
    DOCUMENT_FAMILIES.find(family => family.category === category)?.id ??
    'other'
  )
}

/** The family that the officer chose for a draft, if any. */
export const officerFamilyOf = ({ extra }: IdentityDraft) =>
  extra.documentFamilySource === 'officer' ? extra.documentFamily : undefined

/** What a machine has read was presented, whatever the officer says. */
export const mayBeWithoutDocument = ({ source }: IdentityDraft) =>
  source === 'none' || source === 'manual'

const WITHOUT_DOCUMENT: Partial<IdentityDraft> = {
  documentNumber: null,
  personalNumber: null,
  issuingState: null,
  issuingA2: null,
  dateOfExpiry: null,
  rawPayload: null,
  rawFormat: null,
  mrzLines: null,
  verification: null,
}

/** Writes the officer's choice into the draft itself, but into none of the objects that it shares. */
export function applyOfficerFamily(draft: IdentityDraft, id: string) {
  const family = findFamily(id)
  const isNone = id === 'none'
  // An unknown id changes nothing, and 'none' is refused for a draft that a machine has read.
  if (!family || (isNone && !mayBeWithoutDocument(draft))) return

  // Must come before extra is written below, or the choice would be wiped again. Names are not
  // cleared, which the last line relies on.
  if (isNone) Object.assign(draft, WITHOUT_DOCUMENT, { checks: {}, extra: {} })
  draft.category = family.category
  draft.docLabel = family.label
  draft.extra = { ...draft.extra, documentFamily: id, documentFamilySource: 'officer' }
  // Choosing a real family means that there is a document after all, known only from the officer.
  if (!isNone && draft.source === 'none') draft.source = draft.confidence = 'manual'
  if (isNone && !hasName(draft)) draft.source = draft.confidence = 'none'
}
