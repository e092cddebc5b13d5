/** One code as a scanner delivers it. */
export interface ScannedBarcode {
  /** The scanner's name of the symbology, such as "PDF417", "ITF" or "CODE_128". */
  format: string
  rawValue?: string | null
  /** In base64 or base64url. */
  rawBytes?: string | null
  /** The capture session that read it. */
  session?: string | null
  /** When the camera took the picture, where the scanner tells it. */
  takenAt?: number
}
