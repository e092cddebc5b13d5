export type MrzLayout = 'TD1' | 'TD2' | 'TD3' | 'MRV-A' | 'MRV-B'

export interface MrzChecks {
  documentNumber: boolean
  dateOfBirth: boolean
  dateOfExpiry: boolean
  optionalData: boolean
  composite: boolean
}

/** One reading of a machine-readable zone; the document scanner delivers its own in this shape. */
export interface MrzReading {
  layout: MrzLayout
  lines: string[]
  documentCode: string
  /** As printed: Germany stays "D". */
  issuingState: string
  surname: string
  givenNames: string
  /** The name fills its field to the end, so it may be cut. */
  nameTruncated: boolean
  documentNumber: string
  nationality: string
  /** YYMMDD, as `dateOfExpiry`. */
  dateOfBirth: string
  dateOfExpiry: string
  sex: 'M' | 'F' | 'X' | null
  /** Of a TD1 card both fields, with "|" between them. */
  optionalData: string
  checks: MrzChecks
  valid: boolean
  /** How many of the four checks hold that a valid reading needs. */
  score: number
  source: 'manual' | 'chip'
  documentNumberAlternatives: string[]
  numberChosenByComposite?: true
  /** The scanner's capture session. */
  session?: string | null
}
