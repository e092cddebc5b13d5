/*
 * Gives failures a fixed code, finds the sentence a person reads for it, and decides what becomes
 * of a record whose request failed. `classifyServerResult` works from the status and the body,
 * which `readAnswer` flattens, and returns a code with two flags: retry, leave to a person, or
 * neither. `classifyFetchError` works from the thrown error instead and names the kind of network
 * failure, or null. Nothing here keeps state between calls, so the same input gives the same
 * result.
 */
import { isRecord } from './guards'
import { spaced } from './values'

/** Every failure and diagnostic event has one code; the family is its prefix. */
export const TAXONOMY_CODES = Object.freeze({
  SYNC_REJECTED_4XX: 'SYNC_REJECTED_4XX',
  SYNC_REJECTED_TERMINAL: 'SYNC_REJECTED_TERMINAL',
  SYNC_CONFLICT_409: 'SYNC_CONFLICT_409',
  ENV_MISMATCH: 'ENV_MISMATCH',
  SYNC_SERVER_5XX: 'SYNC_SERVER_5XX',
  SYNC_TIMEOUT: 'SYNC_TIMEOUT',
  SYNC_NETWORK: 'SYNC_NETWORK',
  SYNC_PREFLIGHT: 'SYNC_PREFLIGHT',
  SYNC_PUSH_EXCEPTION: 'SYNC_PUSH_EXCEPTION',
  SYNC_HEARTBEAT: 'SYNC_HEARTBEAT',
  IDB_WRITE_FAILED: 'IDB_WRITE_FAILED',
  IDB_READ_FAILED: 'IDB_READ_FAILED',
  SCAN_DECODE_FAILED: 'SCAN_DECODE_FAILED',
  SCAN_DECODER_MISSING: 'SCAN_DECODER_MISSING',
  SCAN_CAMERA_UNAVAILABLE: 'SCAN_CAMERA_UNAVAILABLE',
  ROUTE_REFUSED_SCOPE: 'ROUTE_REFUSED_SCOPE',
  ROUTE_FAILED: 'ROUTE_FAILED',
  ROUTE_QUEUED_OFFLINE: 'ROUTE_QUEUED_OFFLINE',
  GATE_HONEYPOT_HIT: 'GATE_HONEYPOT_HIT',
  GATE_PROOF_FAILED: 'GATE_PROOF_FAILED',
  GATE_FALLBACK_ISSUED: 'GATE_FALLBACK_ISSUED',
  GATE_TIMING_SUSPECT: 'GATE_TIMING_SUSPECT',
  GATE_ESCALATED: 'GATE_ESCALATED',
  GUARD_PREFLIGHT_FAILED: 'GUARD_PREFLIGHT_FAILED',
  CASE_SAVE_FAILED: 'CASE_SAVE_FAILED',
  CASE_OPEN_FAILED: 'CASE_OPEN_FAILED',
  SESSION_EXPIRED: 'SESSION_EXPIRED',
  FLOW_TIMING: 'FLOW_TIMING',
  ROUTE_VIEW: 'ROUTE_VIEW',
  DEVICE_RATE_LIMITED: 'DEVICE_RATE_LIMITED',
  DEVICE_SIGNATURE_INVALID: 'DEVICE_SIGNATURE_INVALID',
  DEVICE_WRITE_VELOCITY: 'DEVICE_WRITE_VELOCITY',
  FOLLOWUP_ENROL_FAILED: 'FOLLOWUP_ENROL_FAILED',
  FOLLOWUP_ENROL_REFUSED: 'FOLLOWUP_ENROL_REFUSED',
  FOLLOWUP_SEND_FAILED: 'FOLLOWUP_SEND_FAILED',
  FOLLOWUP_CHANNEL_UNCONFIGURED: 'FOLLOWUP_CHANNEL_UNCONFIGURED',
  FOLLOWUP_ESCALATED: 'FOLLOWUP_ESCALATED',
  FOLLOWUP_CHECKIN_REJECTED: 'FOLLOWUP_CHECKIN_REJECTED',
  FOLLOWUP_TICK: 'FOLLOWUP_TICK',
} as const)

export type TaxonomyCode = keyof typeof TAXONOMY_CODES

