/*
 * Sends a payload to decoders that know it by its own content and returns a draft or null. A seal
 * is tried first, since it may come as bytes with no text; the rest read the text. Among the later
 * decoders a null passes the payload on, so their order decides which wins.
 */
import type { IdentityDraft } from '../identityDraft'
import { decodeAadhaarSecure, decodeAadhaarXml } from './cards/aadhaar'
import { decodeAamva } from './cards/aamva'
import { decodeArgentinaDni } from './cards/argentinaDni'
import { decodePhilSys } from './cards/philSys'
import { unlessMalformed } from './payloadValues'
import { decodeIcaoVds } from './signed/icaoVds'
import { SEAL_MAGIC } from './signed/sealBytes'
import { decodeSmartHealthCard } from './signed/smartHealthCard'
import { decodeVdsNc } from './signed/vdsNc'

/** Some scanners deliver a seal's bytes only as text, one character a byte. */
function decodeSeal(text: string, bytes: Uint8Array | null): IdentityDraft | null {
  const fromBytes = bytes && decodeIcaoVds(bytes, text || `base64-bytes:${bytes.length}`)
  // Empty text gives NaN here, which equals no magic number, so the second attempt is skipped.
  if (fromBytes || text.charCodeAt(0) !== SEAL_MAGIC) return fromBytes
  return decodeIcaoVds(
    Uint8Array.from(text, character => character.charCodeAt(0)),
    text,
  )
}

function decodeKnownJson(text: string): IdentityDraft | null {
  if (!text.startsWith('{')) return null
  return unlessMalformed(() => {
    const json: unknown = JSON.parse(text)
    return decodeVdsNc(json, text) ?? decodePhilSys(json, text)
  })
}

/** The kinds of payload that are told by their own structure. */
export function decodeStructuredPayload(
  format: string,
  text: string,
  bytes: Uint8Array | null,
): IdentityDraft | null {
  const seal = decodeSeal(text, bytes)
  if (seal || !text) return seal
  // A health card is final: its null is returned and no later decoder sees the text.
  if (/^shc:\//i.test(text)) return decodeSmartHealthCard(text)
  const mayBeAamva = format === 'PDF417' || /ANSI\s?\d{6}/.test(text.slice(0, 40))
  return (
    (mayBeAamva ? decodeAamva(text) : null) ??
    decodeArgentinaDni(text) ??
    decodeAadhaarXml(text) ??
    decodeAadhaarSecure(text) ??
    decodeKnownJson(text)
  )
}
