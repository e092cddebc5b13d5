/*
 * Turns everything a capture session has read into one identity draft. The passes are settled
 * first, then a vote gives each field its evidence, and the rules' decisions replace the vote's
 * value where the two disagree. The resulting map of field evidence feeds the draft's main fields,
 * its extras, checks and notes. Where fusion has no value for a main field the session's base
 * draft fills it, unless the rules call that field missing.
 */
import type { EvidenceItem, FieldAlternative, FieldDecision, FieldEvidence } from '../fieldEvidence'
import { emptyIdentityDraft, type IdentityDraft } from '../identityDraft'
import { expandMrzDate } from '../mrz/mrzDates'
import { holdsWords } from '../textMatching'
import type { CapturePass, CaptureSession } from './capturePass'
import { DECIDED_FIELDS, decideFields } from './fieldDecisions'
import { collectObservations, type FieldObservation } from './fieldObservations'
import { HEALTH_FIELDS, normalizeFieldValue, TRAVEL_FIELDS } from './fieldValues'
import { voteFields } from './fieldVote'
import { settledPasses } from './settledPasses'

/** The fields whose doubts the officer is told about. */
export const CORE_IDENTITY_FIELDS = [
  'surname',
  'givenNames',
  'dateOfBirth',
  'sex',
  'nationality',
  'documentNumber',
]

/** Fused values that the draft keeps beside its own fields. */
const FUSED_EXTRA_FIELDS = [
  'nativeName',
  'nativeNameLatin',
  'placeOfBirth',
  'address',
  'dateOfIssue',
  'issuingAuthority',
  'otherNames',
  'fatherName',
  'motherName',
  'spouseName',
  'profession',
  'phone',
  'bloodGroup',
  'height',
  'eyes',
  'maritalStatus',
  'visaType',
  'employeeNumber',
  'organization',
  'department',
  'jobTitle',
  'nationalityText',
  ...TRAVEL_FIELDS,
  ...HEALTH_FIELDS,
]
/** Starts the key of a value whose printed label is in no dictionary. */
export const LABEL_PREFIX = 'label:'

type FusedFields = Map<string, FieldEvidence>

/** The rules' decision in place of the vote's value, which stays as the first alternative. */
function applyDecision(
  field: string,
  evidence: FieldEvidence,
  decision: FieldDecision,
  readings: FieldObservation[],
): FieldEvidence {
  const { value, source, method, confidence } = evidence
  const isMissing = decision.state === 'missing'
  // The vote stands when both agree, and also when the rules name no value without calling the
  // field missing, so an undecided rule never empties a field.
  if (value === decision.value || (!isMissing && decision.value === null)) return evidence

  const voted = value === null ? [] : [{ value, source, method, weight: confidence }]
  // The vote's value is put in front separately, so a rival equal to it is dropped here to keep it
  // from being listed twice.
  const others = evidence.alternatives.filter(rival => rival.value !== value)
  if (isMissing) {
    return {
      ...evidence,
      value: null,
      raw: null,
      status: 'unknown',
      confidence: 0,
      alternatives: [...voted, ...others],
    }
  }
  // The vote knows values in their comparison form, the decision as they were read.
  const decidedForm = normalizeFieldValue(field, decision.value ?? '')
  const isDecided = (rival: FieldAlternative) => rival.value === decidedForm
  const chosen = others.find(isDecided)
  // A rival that matches the decision lends its source and method; without one, those of the vote
  // are kept.
  const reading = chosen ?? evidence
  // What spoke for the vote's value does not speak for another one.
  const isProven =
    value === decidedForm || readings.some(({ norm, valid }) => valid && norm === decidedForm)
  // An 'ok' earned by the vote's value drops to 'uncertain' when no valid reading carries the
  // decided one; any other status, such as 'conflict', stays. The decided value also leaves the
  // alternatives, as it is now the value itself.
  return {
    ...evidence,
    value: decision.value,
    raw: decision.value,
    source: reading.source,
    method: reading.method,
    status: evidence.status === 'ok' && !isProven ? 'uncertain' : evidence.status,
    alternatives: [...voted, ...others].filter(rival => !isDecided(rival)),
  }
}

