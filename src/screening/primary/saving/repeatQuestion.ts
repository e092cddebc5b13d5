/*
 * Looks among the newest stored screenings for the traveller on the form and words the question
 * whether to save them again. The record that `findPossibleRepeat` gives is the one to hand to
 * `confirmRepeat`, which only asks and stores nothing.
 */
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { parseSqlTimestamp } from '@/records/time/timestamps'
import { t, tf, tKnown } from '@/shell/language/translate'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import type { CaptureForm } from '../form/captureForm'
import { visibleText } from '../form/visibleText'
import { findRecentRepeat, REPEAT_WINDOW_MS } from '../knownTravellers/repeatDetection'
import { screeningsSince } from '../lists/storedScreenings'

/**
 * A capture time that gives no usable number is replaced by the time of creation.
 */
const timeOf = ({ captured_at, created_at }: PrimaryScreeningRecord) =>
  parseSqlTimestamp(captured_at) || parseSqlTimestamp(created_at)

/** The traveller on the form, when somebody saved them in the last minutes. */
export async function findPossibleRepeat(form: CaptureForm) {
  // Read once, so the search in the store and the comparison count from the same moment.
  const now = Date.now()
  try {
    // Empty fields go in as null, and so does a name made of hidden characters alone.
    const candidate = {
      traveler_full_name: visibleText(form.name) || null,
      traveler_direction: form.direction,
      gender: form.gender,
      travel_document_number: form._passport_doc_number || null,
      traveler_nationality_country_code: form._passport_nationality || null,
      traveler_dob: form._passport_dob_iso || null,
    }
    const recent = await screeningsSince(now - REPEAT_WINDOW_MS)
    return findRecentRepeat(recent, candidate, { now, timeOf })
  } catch {
    return null // A warning that cannot be given must not hold up the traveller.
  }
}

/** True when the officer wants the same traveller saved once more. */
export function confirmRepeat(repeat: PrimaryScreeningRecord): Promise<boolean> {
  // After 20 seconds the rounding gives 0, which is raised to 1; 90 seconds give 2.
  const minutes = Math.max(1, Math.round((Date.now() - timeOf(repeat)) / 60_000))
  const direction = tKnown(repeat.traveler_direction ?? '')
  const traveller = [repeat.traveler_full_name, direction].join(' · ')
  return confirmSheet({
    title: t('Possible repeat'),
    message: tf('{traveller} · saved {minutes} min ago. Save this as a second screening?', {
      traveller,
      minutes,
    }),
    confirmText: t('Save anyway'),
    cancelText: t('View that record'),
  })
}
