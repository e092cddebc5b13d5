/*
 * Turns a saved screening into the content of the card shown after a save, one builder for
 * travellers without a referral and one for those with it. Both share the helpers for the
 * temperature and follow-up rows, and take the foot line ready-made. They build plain data and
 * change no state; the buttons of the referral card just call the functions handed in.
 */
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { isFever, oneDecimal } from '@/records/temperature'
import { t, tKnown } from '@/shell/language/translate'
import type { CaptureOverlayCard, SavedScreening } from '../captureState'
import { quickSymptomNames } from '../labels'

type Row = CaptureOverlayCard['rows'][number]

/**
 * Tests for null rather than falsiness, so a reading of 0 would still be shown as a number. The
 * unit is appended as given, including any leading space.
 */
function temperatureText({ temperature_value: value }: PrimaryScreeningRecord, unit: string) {
  return value === null ? t('Not measured') : `${oneDecimal(value)}${unit}`
}

/**
 * Returns a list so that callers can spread it: an empty one adds no row.
 */
function followUpRows({ followup_required }: PrimaryScreeningRecord): Row[] {
  if (!followup_required) return []
  return [{ k: t('Follow-up'), v: t('21 days · starts now'), alert: true }]
}

/** Tells the officer that the traveller may go on. */
export function clearedCard(saved: SavedScreening, foot: string): CaptureOverlayCard {
  // A follow-up turns the card into a flag even though there is no referral.
  const needsFollowUp = saved.followup_required === 1
  return {
    kind: needsFollowUp ? 'flag' : 'cleared',
    title: needsFollowUp ? t('Saved · 21-day follow-up') : t('Saved · cleared'),
    rows: [
      { k: t('Direction'), v: tKnown(saved.traveler_direction ?? '—') },
      { k: t('Sex'), v: tKnown(saved.gender) },
      { k: t('Temperature'), v: temperatureText(saved, ' °C') },
      ...followUpRows(saved),
    ],
    foot,
  }
}

interface ReferredCardActions {
  startSecondary: () => void
  nextTraveller: () => void
}

/** Tells the officer that the traveller has to be seen, and by whom. */
export function referredCard(
  saved: SavedScreening,
  foot: string,
  { startSecondary, nextTraveller }: ReferredCardActions,
): CaptureOverlayCard {
  const symptoms = quickSymptomNames(saved.quick_symptoms_json).map(name => t(name))
  // Falls back to NORMAL without a notification, which also leaves the priority row unmarked.
  const priority = saved.notification?.priority ?? 'NORMAL'
  return {
    kind: 'flag',
    title: t('Saved · referred'),
    rows: [
      { k: t('Traveller'), v: saved.traveler_full_name ?? '—' },
      {
        k: t('Temperature'),
        v: temperatureText(saved, '°C'),
        alert: isFever(saved.temperature_value),
      },
      { k: t('Symptoms'), v: symptoms.join(', ') || '—', alert: true },
      { k: t('Priority'), v: tKnown(priority), alert: priority !== 'NORMAL' },
      ...followUpRows(saved),
    ],
    foot,
    actions: [
      {
        label: t('Start secondary screening'),
        primary: true,
        testid: 'ps-start-secondary',
        run: startSecondary,
      },
      { label: t('Next traveller'), testid: 'ps-next-traveller', run: nextTraveller },
    ],
  }
}
