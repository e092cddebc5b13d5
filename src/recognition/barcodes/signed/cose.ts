import { decode, Tagged } from 'cborg'
import { looseText } from '@/records/values'
import { listOf } from '../payloadValues'

const TAG = { dateTime: 0, epochTime: 1, encrypt0: 16, sign1: 18, webToken: 61, fullDate: 1004 }
const DEEPEST_WRAPPING = 4

export const CLAIM_ISSUER = 1
/** The first byte of zlib data as issuers compress it. */
export const ZLIB_MAGIC = 0x78

const tags = Tagged.preserve(...Object.values(TAG))

/** Throws on anything but one whole item. */
export const decodeCbor = (bytes: Uint8Array): unknown => decode(bytes, { useMaps: true, tags })

const untagged = (item: unknown): unknown => (item instanceof Tagged ? item.value : item)

/** Issuers write a number as a key, or its digits. A tagged member gives what is inside the tag. */
export function coseField(container: unknown, key: number | string): unknown {
  if (!(container instanceof Map)) return undefined
  return untagged(container.get(key) ?? container.get(String(key)))
}

/** Empty unless the member is a text or a number. */
export function coseText(container: unknown, key: number | string): string {
  const value = coseField(container, key)
  return typeof value === 'bigint' ? String(value) : looseText(value)
}

/** The content of a signed message, which some issuers leave without its tag. */
function signedContent(item: unknown): Uint8Array | null {
  const parts = listOf(untagged(item))
  return parts.length === 4 && parts[2] instanceof Uint8Array ? parts[2] : null
}

interface CoseContent {
  payload: unknown
  /** It came with a signature, which nobody has checked. */
  signed: boolean
  encrypted: boolean
}

export function unwrapCose(message: unknown): CoseContent {
  let item = message
  let signed = false
  for (let level = 0; level < DEEPEST_WRAPPING; level += 1) {
    const tag = item instanceof Tagged ? item.tag : null
    if (tag === TAG.encrypt0) return { payload: null, signed, encrypted: true }
    if (tag === TAG.webToken) {
      item = untagged(item)
      continue
    }
    const content = signedContent(item)
    if (!content) break
    item = decodeCbor(content)
    signed = true
  }
  return { payload: untagged(item), signed, encrypted: false }
}
