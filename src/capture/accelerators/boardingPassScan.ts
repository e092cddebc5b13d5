import { type BcbpParseResult, iataToCountry, parseBCBP } from '@/recognition/services/bcbp'
import { errorText } from '@/records/logger/errorText'
import { CAPABILITY_KEYS, isCastrelFeatureOn } from '@/shell/capabilities'
import type { BarcodeFormat } from './barcodePlugin'
import { type BarcodeScan, type ScanOptions, scanFromImage, scanOnce } from './barcodeScanner'

export type BoardingPassScan =
  | (Extract<BcbpParseResult, { ok: true }> & {
      scan: Omit<BarcodeScan, 'value'>
      /** Of the first departure; null for an airport that is not listed. */
      origin_country: string | null
    })
  | {
      ok: false
      reason: string
      /** The text of a code that is no boarding pass. */
      raw?: string
    }

const FORMATS: BarcodeFormat[] = ['PDF_417', 'AZTEC', 'QR_CODE']

/** Stands in for the camera while the address has "castrel-mock=1". @english */
const TEST_SCAN: BarcodeScan = {
  format: 'PDF_417',
  valueType: 'TEXT',
  value: 'M1TEST/PASSENGER      ETEST01 KVNADDET 00715180Y014C00001000',
}

const refuse = (reason: string): BoardingPassScan => ({ ok: false, reason })
const isOn = () => isCastrelFeatureOn(CAPABILITY_KEYS.BCBP)
const isTestMode = () =>
  new URLSearchParams(globalThis.location?.search).get('castrel-mock') === '1'

/** Reads a boarding pass with the camera. Never fails: a refusal has its reason. */
export async function scanBoardingPass({
  onInstallProgress,
}: Pick<ScanOptions, 'onInstallProgress'> = {}): Promise<BoardingPassScan> {
  if (!isOn()) return refuse('disabled')
  const scan = isTestMode() ? TEST_SCAN : await scanOnce({ formats: FORMATS, onInstallProgress })
  return scan?.value ? interpret(scan) : refuse('scan-cancelled')
}

/** Reads a boarding pass from a picture on the phone, a screenshot for example. */
export async function scanBoardingPassFromImage(path: unknown): Promise<BoardingPassScan> {
  if (!isOn()) return refuse('disabled')
  if (typeof path !== 'string' || !path) return refuse('missing-path')
  let failure = 'scanFromImage threw'
  try {
    const scan = await scanFromImage(path, { formats: FORMATS })
    failure = 'scanBoardingPassFromImage outer-throw'
    return scan?.value ? interpret(scan) : refuse('no-barcode')
  } catch (error) {
    console.debug(`[bcbp] ${failure}:`, errorText(error))
    return refuse('scan-failed')
  }
}

function interpret({ value, ...scan }: BarcodeScan): BoardingPassScan {
  const pass = parseBCBP(value)
  if (!pass.ok) return { ...pass, raw: value }
  return { ...pass, scan, origin_country: iataToCountry(pass.legs[0]?.from_iata) }
}
