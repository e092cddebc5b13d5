/*
 * Reads four general forms: JSON objects, vCards, link queries and key/value text. Each reader
 * gathers a flat map from field names to texts and hands it to decodeAliasedFields, which decides
 * whether it makes an identity. Null lets the caller try the next form.
 */
import { isRecord } from '@/records/guards'
import type { IdentityDraft } from '../identityDraft'
import { decodeAliasedFields, type PayloadFields } from './aliasedFields'
import { unlessMalformed } from './payloadValues'

/** A nested member is named twice: after its parent's name and "_", and by itself. */
function flattenInto(fields: PayloadFields, object: Record<string, unknown>, parent?: string) {
  for (const [key, value] of Object.entries(object)) {
    if (isRecord(value)) flattenInto(fields, value, key)
    // Nested lists become one level, so ["1",["2"]] is kept as "1,2".
    const elements = [value].flat(Number.MAX_SAFE_INTEGER)
    // An object is its own single element here, so it is skipped once its members are in. A list
    // that holds an object is dropped whole.
    if (value === null || elements.some(isRecord)) continue
    const text = elements.join(',')
    // Only the nearest parent counts: {"a":{"b":{"c":1}}} gives "b_c" and "c". A name met again
    // replaces the earlier value.
    if (parent) fields.set(`${parent}_${key}`, text)
    fields.set(key, text)
  }
  return fields
}

export function decodeJsonPayload(text: string): IdentityDraft | null {
  if (!text.startsWith('{')) return null
  // The walk is inside the guard as well as the parsing, because very deep nesting can exhaust the
  // stack.
  const fields = unlessMalformed(() => flattenInto(new Map(), JSON.parse(text)))
  return fields && decodeAliasedFields(fields, 'JSON identity payload', 'JSON', text)
}

export function decodeVCard(text: string): IdentityDraft | null {
  if (!/^BEGIN:VCARD/im.test(text)) return null
  // Parameters after the name are dropped: "TEL;TYPE=CELL:+254700" gives TEL and "+254700".
  const lines = text.matchAll(/^([a-z]+)(?:;[^:\r\n]*)?:(.*)$/gim)
  const properties = new Map(
    Array.from(lines, ([, name = '', value]) => [name.toUpperCase(), value]),
  )
  const [surname = '', given = ''] = properties.get('N')?.split(';') ?? []
  const fields = new Map([
    ['fullname', properties.get('FN') ?? ''],
    ['bday', properties.get('BDAY') ?? ''],
    ['tel', properties.get('TEL') ?? ''],
    ['surname', surname],
    ['given', given],
  ])
  return decodeAliasedFields(fields, 'vCard', 'VCARD', text)
}

/** The identity in a link's query. The link itself is never fetched. */
export function decodeLinkQuery(link: URL, text: string): IdentityDraft | null {
  const label = `Link payload (${link.hostname})`
  const draft = decodeAliasedFields(new Map(link.searchParams), label, 'URL', text)
  draft?.notes.push('Never opened — links are recorded, not followed.')
  return draft
}

export function decodeKeyValues(text: string): IdentityDraft | null {
  const pieces = text.split(/[;&\n,]/)
  // A single pair, such as "name: Jane", is too little to count as this form.
  if (pieces.length < 2) return null
  const fields: PayloadFields = new Map()
  for (const piece of pieces) {
    // The key may hold spaces but no digits, and a pair without a value is skipped.
    const [, key, value] = /^([a-z_ .-]{1,30})\s*[=:]\s*(\S.*)$/i.exec(piece.trim()) ?? []
    if (key && value) fields.set(key.trim(), value)
  }
  return decodeAliasedFields(fields, 'Key/value identity payload', 'KV', text)
}
