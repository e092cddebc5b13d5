/*
 * Takes a finished chip reading, fuses it into the scan's session and puts the fused draft in
 * place of the current one. The outcome of passive authentication is first reduced to one state,
 * which the verdict table turns into a confidence, a note and a tone; the state also picks the
 * feedback at the end. What the fusion does not supply, such as the face and the raw payload, is
 * carried over from the earlier draft.
 */
import { ingestChip } from '@/recognition/fusion/captureSession'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import type { DraftConfidence, IdentityDraft } from '@/recognition/identityDraft'
import type { Tone } from '@/shell/theme/tone'
import { captureText } from '../../captureText'
import type { MessageKey } from '../../data/messages/en'
import { setChip } from '../../engine/chipRun'
import { currentScan } from '../../engine/documentScan'
import { badFeedback, okFeedback, warnFeedback } from '../../engine/feedback'
import { cap } from '../../engine/state'
import { isFusionNote, withOfficersWord } from '../../passes/refreshDraft'
import type { ChipResult } from '../../scanner/ePassport'

interface Verdict {
  confidence: DraftConfidence
  note: MessageKey
  tone: Tone
}

/**
 * Serves both the named failure and the fallback for a state missing from the table.
 */
const FAILED: Verdict = { confidence: 'extracted', note: 'chip_sigFailed', tone: 'danger' }

export const CHIP_VERDICTS: ReadonlyMap<string, Verdict> = new Map<string, Verdict>([
  ['trusted', { confidence: 'chip-verified', note: 'chip_trusted', tone: 'success' }],
  ['read-complete', { confidence: 'chip', note: 'chip_readComplete', tone: 'warning' }],
  [
    'signature-not-established',
    { confidence: 'chip', note: 'chip_sigNotEstablished', tone: 'warning' },
  ],
  ['signature-failed', FAILED],
])

/**
 * The order matters: broken integrity outweighs everything, then an unproven signer. With both
 * good but neither cscaOk nor a trusted state, the result is only 'read-complete'.
 */
function provenState({ integrity, signerOk, cscaOk, trust }: ChipResult['passiveAuth']) {
  if (!integrity) return 'signature-failed'
  if (!signerOk) return 'signature-not-established'
  return trust?.state === 'trusted' || cscaOk ? 'trusted' : 'read-complete'
}

/** How far the chip's signature can be trusted. A state that we do not know counts as failed. */
export function chipStateOf({ passiveAuth }: ChipResult) {
  // A state named by the reader wins over the one derived from the single checks. 'revoked', for
  // example, is not in the table, so it ends as 'signature-failed' even with integrity and signer
  // good.
  const named = passiveAuth.state || provenState(passiveAuth)
  const verdict = CHIP_VERDICTS.get(named)
  const { confidence, note } = verdict ?? FAILED
  return { state: verdict ? named : 'signature-failed', confidence, note: captureText(note) }
}

/**
 * Each entry is either a text or something falsy, and the flatMap at the end drops the falsy ones.
 * The number is compared between the draft before fusion and the one after it, because afterwards
 * only the earlier draft still shows what the camera read.
 */
function remarksOn(result: ChipResult, before: IdentityDraft, fused: IdentityDraft): string[] {
  const { integrity, signerOk, signerError, trust } = result.passiveAuth
  const { documentNumber: read } = before
  return [
    !trust?.revocationChecked && captureText('chip_noRevocation'),
    integrity && !signerOk && signerError && `Signer error: ${signerError}`,
    result.paceFailed && 'PACE failed; BAC used (recorded).',
    read &&
      read !== fused.documentNumber &&
      `OCR read "${read}" but the chip holds "${fused.documentNumber}" — chip value kept, OCR value retained as an alternative.`,
  ].flatMap(remark => remark || [])
}

export function onChipResult(result: ChipResult) {
  const { protocol, passiveAuth } = result
  setChip({ result, protocol, state: 'reading' })
  // Kept because cap.draft is replaced below. Without a draft the result still stays in the chip
  // state, but nothing is fused.
  const before = cap.draft
  if (!before) return

  const { session } = currentScan()
  // Extras that arrived before the result go in here; later ones are ingested with the stored
  // result by the extras listener.
  ingestChip(session, result, cap.nfc.extras)
  const { state, confidence, note } = chipStateOf(result)
  const { integrity, signerOk, cscaOk, trust } = passiveAuth
  const fused = fuseSession(session)
  const dataGroups = result.dataGroups?.join() ?? ''
  const nfcMs = String(result.ms ?? '')
  // The verdict's note comes first and the remarks last, with only the fusion's own notes kept
  // between them. In extra, fused values override earlier ones, and this reading's time, data
  // groups and state override both. The earlier draft is passed along so that the officer's edits
  // survive.
  cap.draft = withOfficersWord(
    {
      ...fused,
      source: 'chip',
      confidence,
      verification: { protocol, integrity, signerOk, cscaOk, state, trust },
      notes: [note, ...fused.notes.filter(isFusionNote), ...remarksOn(result, before, fused)],
      faceBase64: before.faceBase64,
      rawPayload: before.rawPayload,
      rawFormat: before.rawFormat,
      extra: { ...before.extra, ...fused.extra, nfcMs, dataGroups, chipState: state },
    },
    before,
  )
  if (state === 'trusted') okFeedback()
  else if (state === 'signature-failed') badFeedback()
  else warnFeedback()
}