function fusedExtras(fields: FusedFields): Record<string, string> {
  const extras: [string, string][] = []
  for (const key of FUSED_EXTRA_FIELDS) {
    const value = fields.get(key)?.value
    if (value) extras.push([key, value])
  }
  // These come after the fixed fields, and the last entry of a key wins: 'label:profession' is
  // stored as 'profession' and replaces a fused value of that name.
  for (const [key, { value }] of fields) {
    if (value && key.startsWith(LABEL_PREFIX)) extras.push([key.slice(LABEL_PREFIX.length), value])
  }
  return Object.fromEntries(extras)
}

function fusedChecks(fields: FusedFields): Record<string, boolean> {
  // Keys join field and check, as in 'surname.mrz-composite'. When one field has the same check
  // twice, the later outcome is the one kept.
  return Object.fromEntries(
    [...fields].flatMap(([field, { checks }]) =>
      checks.map(({ name, ok }) => [`${field}.${name}`, ok]),
    ),
  )
}

function fusionNotes(fields: FusedFields, notes: string[]): string[] {
  const withStatus = (status: FieldEvidence['status']) =>
    [...fields].filter(([, evidence]) => evidence.status === status).map(([field]) => field)
  const conflicts = withStatus('conflict').join(', ')
  const uncertain = withStatus('uncertain')
    .filter(field => CORE_IDENTITY_FIELDS.includes(field))
    .join(', ')
  // Fusion notes already in the base are dropped, so they don't pile up beside the new ones.
  // Conflicts are named for every field, single-source doubts for the core fields only; an empty
  // list yields an empty string, which the last filter removes.
  return [
    conflicts && `Fusion: sources disagree on ${conflicts} — pick the correct value before saving.`,
    ...notes.filter(note => !note.startsWith('Fusion:')),
    uncertain && `Fusion: ${uncertain} read by one source only — confirm against the document.`,
  ].filter(Boolean)
}

/** Items without repeats, the first of each kept. */
export function dedupeEvidence(items: EvidenceItem[]): EvidenceItem[] {
  const seen = new Set<string>()
  return items.filter(({ kind, key = '', label, text, script = '' }) => {
    // Pass and confidence are left out, so the same text found by two passes counts as a repeat.
    // JSON keeps the parts apart, whatever characters they contain.
    const identity = JSON.stringify([kind, key, label ?? '', text, script])
    if (seen.has(identity)) return false
    seen.add(identity)
    return true
  })
}

/**
 * Any box that begins with NAME or HOLDER reads as a full name, and so does the holder of a code
 * that lies beside the document; neither must hide a name that was read in its parts.
 */
function isStrayName(fields: FusedFields, passes: CapturePass[]): boolean {
  const { value, source } = fields.get('fullName') ?? {}
  const zoneSurnames = passes
    .filter(pass => pass.source === 'mrz' || pass.source === 'chip')
    .flatMap(({ values }) => values)
    .flatMap(reading => (reading.key === 'surname' && reading.value) || [])
  const hasZoneName = zoneSurnames.length > 0
  if (source === 'viz') {
    return hasZoneName || Boolean(fields.get('surname')?.value && fields.get('givenNames')?.value)
  }
  // A barcode name is judged only against a surname from the zone or chip. Once there is one, a
  // name that came with a flight is always stray, and another is stray when it holds none of those
  // surnames.
  if (source !== 'barcode' || !value || !hasZoneName) return false
  const isPassenger = fields.get('flight')?.source === 'barcode'
  return isPassenger || !zoneSurnames.some(surname => holdsWords(value, surname))
}

