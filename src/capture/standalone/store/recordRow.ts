/*
 * Defines what a save takes in and how it is laid out as columns of one record. recordColumns
 * makes the part that a save gives back, and searchColumns the part that is only stored. Both are
 * pure: the id, the time and the two hashes are worked out by the caller and passed in. The keys
 * of the returned objects serve as column names in the SQL, so renaming one changes the statement.
 */
import type { IdentityDraft } from '@/recognition/identityDraft'
import type { DocumentRole } from '../../engine/state'

/**
 * The type of ScreeningValues.symptoms is derived from this list, and the chosen keys are stored
 * as JSON text. Renaming a key leaves the old name in records already saved.
 */
export const SYMPTOM_KEYS = [
  'fever',
  'cough',
  'headache',
  'vomiting',
  'diarrhoea',
  'bleeding',
  'rash',
  'weakness',
  'soreThroat',
  'breathing',
  'musclePain',
] as const
export const EXPOSURE_KEYS = [
  'contactCase',
  'funeral',
  'healthFacility',
  'bushmeat',
  'hcw',
] as const

export type Outcome = 'cleared' | 'secondary' | 'isolation' | 'refused'

export interface ScreeningValues {
  /**
   * Null until one is chosen; saveRecord throws on null.
   */
  outcome: Outcome | null
  conveyanceId: string | null
  groupId: string | null
  guardianRecordId: string | null
  relationship: 'child' | null
  direction: string
  originA2: string | null
  destination: string | null
  phone: string | null
  temperatureC: number | null
  tempMethod: 'ncit' | 'not_taken'
  symptoms: (typeof SYMPTOM_KEYS)[number][]
  exposure: (typeof EXPOSURE_KEYS)[number][]
  referred: boolean
  refusalReason: string | null
}

export interface SavedDocument {
  role: DocumentRole
  draft: IdentityDraft
  evidenceName: string | null
}

export interface RecordInput {
  identity: IdentityDraft
  screening: ScreeningValues
  officerId: string | null
  poeCode: string | null
  deviceId: string
  /**
   * Not part of recordColumns: recordStatements adds both numbers to the records insert, so they
   * are missing from the row that a save returns.
   */
  clock: { deviceTimeMs: number; elapsedMs: number }
  evidenceName: string | null
  evidenceThumb: string | null
  faceName: string | null
  ageYears: number | null
  /**
   * Documents besides the identity. recordStatements writes the identity itself as the primary
   * document, so listing it here too would store it twice.
   */
  documents: SavedDocument[]
}

/**
 * Derived from recordColumns, so a column added there appears here by itself.
 */
export type RecordRow = ReturnType<typeof recordColumns> & { synced: number; deleted: number }

const MAX_EVIDENCE_TEXT = 60_000

/**
 * Lets null through as null; JSON.stringify alone would store the text "null".
 */
export const jsonOrNull = (value: object | null) => value && JSON.stringify(value)

/** In the order of the table. */
export function recordColumns(input: RecordInput, id: string, now: string, hash: string | null) {
  // Flags become 0 or 1 and lists become JSON text, because a column takes only a string, a number
  // or null.
  const { identity, screening } = input
  return {
    id,
    created_at: now,
    officer_id: input.officerId,
    poe_code: input.poeCode,
    conveyance_id: screening.conveyanceId,
    group_id: screening.groupId,
    guardian_record_id: screening.guardianRecordId,
    relationship: screening.relationship,
    direction: screening.direction,
    status: 'complete',
    source: identity.source,
    category: identity.category,
    doc_label: identity.docLabel,
    issuing_state: identity.issuingState,
    issuing_a2: identity.issuingA2,
    document_number: identity.documentNumber,
    surname: identity.surname,
    given_names: identity.givenNames,
    full_name: identity.fullName,
    sex: identity.sex,
    date_of_birth: identity.dateOfBirth,
    age_years: input.ageYears,
    nationality: identity.nationality,
    date_of_expiry: identity.dateOfExpiry,
    personal_number: identity.personalNumber,
    confidence: identity.confidence,
    checks_json: JSON.stringify(identity.checks),
    notes_json: JSON.stringify(identity.notes),
    mrz_lines: identity.mrzLines?.join('\n') ?? null,
    raw_format: identity.rawFormat,
    raw_payload: identity.rawPayload,
    verification_json: jsonOrNull(identity.verification),
    extra_json: JSON.stringify(identity.extra),
    name_truncated: Number(identity.nameTruncated),
    dedupe_hash: hash,
    origin_a2: screening.originA2,
    destination: screening.destination,
    phone: screening.phone,
    temperature_c: screening.temperatureC,
    temp_method: screening.tempMethod,
    symptoms_json: JSON.stringify(screening.symptoms),
    exposure_json: JSON.stringify(screening.exposure),
    outcome: screening.outcome,
    referred: Number(screening.referred),
    refusal_reason: screening.refusalReason,
    evidence_name: input.evidenceName,
    evidence_thumb: input.evidenceThumb,
    face_name: input.faceName,
  }
}

/** All that was read of a traveller's documents, as one text to search in. */
function evidenceTextOf(draft: IdentityDraft, documents: SavedDocument[]): string {
  // A labelled item keeps its label, so "Name: ANNA" and a bare "ANNA" count as different lines
  // and both stay.
  const seen = [draft, ...documents.map(document => document.draft)]
    .flatMap(({ evidence }) => evidence)
    .map(({ label, text }) => (label ? `${label}: ${text}` : text))
  const { surname, givenNames, fullName, documentNumber, personalNumber } = draft
  const values = [surname, givenNames, fullName, documentNumber, personalNumber]
  const lines = [...seen, ...values, draft.dateOfBirth, draft.nationality, draft.issuingState]
  // Empty values are dropped first, then repeats, of which the first keeps its place. The cut
  // counts characters of the joined text and can fall in the middle of a line.
  return [...new Set(lines.filter(Boolean))].join('\n').slice(0, MAX_EVIDENCE_TEXT)
}

/** What is stored with a record to find it by, and is no part of the row that a save gives back. */
export function searchColumns({ identity, documents }: RecordInput, personId: string | null) {
  // Other types than text are stored as null here; verification_json still holds the whole object.
  const chipState = identity.verification?.state
  return {
    fields_json: jsonOrNull(identity.fields),
    session_id: identity.session,
    person_id: personId,
    evidence_text: evidenceTextOf(identity, documents),
    chip_state: typeof chipState === 'string' ? chipState : null,
  }
}
