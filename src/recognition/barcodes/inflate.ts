import { Gunzip, Inflate, Unzlib } from 'fflate'

export const MAX_ZLIB_BYTES = 64 * 1024
export const MAX_INFLATED_BYTES = 256 * 1024

/** A byte may inflate to a thousand: fed so little at a time, a hostile code is stopped early. */
const SLICE_BYTES = 64

function inflateWithin(stream: Gunzip | Inflate | Unzlib, bytes: Uint8Array, limit: number) {
  const inflated = new Uint8Array(limit)
  let length = 0
  stream.ondata = chunk => {
    if (length + chunk.length > limit) throw new Error('payload-too-large')
    inflated.set(chunk, length)
    length += chunk.length
  }
  let start = 0
  for (; start + SLICE_BYTES < bytes.length; start += SLICE_BYTES) {
    stream.push(bytes.subarray(start, start + SLICE_BYTES))
  }
  stream.push(bytes.subarray(start), true)
  return inflated.slice(0, length)
}

/** Inflates zlib data. Like the other two, it throws on bad data and on too much of it. */
export const inflateCapped = (bytes: Uint8Array) =>
  inflateWithin(new Unzlib(), bytes, MAX_ZLIB_BYTES)

export const inflateRawCapped = (bytes: Uint8Array) =>
  inflateWithin(new Inflate(), bytes, MAX_INFLATED_BYTES)

/** A stream that is cut between two symbols inflates without a fault: its last four bytes tell. */
export function gunzipCapped(bytes: Uint8Array): Uint8Array {
  const inflated = inflateWithin(new Gunzip(), bytes, MAX_INFLATED_BYTES)
  const declaredLength = new DataView(Uint8Array.from(bytes.subarray(-4)).buffer).getUint32(0, true)
  if (!declaredLength || inflated.length !== declaredLength) throw new Error('payload-incomplete')
  return inflated
}