/** A code of an unknown kind may hold the true number, and printed text be misread. */
function withDoubtOfGuess(number: FieldEvidence, passes: CapturePass[]): FieldEvidence {
  // Settling empties the value of an overruled guess and moves it to the alternatives, so a guess
  // pass with an empty number shows that its code disagreed. This works on settled passes, not on
  // the raw ones.
  const isDoubted = passes.some(
    ({ isGuess, values }) =>
      isGuess && values.some(({ key, value }) => key === 'documentNumber' && !value),
  )
  return isDoubted && number.source === 'viz' && number.status === 'ok'
    ? { ...number, status: 'uncertain' }
    : number
}

function asStaffCard(draft: IdentityDraft): Partial<IdentityDraft> {
  // A category that is already specific, or a document number, outweighs the employee number; the
  // empty object then leaves the draft unchanged.
  const isUnknown = draft.category === 'none' || draft.category === 'other'
  if (draft.documentNumber || !isUnknown) return {}
  return {
    category: 'other',
    docLabel: 'Staff / service ID card',
    confidence: draft.confidence === 'none' ? 'extracted' : draft.confidence,
  }
}

/** One draft out of everything that a capture has read; the session stays as it is. */
export function fuseSession(session: CaptureSession): IdentityDraft {
  // Vote, decisions and readings must all start from the same settled passes, or overruled guesses
  // would count again.
  const passes = settledPasses(session.passes, session.session)
  const votes = voteFields(passes, session.session)
  const decisions = decideFields(passes, session.session)
  const readings = collectObservations(passes)
  // The map gets its fields from the vote alone, so a decision on a field without a vote adds no
  // entry here.
  const fields: FusedFields = new Map(
    Object.entries(votes).map(([field, vote]) => {
      const decision = DECIDED_FIELDS.includes(field) ? decisions[field] : undefined
      const ofField = readings.get(field) ?? []
      return [field, decision ? applyDecision(field, vote, decision, ofField) : vote]
    }),
  )
  const number = fields.get('documentNumber')
  if (number) fields.set('documentNumber', withDoubtOfGuess(number, passes))

  const base = session.base ?? emptyIdentityDraft()
  // The state is tested first because a missing field has a null value, which would otherwise fall
  // back to the base.
  const fused = <Key extends string>(key: Key, present: string | null) =>
    decisions[key]?.state === 'missing' ? null : (fields.get(key)?.value ?? present)
  const sex = fields.get('sex')?.value
  const birth = fused('dateOfBirth', base.dateOfBirth)
  // The base is spread first so that the fused values below replace it. A birth date of six digits
  // is still in the zone's short form and is expanded; any other form passes through.
  const draft: IdentityDraft = {
    ...base,
    surname: fused('surname', base.surname),
    givenNames: fused('givenNames', base.givenNames),
    fullName: isStrayName(fields, passes) ? null : fused('fullName', base.fullName),
    dateOfBirth: birth && /^\d{6}$/.test(birth) ? expandMrzDate(birth, 'dob') : birth,
    nationality: fused('nationality', base.nationality),
    issuingState: fused('issuingState', base.issuingState),
    documentNumber: fused('documentNumber', base.documentNumber),
    personalNumber: fused('personalNumber', base.personalNumber),
    dateOfExpiry: fused('dateOfExpiry', base.dateOfExpiry),
    sex: sex === 'M' || sex === 'F' || sex === 'X' ? sex : base.sex,
    extra: {
      ...base.extra,
      ...fusedExtras(fields),
      ...(session.passes.length > 1 && { passes: String(session.passes.length) }),
    },
    notes: fusionNotes(fields, base.notes),
    checks: { ...base.checks, ...fusedChecks(fields) },
    fields: Object.fromEntries(fields),
    decisions,
    evidence: dedupeEvidence(session.evidence),
    session: session.session,
    passIds: session.passes.map(({ id }) => id),
  }
  // The staff card is judged on the finished draft, since it depends on the fused document number.
  return fields.get('employeeNumber')?.value ? { ...draft, ...asStaffCard(draft) } : draft
}
