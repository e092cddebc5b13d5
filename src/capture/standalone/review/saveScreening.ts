/*
 * Turns the current draft, its photos and the officer's answers into one saved record. It first
 * waits for pending enrichment and stops the chip, so that the draft no longer changes, then
 * checks that the same session is still open. Photos are encrypted before the record is written,
 * since the record holds only their names. The passenger count of the conveyance goes up once the
 * save has succeeded.
 */
import type { IdentityDraft } from '@/recognition/identityDraft'
import { ageInYears } from '@/recognition/mrz/mrzDates'
import { alpha2ForStateCode } from '@/reference/states'
import { stopChip } from '../../engine/chipRun'
import { quietly } from '../../engine/quietly'
import { cap } from '../../engine/state'
import { markTiming } from '../../engine/timing'
import { awaitEnrichment } from '../../passes/liveZone'
import { NativeStore } from '../../scanner/nativeStore'
import type { CaptureShot } from '../../scanner/scannerTypes'
import { capApp, captureDeviceId } from '../../settings/captureApp'
import { saveRecord } from '../store/captureStore'
import type { RecordRow, ScreeningValues } from '../store/recordRow'

/** For a traveller without a date of birth. */
export const AGE_BANDS = [
  { id: 'u5', label: 'under5', years: 2 },
  { id: '5-17', label: 'age5to17', years: 10 },
  { id: '18+', label: 'adult18', years: 30 },
] as const

export type AgeBand = (typeof AGE_BANDS)[number]['id']

/** A record is saved without a photo that could not be kept. */
async function storedName(storing: ReturnType<typeof NativeStore.encryptFile>) {
  // A failed write and a file of zero bytes both give null, so the record never names a photo that
  // is not there.
  const file = await quietly(storing)
  return file?.bytes ? file.name : null
}

async function storePhoto(shot: CaptureShot | null) {
  // With evidence photos switched off in the settings, the record is saved without a name for
  // them.
  if (!shot || !capApp.settings.storeEvidencePhoto) return null
  return storedName(NativeStore.encryptFile({ path: shot.path, name: `ev-${shot.id}` }))
}

async function storeFace(base64: string | null) {
  if (!base64) return null
  return storedName(NativeStore.writeEncrypted({ name: `face-${Date.now()}`, base64 }))
}

/**
 * Works on a copy, leaving the engine's draft as it was. The age band is noted only when there is
 * no date of birth.
 */
function identityToSave(draft: IdentityDraft, ageBand: AgeBand | null): IdentityDraft {
  return {
    ...draft,
    surname: draft.surname?.toUpperCase() ?? null,
    givenNames: draft.givenNames?.toUpperCase() ?? null,
    issuingA2: alpha2ForStateCode(draft.issuingState),
    extra: ageBand && !draft.dateOfBirth ? { ...draft.extra, ageBand } : draft.extra,
  }
}

/** Saves the engine's draft with its photos and the officer's answers. Null once the draft is gone. */
export async function saveScreening(
  values: ScreeningValues,
  ageBand: AgeBand | null,
): Promise<RecordRow | null> {
  // Noted before the waiting starts. If another session has begun by then, these answers belong to
  // someone else's draft and nothing is saved.
  const { session } = cap
  await awaitEnrichment()
  await stopChip()
  // Read only now, because enrichment or the chip may have replaced the draft during the waits.
  const { draft, evidence, attached } = cap
  if (!draft || cap.session !== session) return null

  const bandYears = AGE_BANDS.find(({ id }) => id === ageBand)?.years ?? null
  // A reading still present in the values is dropped when the officer marks the temperature as not
  // taken.
  const temperatureC = values.tempMethod === 'not_taken' ? null : values.temperatureC
  // The awaits inside this object finish before saveRecord is called: the evidence photo first,
  // then the face, then the attached documents side by side. A date of birth decides the age;
  // without one, band '5-17' gives 10, and no band gives null.
  const record = await saveRecord({
    identity: identityToSave(draft, ageBand),
    screening: { ...values, temperatureC },
    officerId: capApp.officer?.id ?? null,
    poeCode: capApp.settings.poeCode || null,
    deviceId: captureDeviceId(),
    clock: { deviceTimeMs: Date.now(), elapsedMs: Math.round(performance.now()) },
    evidenceName: await storePhoto(evidence),
    evidenceThumb: evidence?.thumbnail ?? null,
    faceName: await storeFace(draft.faceBase64),
    ageYears: draft.dateOfBirth ? ageInYears(draft.dateOfBirth) : bandYears,
    documents: await Promise.all(
      attached.map(async ({ role, draft, shot }) => ({
        role,
        draft,
        evidenceName: await storePhoto(shot),
      })),
    ),
  })
  const { conveyance } = capApp
  // Replaced with a copy after the save, so a save that throws counts no passenger.
  if (conveyance) capApp.conveyance = { ...conveyance, paxCount: conveyance.paxCount + 1 }
  markTiming('saved')
  return record
}
