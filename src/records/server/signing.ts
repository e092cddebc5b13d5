import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { buildSettings, envOfUrl } from '@/buildSettings'
import { getDeviceId } from '../device'
import { errorText } from '../logger/errorText'
import { cachedBootstrap, deviceOf } from './bootstrapCache'
import { keptSigningKey } from './keptSigningKey'

const ENVIRONMENT = envOfUrl(buildSettings.environment, buildSettings.serverUrl)
const SIGNATURE_HEADER = 'X-Device-Signature'

export function sha256Hex(text: string): string {
  return bytesToHex(sha256(utf8ToBytes(text)))
}

export function hmacSha256Hex(key: string, text: string): string {
  return bytesToHex(hmac(sha256, utf8ToBytes(key), utf8ToBytes(text)))
}

/** Whether a request goes to the app server: only there may the device name itself. */
export function isServerUrl(url: string): boolean {
  const base = (globalThis.SERVER_URL ?? '').replace(/\/+$/, '')
  if (!base) return false
  const isOnThisSite = base.startsWith('/')
  return url === base || url.startsWith(isOnThisSite ? base : `${base}/`)
}

export function isWrite(method: string): boolean {
  return method !== 'GET' && method !== 'HEAD'
}

/**
 * The options of a request with the headers that name the device and, for a write whose body is
 * text, sign it. `body` is what goes out when it does not stand in the options. They come at once,
 * unless a browser's kept key has to sign.
 */
export function signRequest(
  url: string,
  method: string,
  options: RequestInit = {},
  body: unknown = options.body,
): RequestInit | Promise<RequestInit> {
  if (!isServerUrl(url)) return options
  try {
    const headers = new Headers(options.headers)
    if (!headers.has('X-Device-Id')) headers.set('X-Device-Id', getDeviceId())
    if (!headers.has('X-POE-Env')) headers.set('X-POE-Env', ENVIRONMENT)
    const withSignature = (signature: string | null) => {
      if (signature) headers.set(SIGNATURE_HEADER, signature)
      return { ...options, headers }
    }
    const text = body ?? ''
    if (!isWrite(method) || typeof text !== 'string' || headers.has(SIGNATURE_HEADER)) {
      return withSignature(null)
    }
    const keptKey = keptSigningKey(getDeviceId())
    if (!keptKey) return withSignature(signatureBySecret(text))
    return signatureByKey(keptKey, text).then(withSignature)
  } catch (error) {
    console.debug('[signing] request goes out unsigned:', errorText(error))
    return options
  }
}

/** What is signed of a body now, and how the header begins that tells of it. */
function toSign(body: string) {
  const seconds = Math.floor(Date.now() / 1000)
  return { text: `${seconds}.${getDeviceId()}.${sha256Hex(body)}`, prefix: `t=${seconds},v1=` }
}

function signatureBySecret(body: string): string | null {
  const { id, secret } = deviceOf(cachedBootstrap()?.data)
  if (id !== getDeviceId() || typeof secret !== 'string' || !secret) return null
  const { text, prefix } = toSign(body)
  return prefix + hmacSha256Hex(secret, text)
}

async function signatureByKey(keptKey: Promise<CryptoKey | undefined>, body: string) {
  try {
    const key = await keptKey
    if (!key) return null
    const { text, prefix } = toSign(body)
    const signed = await crypto.subtle.sign('HMAC', key, new TextEncoder().encode(text))
    return prefix + bytesToHex(new Uint8Array(signed))
  } catch (error) {
    console.debug('[signing] request goes out unsigned:', errorText(error))
    return null
  }
}
