/** Data group 1 of a document's chip; its dates are as in the machine-readable zone. */
export interface ChipZone {
  /** The zone's text, its lines parted by "|". */
  raw: string
  documentCode: string
  issuingState: string
  surname: string
  givenNames: string
  documentNumber: string
  nationality: string
  dateOfBirth: string
  sex: 'M' | 'F' | 'X' | null
  dateOfExpiry: string
  optionalData: string
}

export interface ChipRead {
  dg1: ChipZone
  passiveAuth: {
    /** The data match the digests that the chip's security object signs. */
    integrity: boolean
    /** That object was signed by a known issuer. */
    signerOk: boolean
  }
  /** How the chip was opened, such as "BAC". */
  protocol: string
}

/** Data groups 11 and 12, where a chip has them; full dates are YYYYMMDD. */
export interface ChipExtras {
  integrity?: boolean
  fullName?: string | null
  otherNames?: string | null
  personalNumber?: string | null
  placeOfBirth?: string | null
  permanentAddress?: string | null
  fullDateOfBirth?: string | null
  dg12Integrity?: boolean
  issuingAuthority?: string | null
  dateOfIssue?: string | null
}
