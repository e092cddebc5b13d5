/*
 * Writes one log entry for each scan, as information or as a warning. logScan guards writeRecord,
 * which brings the result into one outcome shape, judges it, and builds the message and its
 * details. Device facts and camera errors pass through fixed lists or patterns, raw text is
 * reduced to counts, and the outcome goes through redactScanValue.
 */
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import type { ArbiterStats } from './arbiterStats'
import { redactScanValue } from './redactScanValue'

interface ScanReport {
  source?: string
  requested?: string
  /** An outcome with `ok`, or the document itself. */
  result?: unknown
  screen?: string
  arbiter?: ArbiterStats | null
  device?: Record<string, unknown> | null
  cameraError?: string | null
}

type Members = Record<string, unknown>

/**
 * Failures with these reasons are logged as information; other failures are warnings.
 */
const QUIET_REASONS = ['photo-cancelled', 'cancelled', 'scan-in-progress']
const DOUBTFUL: readonly unknown[] = ['failed', 'unreadable', 'missing']
const DEVICE_FACTS = ['profileVersion', 'analysisHeight', 'burst', 'fps', 'totalMemMb', 'lowRam']
/**
 * Matches the whole text, so "camera-x for JOHN" fails on its spaces and capitals and is logged as
 * null.
 */
const CAMERA_ERROR = /^camera-[a-z-]{1,40}$/
const MAX_REASON = 160

/**
 * Number.isFinite does not convert: the text "5" gives null, as NaN does.
 */
const finite = (value: unknown) => (Number.isFinite(value) ? value : null)

/**
 * Anything with an ok member is taken as an outcome already. Another truthy result counts as the
 * document of a successful scan, and an empty one as a failure with the reason nothing-read.
 */
function asOutcome(result: unknown): Members {
  if (isRecord(result) && 'ok' in result) return result
  return result ? { ok: true, doc: result } : { ok: false, reason: 'nothing-read' }
}

/**
 * One doubtful field is enough, even where the document does not ask for a check itself.
 */
function needsManualCheck({ needs_manual_check, field_status }: Members) {
  const states = isRecord(field_status) ? Object.values(field_status) : []
  return needs_manual_check === true || states.some(state => DOUBTFUL.includes(state))
}

function documentFacts(doc: Members | null) {
  return {
    reader: doc?.source ?? null,
    format: doc?.format ?? null,
    document_type: doc?.document_type ?? null,
    card: doc?.card ?? null,
    issuing_country: doc?.issuing_country ?? null,
    confidence: finite(doc?.confidence),
    needs_manual_check: doc && doc.needs_manual_check === true,
    field_status: doc?.field_status ?? null,
  }
}

/**
 * Blank lines count as characters but not as lines: "AB\n\nC" gives 2 lines and 5 characters.
 * Anything but text gives zeros.
 */
function textFacts(raw: unknown) {
  const text = typeof raw === 'string' ? raw : ''
  const lines = text.split(/\r?\n/).filter(line => line.trim())
  return { text_lines: lines.length, text_chars: text.length }
}

function redacted(outcome: Members) {
  try {
    return redactScanValue(outcome)
  } catch {
    return null // What cannot be masked is left out.
  }
}

function writeRecord(report: ScanReport) {
  const { source, requested, screen, arbiter, device, cameraError } = report
  const outcome = asOutcome(report.result)
  const doc = isRecord(outcome.doc) ? outcome.doc : null
  // Only the boolean true is a success; the text "true" is logged as a failure, with the reason
  // unknown if none is given.
  const ok = outcome.ok === true
  const reason = ok ? null : String(outcome.reason || 'unknown').slice(0, MAX_REASON)
  const isDoubtful = doc !== null && needsManualCheck(doc)
  // A null reason means success here, which warns only when the document is doubtful.
  const isWarning = reason === null ? isDoubtful : !QUIET_REASONS.includes(reason)

  const name = `${source || 'scan'}/${requested || 'document'}`
  const verdict = isDoubtful ? 'needs a manual check' : 'ok'
  const message = ok
    ? `scan ${verdict} ${name}: ${doc?.format || doc?.source || 'read'}`
    : `scan failed ${name}: ${reason}`

  logger[isWarning ? 'warn' : 'info'](message, {
    taxonomy: 'SCAN',
    source: `scan:${source || 'unknown'}`,
    extra: {
      screen: screen ?? null,
      source: source ?? null,
      requested: requested ?? null,
      ok,
      reason,
      ...documentFacts(doc),
      ...textFacts(outcome.raw_text || doc?.raw),
      result: redacted(outcome),
      arbiter: arbiter ?? null,
      device: device
        ? Object.fromEntries(DEVICE_FACTS.map(key => [key, finite(device[key])]))
        : null,
      camera_error: cameraError && CAMERA_ERROR.test(cameraError) ? cameraError : null,
    },
  })
}

/** Tells support how a scan went, and nothing of who was scanned. It never throws. */
export function logScan(report: ScanReport = {}) {
  try {
    writeRecord(report)
  } catch (error) {
    // Goes to the console because the logger itself may be what threw.
    console.debug('[capture] scan not logged:', errorText(error))
  }
}