/** What a person reads. The codes without a sentence are measurements, or notes of the server. */
export const TAXONOMY_MESSAGES: Readonly<Partial<Record<TaxonomyCode, string>>> = Object.freeze({
  SYNC_REJECTED_4XX:
    'The server rejected this record. It will retry automatically once the cause clears.',
  SYNC_REJECTED_TERMINAL:
    'The server refused this record for a reason a retry cannot fix. A person must resolve it.',
  SYNC_CONFLICT_409: 'The server already holds a newer state for this record.',
  ENV_MISMATCH:
    'This app was built for the other server (live or training). Nothing was saved; install the right app.',
  SYNC_SERVER_5XX: 'The server failed while saving. Retrying.',
  SYNC_TIMEOUT: 'The server did not answer in time. Retrying.',
  SYNC_NETWORK: 'No connection to the server. Retrying when online.',
  SYNC_PREFLIGHT: 'This record is missing data the server requires.',
  SYNC_PUSH_EXCEPTION: 'The app hit an internal error while sending this record.',
  IDB_WRITE_FAILED: 'The device could not save locally.',
  IDB_READ_FAILED: 'The device could not read its local store.',
  SCAN_DECODE_FAILED: 'The camera could not read the pass.',
  SCAN_DECODER_MISSING: 'The QR decoder failed to load.',
  SCAN_CAMERA_UNAVAILABLE: 'The camera could not be started.',
  ROUTE_REFUSED_SCOPE: 'This traveller belongs to a different port of entry.',
  ROUTE_FAILED: 'The screening could not be recorded.',
  ROUTE_QUEUED_OFFLINE: 'Saved on the device; it will be recorded when the connection returns.',
  GATE_HONEYPOT_HIT: 'A public-form submission filled a field only a machine can see. Refused.',
  GATE_PROOF_FAILED: 'A public-form submission carried no valid proof of work. Refused.',
  GATE_FALLBACK_ISSUED:
    'A traveller device could not solve the proof of work; a one-time fallback token was issued.',
  GATE_TIMING_SUSPECT:
    'A public form was submitted implausibly fast. Difficulty raised for that address.',
  GATE_ESCALATED:
    'The public-form gate is serving a harder challenge to an address under suspicion.',
  GUARD_PREFLIGHT_FAILED: 'A safety check could not run.',
  CASE_SAVE_FAILED: 'The case could not be saved.',
  CASE_OPEN_FAILED: 'The case could not be opened.',
  SESSION_EXPIRED: 'The session has expired. Sign in again.',
  FOLLOWUP_ENROL_FAILED: 'A traveller could not be enrolled for follow-up.',
  FOLLOWUP_ENROL_REFUSED:
    'A traveller was not enrolled for follow-up: no consent or no contact channel on record.',
  FOLLOWUP_SEND_FAILED: 'A follow-up message could not be delivered.',
  FOLLOWUP_CHANNEL_UNCONFIGURED:
    'A follow-up channel has no provider configured; the message was logged as skipped.',
  FOLLOWUP_ESCALATED:
    'A traveller has been silent for three check-ins and is now in the district officer queue.',
  FOLLOWUP_CHECKIN_REJECTED: 'A check-in link was used with an invalid or expired token.',
  FOLLOWUP_TICK: 'The follow-up scheduler ran.',
})

/**
 * A Map and not the object itself, because a code may be any text: `get('toString')` finds nothing
 * here, while the object would hand back its inherited method.
 */
const MESSAGES: ReadonlyMap<string, string> = new Map(Object.entries(TAXONOMY_MESSAGES))

/** A sentence for any code, also for one that only the server knows. */
export function describeTaxonomyCode(code: string | null | undefined): string {
  if (!code) return ''
  return MESSAGES.get(code) ?? spaced(code).toLowerCase()
}

/**
 * The two flags are never both true. Both are false for a 409 and for a status below 400, so a
 * caller must not read one as the opposite of the other.
 */
export interface Classification {
  code: TaxonomyCode | null
  /** A retry cannot help: a person has to look at the record. */
  terminal: boolean
  retryable: boolean
}

const retryable = (code: TaxonomyCode) => ({ code, terminal: false, retryable: true })
const terminal = (code: TaxonomyCode) => ({ code, terminal: true, retryable: false })

/** A record that came before the one it belongs to is taken as soon as that one is there. */
const MISSING_PARENT =
  /parent|not found|does not exist|foreign key|(missing|unknown) (primary|notification)/i
/**
 * Statuses that turn down the content itself, so sending the same record again changes nothing.
 * They count only after the server's own `retryable` flag and the missing-parent test: a 422 with
 * "Unknown notification" is still retried.
 */
const REFUSED_FOR_GOOD = [400, 413, 415, 422]

