import { bytesToHex } from '@noble/hashes/utils.js'
import { sha256Hex } from '@/records/server/signing'

const COUNTER_SIZE = 0x1000

let lastMs = 0
let counter = 0

/** A time-ordered UUID (RFC 9562); each is greater than the last, also when the clock steps back. */
export function uuidV7(): string {
  const now = Date.now()
  if (now > lastMs) {
    lastMs = now
    counter = Math.floor(Math.random() * (COUNTER_SIZE - 1))
  } else {
    counter = (counter + 1) % COUNTER_SIZE
    if (counter === 0) lastMs += 1
  }
  const random = crypto.getRandomValues(new Uint8Array(8))
  random[0] = ((random[0] ?? 0) & 0x3f) | 0x80
  const time = lastMs.toString(16).padStart(12, '0')
  const tail = bytesToHex(random)
  return [
    time.slice(0, 8),
    time.slice(8),
    `7${counter.toString(16).padStart(3, '0')}`,
    tail.slice(0, 4),
    tail.slice(4),
  ].join('-')
}

export const sha256HexOfText = async (text: string) => sha256Hex(text)

/** By the phone's own clock, whatever the server's says. */
export const deviceNowIso = () => new Date().toISOString()
