/*
 * Argues for and against one disease from the symptoms confirmed present and absent. Present
 * symptoms are weighed twice, once with the positive weights and once with the negative ones, and
 * absent symptoms against the hallmark penalties. Each block pairs symptoms with points through
 * weigh and drops those that do not count. The first block always says something, while the other
 * two vanish when they are empty.
 */
import { spaced } from '@/records/values'
import { ENGINE_SETTINGS } from '../../data/engineSettings'
import { type DiseaseRecord, pointsFor } from '../../diseaseRecord'
import { byLimit } from '../../reportTexts/byLimit'
import { TEXTBOOK } from '../../reportTexts/wording'

/** From this weight on, a hallmark is expected in every patient. */
const MANDATORY_HALLMARK_WEIGHT = 14

const HALLMARK_NOTE =
  "Hallmark symptoms are the engine's highest-confidence discriminators for this disease."

const upper = (symptom: string) => spaced(symptom).toUpperCase()

/** What the present and the absent symptoms say for and against a disease. */
export function narrateSymptomEvidence(
  record: DiseaseRecord,
  present: readonly string[],
  absent: readonly string[],
): string[] {
  return [
    ...contributions(record, present),
    ...contradictions(record, present),
    ...absentHallmarks(record, absent),
  ]
}

function contributions({ name, hallmarks, symptom_weights }: DiseaseRecord, present: Symptoms) {
  // weigh builds a new array, so the filter and the sort leave the caller's symptom list as it
  // was.
  const weighed = weigh(present, symptom => pointsFor(symptom_weights, symptom))
    .filter(({ points }) => points > 0)
    .sort((a, b) => b.points - a.points)
  if (weighed.length === 0) {
    return [
      'No positive symptom weights matched for this disease with the current symptom profile.',
    ]
  }
  return [
    'POSITIVE SYMPTOM CONTRIBUTIONS:',
    ...weighed.map(({ symptom, points }) => {
      const isHallmark = hallmarks?.includes(symptom)
      // Points are above 0 here because of the filter, so the lowest limit of 0 covers even the
      // smallest weight.
      const strength = byLimit(points, {
        0: 'Supportive but non-specific finding.',
        10: 'Moderately specific — notable but not exclusive to this disease.',
        16: 'Highly characteristic — strong positive likelihood ratio.',
        25: `Near-pathognomonic for ${name} (positive LR >10x).`,
      })
      return `  • ${upper(symptom)} [${isHallmark ? 'HALLMARK, ' : ''}+${points} pts]: ${strength} ${isHallmark ? HALLMARK_NOTE : ''}`
    }),
  ]
}

function contradictions({ name, negative_weights }: DiseaseRecord, present: Symptoms): string[] {
  // Ascending order puts the heaviest penalty first, since the points are negative: −15 comes
  // before −5.
  const weighed = weigh(present, symptom => pointsFor(negative_weights, symptom))
    .filter(({ points }) => points < 0)
    .sort((a, b) => a.points - b.points)
  return withHeading(
    'CONTRADICTION PENALTIES (symptoms arguing AGAINST this diagnosis):',
    weighed.map(
      ({ symptom, points }) =>
        `  • ${upper(symptom)} [${points} pts]: This symptom is epidemiologically atypical for ${name}. Its presence lowers the probability: the engine takes the contradiction weight from the likelihood ratios of ${TEXTBOOK}.`,
    ),
  )
}

function absentHallmarks(record: DiseaseRecord, absent: Symptoms): string[] {
  const { name, hallmarks, symptom_weights, absent_hallmark_penalties } = record
  // Both conditions must hold: a hallmark of weight 13 is not mandatory, nor is a symptom of
  // weight 20 that the record does not list as a hallmark.
  const isMandatory = (symptom: string) =>
    hallmarks?.includes(symptom) && pointsFor(symptom_weights, symptom) >= MANDATORY_HALLMARK_WEIGHT
  // A penalty of the record's own wins over the general one. Because of ||, an own penalty of 0
  // counts as none, and a mandatory hallmark then still takes the general penalty. The lines keep
  // the order of the absent symptoms.
  const penalties = weigh(
    absent,
    symptom =>
      pointsFor(absent_hallmark_penalties, symptom) ||
      (isMandatory(symptom) ? ENGINE_SETTINGS.formula.absent_mandatory_hallmark_penalty : 0),
  ).filter(({ points }) => points !== 0)
  return withHeading(
    'ABSENT HALLMARK PENALTIES (expected key symptoms confirmed absent):',
    penalties.map(
      ({ symptom, points }) =>
        `  • ${upper(symptom)} ABSENT [${points} pts]: "${spaced(symptom)}" is a mandatory hallmark of ${name} with estimated clinical sensitivity ≥80%. Its confirmed absence markedly lowers the probability. The penalty applies the negative predictive value principles of WHO AFRO IDSR 2021.`,
    ),
  )
}

type Symptoms = readonly string[]

const weigh = (symptoms: Symptoms, pointsOf: (symptom: string) => number) =>
  symptoms.map(symptom => ({ symptom, points: pointsOf(symptom) }))

/**
 * The leading empty string sets a blank line before the block; without lines, neither it nor the
 * heading appears.
 */
const withHeading = (heading: string, lines: string[]) =>
  lines.length > 0 ? ['', heading, ...lines] : []
