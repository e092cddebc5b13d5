/*
 * Turns the measurements and findings of the open case into tiles and entries for the sheet. Vital
 * signs are graded by ranges, and the first rule that applies decides, so the order of the rules
 * matters. Symptoms, actions and samples are listed only where their flag is set, whereas
 * exposures are listed with whatever answer they have. The lists are empty until the child rows of
 * the case have been read.
 */
import { celsiusOf } from '@/records/temperature'
import { formatDateTime } from '@/records/time/timeText'
import { isFlagSet, looseText, readCount } from '@/records/values'
import { actionLabel, responseLabel } from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { Entry } from '../../views'
import { codeWords, shownWords } from '../../words'
import { cardTemperatureTone, readingText } from '../describe'
import { firstOf } from '../riskFactors/factorScore'
import type { SecondaryCaseDetail } from './caseDetail'

/**
 * Both ends belong to the range; without `most` it has no upper end.
 */
type Range = [least: number, most?: number]

/**
 * A response outside these three codes gets no tone.
 */
const RESPONSE_TONES = new Map<unknown, Tone>([
  ['YES', 'danger'],
  ['NO', 'neutral'],
  ['UNKNOWN', 'warning'],
])

/** Danger outside the wider range, a warning outside the usual one. */
function vitalTone(value: unknown, usual: Range, wider: Range) {
  const reading = readCount(value)
  // A reading that is missing lies outside no range, so a sign that was not measured gets no tone.
  const isOutside = ([least, most = Number.POSITIVE_INFINITY]: Range) =>
    reading !== null && (reading < least || reading > most)
  // The wider range must be asked first, because a pulse of 45 is outside both 50–120 and 60–100
  // and has to end as danger. A pulse of 55 is outside the second only and gives a warning.
  return firstOf<Tone>([isOutside(wider), 'danger'], [isOutside(usual), 'warning'])
}

function temperatureWords(celsius: number) {
  // Runs from the highest limit down: 102.2 °F is 39 °C, which misses 39.5 and stops at 38.5 as a
  // fever. From 36 up to just below 37.5 there are no words.
  return firstOf(
    [celsius >= 39.5, t('High fever')],
    [celsius >= 38.5, t('Fever')],
    [celsius >= 37.5, t('Low-grade')],
    [celsius < 36, t('Hypothermia')],
  )
}

export function vitalSigns(held: SecondaryCaseDetail) {
  const { pulse_rate, respiratory_rate, bp_systolic, bp_diastolic } = held
  // Read as text first, so that the percent sign is added only where there is a reading.
  const saturation = looseText(held.oxygen_saturation)
  // Signs that were not measured keep their tile, with an empty value. A missing temperature
  // becomes NaN, for which each comparison is false, so it gets no words. Blood pressure needs
  // both of its numbers.
  return [
    {
      label: t('Temperature'),
      value: readingText(held),
      tone: cardTemperatureTone(held),
      words: temperatureWords(celsiusOf(held) ?? Number.NaN),
    },
    {
      label: t('Pulse (bpm)'),
      value: looseText(pulse_rate),
      tone: vitalTone(pulse_rate, [60, 100], [50, 120]),
    },
    {
      label: t('Resp Rate'),
      value: looseText(respiratory_rate),
      tone: vitalTone(respiratory_rate, [12, 24], [8, 30]),
    },
    {
      label: 'SpO2',
      value: saturation && `${saturation}%`,
      tone: vitalTone(saturation, [94], [90]),
    },
    {
      label: t('BP (mmHg)'),
      value: bp_systolic && bp_diastolic ? `${bp_systolic}/${bp_diastolic}` : '',
    },
  ]
}

export function presentSymptoms({ symptoms }: SecondaryCaseDetail): Entry[] {
  return symptoms
    .filter(({ is_present }) => isFlagSet(is_present))
    .map(({ symptom_code, onset_date, details }) => ({
      title: codeWords(symptom_code),
      lines: [onset_date && tf('Onset: {date}', { date: looseText(onset_date) }), details],
    }))
}

export function doneActions({ actions }: SecondaryCaseDetail): Entry[] {
  return actions
    .filter(({ is_done }) => isFlagSet(is_done))
    .map(({ action_code, details }) => ({
      title: shownWords(actionLabel(action_code)),
      icon: 'check',
      tone: 'success',
      lines: [details && `— ${details}`],
    }))
}

export function collectedSamples({ samples }: SecondaryCaseDetail): Entry[] {
  return samples
    .filter(({ sample_collected }) => isFlagSet(sample_collected))
    .map(({ sample_type, sample_identifier: id, lab_destination, collected_at }) => ({
      title: codeWords(sample_type) || t('Unknown type'),
      lines: [
        id && tf('ID: {id}', { id: looseText(id) }),
        lab_destination && `→ ${lab_destination}`,
        formatDateTime(collected_at),
      ],
    }))
}

export function exposureAnswers({ exposures }: SecondaryCaseDetail): Entry[] {
  // Not filtered: a NO or an UNKNOWN is shown as well, since it is an answer too.
  return exposures.map(({ exposure_code, response, details }) => ({
    title: codeWords(exposure_code),
    tag: { text: shownWords(responseLabel(response)), tone: RESPONSE_TONES.get(response) },
    lines: [details],
  }))
}
