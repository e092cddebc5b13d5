import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { buildSettings, envOfUrl } from '@/buildSettings'
import { getDeviceId } from '../device'
import { errorText } from '../logger/errorText'
import { cachedBootstrap, deviceOf } from './bootstrapCache'

const ENVIRONMENT = envOfUrl(buildSettings.environment, buildSettings.serverUrl)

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
 * text, sign it. `body` is what goes out when it does not stand in the options.
 */
export function signRequest(
  url: string,
  method: string,
  options: RequestInit = {},
  body: unknown = options.body,
): RequestInit {
  if (!isServerUrl(url)) return options
  try {
    const headers = new Headers(options.headers)
    const add = (name: string, value: string | null) => {
      if (value !== null && !headers.has(name)) headers.set(name, value)
    }
    add('X-Device-Id', getDeviceId())
    add('X-POE-Env', ENVIRONMENT)
    if (isWrite(method)) add('X-Device-Signature', signatureOf(body ?? ''))
    return { ...options, headers }
  } catch (error) {
    console.debug('[signing] request goes out unsigned:', errorText(error))
    return options
  }
}

function signatureOf(body: unknown): string | null {
  const deviceId = getDeviceId()
  const { id, secret } = deviceOf(cachedBootstrap()?.data)
  if (typeof body !== 'string' || id !== deviceId || typeof secret !== 'string' || !secret) {
    return null
  }
  const seconds = Math.floor(Date.now() / 1000)
  const signed = hmacSha256Hex(secret, `${seconds}.${deviceId}.${sha256Hex(body)}`)
  return `t=${seconds},v1=${signed}`
}
