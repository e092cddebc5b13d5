import type { ScannedBarcode } from '../barcodes/scannedBarcode'
import { readBagTag } from './bagTag'
import { readBoardingPassText } from './boardingPassText'
import type { DocumentFamilyResult } from './documentFamily'
import { readETicket } from './eTicket'
import { foldedPage } from './foldedPage'
import { readYellowFeverCertificate } from './yellowFeverCertificate'

/** The travel or health paper that a page is most like; among equals, the first of the readers. */
export function detectDocumentFamily(
  lines: string[],
  barcodes: ScannedBarcode[] = [],
): DocumentFamilyResult | null {
  const page = foldedPage(lines)
  const results = [
    readYellowFeverCertificate(page),
    readBagTag(page, barcodes),
    readBoardingPassText(page),
    readETicket(page),
  ]
  return results.filter(result => result !== null).sort((a, b) => b.score - a.score)[0] ?? null
}
