/*
 * Declares the step from a draft, which may be partial or absent, to one of three kinds of intake
 * or to a refusal with its reason. Callers must test ok before kind, since a refusal has no kind.
 */
import type { IdentityDraft } from '@/recognition/identityDraft'
import type { BoardingPassCapture } from './documentCapture'
import type { ScannedDocument } from './scannedDocument'

export type IntakeRefusal =
  'empty-result' | 'boarding-pass-unreadable' | 'no-document' | 'no-identity'

/** What the capture form makes of a confirmed draft. */
export type ScreeningIntake =
  | { ok: true; kind: 'bcbp'; payload: BoardingPassCapture }
  | { ok: true; kind: 'health_pass'; token: string }
  | { ok: true; kind: 'passport'; doc: ScannedDocument }
  | { ok: false; reason: IntakeRefusal }

export declare function toScreeningIntake(
  draft: Partial<IdentityDraft> | null | undefined,
): ScreeningIntake
