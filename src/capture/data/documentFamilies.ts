/*
 * Holds the fixed list of document kinds that an officer can choose from. Each section is written
 * as short rows under one heading, and `group` turns them into full entries, which are spread into
 * a single flat list. The heading serves the display, while the category ties an entry to the
 * identity draft. The two are independent, and the order of the rows is kept.
 */
import type { DocumentCategory } from '@/recognition/identityDraft'

export interface DocumentFamilyEntry {
  /**
   * Unique in the list. It may be spelled like a category without being one: "refugee_travel" has
   * the category "refugee_document".
   */
  id: string
  label: string
  /** The heading that it stands under in the officer's list. */
  group: string
  /**
   * Several entries may share one, and it can cut across headings: "entry_exit" stands under
   * "Entry permission" but is a "travel_document".
   */
  category: DocumentCategory
}

/**
 * The order counts: id and category come first and last, with the label between them.
 */
type Row = [id: string, label: string, category: DocumentCategory]

/**
 * Gives one entry for each row. Under "Journey", the row "itinerary" becomes an entry with the
 * label "Ticket / itinerary receipt", the group "Journey" and the category "other".
 */
const group = (heading: string, rows: Row[]): DocumentFamilyEntry[] =>
  rows.map(([id, label, category]) => ({ id, label, group: heading, category }))

/** What travellers present at a border. The first row of a category is its usual one. */
export const DOCUMENT_FAMILIES: readonly DocumentFamilyEntry[] = [
  ...group('Identity and travel', [
    ['passport', 'Ordinary passport', 'passport'],
    ['diplomatic_passport', 'Diplomatic passport', 'passport'],
    ['service_passport', 'Service / official passport', 'passport'],
    ['temporary_passport', 'Temporary passport', 'passport'],
    ['passport_card', 'Passport card', 'passport'],
    ['national_id', 'National identity card', 'national_id'],
    ['regional_id', 'Regional travel identity card', 'national_id'],
    ['residence_permit', 'Residence permit / card', 'residence_permit'],
    ['refugee_travel', 'Refugee travel document', 'refugee_document'],
    ['stateless_travel', 'Stateless person travel document', 'refugee_document'],
    ['emergency_travel', 'Emergency travel document', 'travel_document'],
    ['laissez_passer', 'Laissez-passer', 'travel_document'],
    ['border_pass', 'Border / local movement pass', 'travel_document'],
    ['seafarer_id', 'Seafarer identity document', 'travel_document'],
    ['crew_certificate', 'Crew member certificate', 'travel_document'],
    ['travel_document', 'Other travel document', 'travel_document'],
  ]),
  ...group('Entry permission', [
    ['visa_sticker', 'Visa sticker / vignette', 'visa'],
    ['electronic_visa', 'Electronic visa / printout', 'visa'],
    ['entry_exit', 'Entry / exit permit or record', 'travel_document'],
  ]),
  ...group('Journey', [
    ['boarding_pass', 'Boarding pass', 'boarding_pass'],
    ['itinerary', 'Ticket / itinerary receipt', 'other'],
  ]),
  ...group('Health at entry', [
    ['icvp', 'International vaccination certificate (ICVP)', 'health_certificate'],
    ['digital_vaccination', 'Digital vaccination certificate', 'health_certificate'],
    ['test_certificate', 'Diagnostic test certificate', 'health_certificate'],
    ['health_declaration', 'Health declaration', 'health_certificate'],
    ['ship_sanitation', 'Ship sanitation certificate', 'health_certificate'],
  ]),
  ...group('Other supporting documents', [
    ['driving_licence', 'Driving licence', 'driving_licence'],
    ['voter_card', 'Voter card', 'voter_card'],
    ['birth_certificate', 'Birth certificate', 'birth_certificate'],
    ['digital_id', 'Digital identity credential', 'digital_credential'],
    ['other', 'Other document', 'other'],
    ['none', 'No document presented', 'none'],
  ]),
]
