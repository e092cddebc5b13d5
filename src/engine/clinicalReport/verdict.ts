/*
 * Decides the verdict, headline and colour at the head of the report. The score of the leading
 * disease gives a first judgement, and the flags of the case are laid over it: a failed analysis
 * replaces the headline, and an active emergency protocol replaces verdict and colour.
 */
import type { ReportedDiagnosis } from '../reportTexts/reportedAnswer'
import { ANALYSIS_FAILED } from '../reportTexts/wording'
import type { CaseFacts } from './caseFacts'
import { diagnosisName } from './labels'
import type { ClinicalVerdict } from './types'

interface Judgement {
  verdict: ClinicalVerdict
  headline: string
  colour: string
}

const NON_CASE: Judgement = {
  verdict: 'NON_CASE',
  headline:
    'No clinical indicators of infectious disease detected. Traveller meets criteria for non-case classification.',
  colour: '#2E7D32',
}

const LOW_PROBABILITY: Judgement = {
  verdict: 'LOW_PROBABILITY',
  headline:
    'Insufficient symptom-disease correlation. Scores below threshold for any reportable disease. Monitor and reassess.',
  colour: '#1565C0',
}

/**
 * Here the headline is a function, because it names the disease; judgeScores calls it to get the
 * plain string that a Judgement needs.
 */
interface ScoreVerdict extends Omit<Judgement, 'headline'> {
  from: number
  headline: (row: ReportedDiagnosis) => string
}

/** By the score of the leading disease, highest first. */
const SCORE_VERDICTS: ScoreVerdict[] = [
  {
    from: 60,
    verdict: 'CRITICAL_EMERGENCY',
    headline: row =>
      `HIGH-CONFIDENCE signal for ${diagnosisName(row)} (${row.confidence_band?.toUpperCase() ?? ''} band, score ${row.final_score}/100). IHR emergency protocol activated.`,
    colour: '#B71C1C',
  },
  {
    from: 40,
    verdict: 'HIGH_PROBABILITY',
    headline: row =>
      `Moderate-high clinical probability for ${diagnosisName(row)}. Isolation, IHR notification, and laboratory confirmation are indicated.`,
    colour: '#E65100',
  },
  {
    from: 20,
    verdict: 'MODERATE_CONCERN',
    headline: row =>
      `Low-moderate probability signal for ${diagnosisName(row)}. Formal secondary assessment recommended.`,
    colour: '#F57F17',
  },
]

/** These make any case an emergency; the first that is active gives the colour. */
const EMERGENCY_PROTOCOLS = [
  { flag: 'BIOTERRORISM_PROTOCOL_ACTIVATED', colour: '#4A148C' },
  { flag: 'VHF_PROTOCOL_ACTIVATED', colour: '#B71C1C' },
] as const

/** The word, the sentence and the colour that stand at the head of the report. */
export function judge(facts: CaseFacts): Judgement {
  const judgement = judgeScores(facts)
  // Replaces only the headline; verdict and colour still follow from the scores or the protocol.
  const headline = facts.flags.includes('ANALYSIS_ERROR') ? ANALYSIS_FAILED : judgement.headline
  // Table order decides when both flags are set: the bioterrorism colour wins over the VHF one.
  const protocol = EMERGENCY_PROTOCOLS.find(({ flag }) => facts.flags.includes(flag))
  return protocol
    ? { verdict: 'CRITICAL_EMERGENCY', headline, colour: protocol.colour }
    : { ...judgement, headline }
}

function judgeScores({ isNonCase, topRow }: CaseFacts): Judgement {
  if (isNonCase) return NON_CASE
  // The first limit reached wins, so the table must stay sorted from high to low. A score of 45
  // misses 60 and meets 40, which gives HIGH_PROBABILITY; 19 meets none and ends as
  // LOW_PROBABILITY, as does a case without a leading disease.
  const reached = topRow && SCORE_VERDICTS.find(({ from }) => topRow.final_score >= from)
  return reached ? { ...reached, headline: reached.headline(topRow) } : LOW_PROBABILITY
}
