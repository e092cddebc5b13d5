import { isoDateFromParts } from '../../calendarDate'

export const SEAL_MAGIC = 0xdc
const SHORTEST_SEAL_BYTES = 20
const SIGNATURE_TAG = 0xff

/** A visible digital seal (ICAO 9303, part 13), taken apart. */
export interface Seal {
  issuer: string
  signer: string
  certificateReference: string
  issued: string | null
  signed: string | null
  /** Which kind of document it seals, and so what its features mean. */
  featureReference: number
  typeCategory: number
  features: Map<number, Uint8Array>
}

/** From the value 3 on; the three before it only shift to other sets. */
const C40_CHARACTERS = ' 0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'
/** Announces a last character that stands alone. */
const C40_UNLATCH = 0xfe

/** Three characters in each two bytes. */
export function decodeC40(bytes: Uint8Array): string {
  let text = ''
  for (let start = 0; start + 1 < bytes.length; start += 2) {
    const [first = 0, second = 0] = bytes.subarray(start, start + 2)
    if (first === C40_UNLATCH) return text + String.fromCharCode(second - 1)
    const packed = first * 256 + second - 1
    const values = [Math.floor(packed / 1600), Math.floor(packed / 40) % 40, packed % 40]
    text += values.map(value => C40_CHARACTERS.charAt(value - 3)).join('')
  }
  return text
}

/** By multiplying: shifted, a large length would turn negative. */
const bigEndian = (bytes: Uint8Array) => bytes.reduce((value, byte) => value * 256 + byte, 0)

/** Three bytes whose number, written in decimal, is MMDDYYYY. */
function vdsDate(bytes: Uint8Array): string | null {
  const value = bigEndian(bytes)
  return isoDateFromParts(
    value % 10_000,
    Math.floor(value / 1_000_000),
    Math.floor(value / 10_000) % 100,
  )
}

/** A length in DER, and where the value after it begins. */
function vdsLength(bytes: Uint8Array, offset: number): { length: number; start: number } {
  const first = bytes[offset] ?? 0
  if (first < 0x80) return { length: first, start: offset + 1 }
  const start = offset + 1 + (first - 0x80)
  return { length: bigEndian(bytes.subarray(offset + 1, start)), start }
}

function readFeatures(bytes: Uint8Array): Seal['features'] {
  const features: Seal['features'] = new Map()
  let offset = 0
  for (let tag = bytes[0]; tag !== undefined && tag !== SIGNATURE_TAG; tag = bytes[offset]) {
    const { length, start } = vdsLength(bytes, offset + 1)
    offset = start + length
    if (offset <= bytes.length) features.set(tag, bytes.subarray(start, offset))
  }
  return features
}

/** Who signed and with which certificate, and where the header goes on. */
function readSigner(bytes: Uint8Array) {
  const version = bytes[1]
  if (version === 2) {
    const text = decodeC40(bytes.subarray(4, 10))
    return { signer: text.slice(0, 4), certificateReference: text.slice(4), end: 10 }
  }
  const text = decodeC40(bytes.subarray(4, 8))
  if (version !== 3 || !/^.{4}[0-9A-F]{2}$/.test(text)) return null
  const length = Number.parseInt(text.slice(4), 16)
  const end = 8 + Math.ceil(length / 3) * 2
  const certificateReference = decodeC40(bytes.subarray(8, end)).slice(0, length)
  return { signer: text.slice(0, 4), certificateReference, end }
}

/** Null for bytes that are no seal, or whose header is not all there. */
export function readSeal(bytes: Uint8Array): Seal | null {
  const signing =
    bytes.length >= SHORTEST_SEAL_BYTES && bytes[0] === SEAL_MAGIC && readSigner(bytes)
  if (!signing) return null
  const { signer, certificateReference, end } = signing
  const [featureReference, typeCategory] = bytes.subarray(end + 6, end + 8)
  if (featureReference === undefined || typeCategory === undefined) return null
  return {
    issuer: decodeC40(bytes.subarray(2, 4)).trim(),
    signer,
    certificateReference,
    issued: vdsDate(bytes.subarray(end, end + 3)),
    signed: vdsDate(bytes.subarray(end + 3, end + 6)),
    featureReference,
    typeCategory,
    features: readFeatures(bytes.subarray(end + 8)),
  }
}