/**
 * What a failed request means for the record that it carried. Status 0 or none: no answer came, and
 * the network message tells a time-out ("timeout") from the rest. The order of the tests decides.
 */
export function classifyServerResult(
  status: number | null | undefined,
  body: unknown,
  networkMessage?: string | null,
): Classification {
  // Only the exact text 'timeout' gives `SYNC_TIMEOUT`; any other message, or none, counts as a
  // network failure.
  if (!status) return retryable(networkMessage === 'timeout' ? 'SYNC_TIMEOUT' : 'SYNC_NETWORK')
  // Comes before the body is read, so a 503 is retried whatever its body claims, even
  // `ENV_MISMATCH`.
  if (status >= 500) return retryable('SYNC_SERVER_5XX')

  const answer = readAnswer(body)
  // Stands before the test for a status below 400, so that even a 200 with this code parks the
  // record instead of passing as a success.
  if (answer.code === 'ENV_MISMATCH') return terminal('ENV_MISMATCH')
  if (status < 400) return { code: null, terminal: false, retryable: false }
  // A conflict is settled before the `retryable` flag is looked at: a 409 with `retryable: true`
  // is still not sent again.
  if (status === 409) return { code: 'SYNC_CONFLICT_409', terminal: false, retryable: false }
  // A 429 is about pace and not about the record, so it is retried even when the body says
  // `retryable: false`.
  if (status === 429 || answer.retryable === true) return retryable('SYNC_REJECTED_4XX')
  // An explicit false outranks the missing-parent text below: a 404 "not found" with this flag is
  // parked.
  if (answer.retryable === false) return terminal('SYNC_REJECTED_TERMINAL')
  // A 403 is left out, so its "not found" text does not keep a refused record in the retry queue.
  // A 401 with such a text is retried.
  if (status !== 403 && MISSING_PARENT.test(answer.message)) return retryable('SYNC_REJECTED_4XX')
  if (status === 401 || status === 403) return terminal('ROUTE_REFUSED_SCOPE')
  if (REFUSED_FOR_GOOD.includes(status)) return terminal('SYNC_REJECTED_TERMINAL')
  // What is left are client errors without a hint, such as a bare 404 or 410.
  return retryable('SYNC_REJECTED_4XX')
}

/**
 * Takes the code, message and flag from the top level of the body or from a nested `error` object.
 * A body that is no object gives an undefined code and flag and an empty message, so the status
 * alone decides.
 */
function readAnswer(body: unknown) {
  const answer = isRecord(body) ? body : {}
  const error = isRecord(answer.error) ? answer.error : {}
  // The order differs by field: the outer code and message win, but the nested flag does. With `{
  // error: { retryable: true }, retryable: false }` the result is true. Only real booleans count,
  // and an empty outer message gives way to the nested one.
  return {
    code: answer.code ?? error.code,
    message: String(answer.message || error.message || ''),
    retryable: [error.retryable, answer.retryable].find(flag => typeof flag === 'boolean'),
  }
}

/**
 * 'offline' and 'unreachable' share the code `SYNC_NETWORK`; only `kind` tells them apart.
 */
export interface FetchFailure {
  kind: 'offline' | 'aborted' | 'unreachable'
  code: TaxonomyCode
}

/** How the engines of the phones' web views say that a request got no answer. @english */
const NO_ANSWER = new RegExp(
  [
    'failed to fetch',
    'networkerror when attempting to fetch',
    'load failed',
    'network request failed',
    'network connection was lost',
    'internet connection appears to be offline',
  ].join('|'),
  'i',
)

/** What a request without an answer failed of, or null when the network is not to blame. */
export function classifyFetchError(failure: unknown, online?: boolean | null): FetchFailure | null {
  // Only a literal false counts; null or undefined means unknown, and the error itself is then
  // examined. Being offline outranks whatever was thrown.
  if (online === false) return { kind: 'offline', code: 'SYNC_NETWORK' }
  const { name, message } = isRecord(failure) ? failure : {}
  // A thrown string has no `message` and is used as the text itself.
  const text = String(message || failure)
  // The text is tested as well as the name, because a plain Error may report an abort only in its
  // words, as in "The user aborted a request."
  if (name === 'AbortError' || name === 'TimeoutError' || /\babort/i.test(text)) {
    return { kind: 'aborted', code: 'SYNC_TIMEOUT' }
  }
  return NO_ANSWER.test(text) ? { kind: 'unreachable', code: 'SYNC_NETWORK' } : null
}
