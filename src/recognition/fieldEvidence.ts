/** Which kind of reading a value comes from. */
export type DraftSource = 'chip' | 'mrz' | 'barcode' | 'viz' | 'manual' | 'derived' | 'none'

export interface FieldCheck {
  name: string
  ok: boolean
}

/** A rival value; its weight is a share of the field's whole weight. */
export interface FieldAlternative {
  value: string
  source: DraftSource
  method: string | null
  weight: number
}

export interface FieldEdit {
  at: string
  by: string | null
  from: string | null
  to: string | null
}

/** What all readings of one field came to, and why. */
export interface FieldEvidence {
  value: string | null
  /** The value as first read. */
  raw: string | null
  source: DraftSource
  /** The reading methods behind the value, joined by "+". */
  method: string | null
  checks: FieldCheck[]
  /** From 0 to 1. */
  confidence: number
  /** Strongest first. */
  alternatives: FieldAlternative[]
  /** Frames that read the value, of all readings of the field. */
  agreement: { agree: number; total: number }
  status: 'ok' | 'uncertain' | 'conflict' | 'unknown' | 'edited'
  session: string | null
  /** Oldest first. */
  edits: FieldEdit[]
}

/** What the rules accept for one field. */
export interface FieldDecision {
  value: string | null
  state: 'verified' | 'read' | 'typed' | 'missing'
  /** The number of the rule that decided, for the log. */
  rule: number
  alternatives: string[]
}

/** Something that was seen on the document, kept for the record and the review. */
export interface EvidenceItem {
  kind: 'line' | 'kv' | 'mrz' | 'barcode' | 'chip'
  text: string
  key?: string
  label?: string | null
  /** The writing system, "Latin" when absent. */
  script?: string
  engine?: string | null
  confidence?: number
  /** The pass or text recognition that it came from. */
  pass: string
}

function initialStatus({ value, checks, alternatives }: Partial<FieldEvidence>) {
  if (value == null) return 'unknown'
  const isDoubtful = checks?.some(check => !check.ok) || alternatives?.length
  return isDoubtful ? 'uncertain' : 'ok'
}

export function makeFieldEvidence(given: Partial<FieldEvidence>): FieldEvidence {
  const value = given.value ?? null
  const isRead = value !== null
  return {
    raw: value,
    source: 'none',
    method: null,
    checks: [],
    alternatives: [],
    agreement: { agree: isRead ? 1 : 0, total: 1 },
    status: initialStatus(given),
    session: null,
    edits: [],
    ...given,
    value,
    confidence: Math.min(1, Math.max(0, given.confidence ?? (isRead ? 0.5 : 0))),
  }
}

/** The officer's word replaces a value, which stays on record as the first alternative. */
export function editFusedField(
  evidence: FieldEvidence,
  value: string | null,
  officer: string | null,
): FieldEvidence {
  const { value: previous, source, method, confidence } = evidence
  const replaced =
    previous !== null && previous !== value
      ? [{ value: previous, source, method, weight: confidence }]
      : []
  const edit = { at: new Date().toISOString(), by: officer, from: previous, to: value }
  return {
    ...evidence,
    value,
    raw: value,
    source: 'manual',
    method: 'officer',
    confidence: value === null ? 0 : 1,
    alternatives: [...replaced, ...evidence.alternatives].filter(rival => rival.value !== value),
    status: value === null ? 'unknown' : 'edited',
    edits: [...evidence.edits, edit],
  }
}
