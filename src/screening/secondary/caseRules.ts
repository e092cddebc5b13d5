import { toCelsius } from '@/records/temperature'

type Maybe<T> = T | null | undefined

/** Unlike `isBlank`, a text of spaces counts as given. */
const isGiven = (value: unknown) => (value ?? '') !== ''

export interface AnalysedAnswers {
  symptoms?: Maybe<Readonly<Record<string, Maybe<{ is_present?: unknown }>>>>
  exposures?: Maybe<Readonly<Record<string, Maybe<{ response?: unknown }>>>>
  temperature?: unknown
  temperatureUnit?: unknown
  travelCountries?: Maybe<readonly Maybe<{ country_code?: unknown; travel_role?: unknown }>[]>
  journeyStart?: unknown
}

/** Stands for the answers that an analysis was run on; only ever compared with another. */
export function analysisFingerprint(answers?: Maybe<AnalysedAnswers>): string {
  const symptoms = Object.entries(answers?.symptoms ?? {})
    .filter(([, answer]) => answer?.is_present === 1 || answer?.is_present === 0)
    .map(([code, answer]) => `${code}=${answer?.is_present}`)
  const exposures = Object.entries(answers?.exposures ?? {})
    .filter(([, answer]) => isGiven(answer?.response))
    .map(([code, answer]) => `${code}=${answer?.response}`)
  const travel = (answers?.travelCountries ?? [])
    .filter(row => isGiven(row?.country_code))
    .map(row => `${String(row?.country_code).toUpperCase()}:${row?.travel_role || 'VISITED'}`)
  const celsius = toCelsius(answers?.temperature, answers?.temperatureUnit)
  return JSON.stringify([
    symptoms.sort(),
    exposures.sort(),
    celsius === null ? null : Math.round(celsius * 10) / 10,
    travel.sort(),
    String(answers?.journeyStart ?? '').toUpperCase(),
  ])
}

/** A case that was never analysed is never stale. */
export function isAnalysisStale(previous: Maybe<string>, current: string): boolean {
  return isGiven(previous) && previous !== current
}

export interface ReadinessState {
  syndrome?: Maybe<string>
  risk?: Maybe<string>
  disposition?: Maybe<string>
  actionsDone?: Maybe<readonly string[]>
  analysisStale?: boolean
  identity?: Maybe<{
    name?: unknown
    gender?: unknown
    age?: unknown
    birthYear?: unknown
    dob?: unknown
    nationality?: unknown
  }>
}

export interface ReadinessBlocker {
  key:
    | 'analysis_stale'
    | 'analysis'
    | 'disposition'
    | 'action'
    | 'high_risk_action'
    | 'name'
    | 'gender'
    | 'age'
    | 'nationality'
  kind: 'decision' | 'identity'
  /** The step of the case form that holds the missing answer. */
  section: 1 | 4 | 5
  /** English: shown through `t`. */
  text: string
}

// biome-ignore format: a blocker a line
const BLOCKERS: readonly ReadinessBlocker[] = [
  { key: 'analysis_stale', kind: 'decision', section: 4, text: 'Analyse again — the answers changed after the last analysis' },
  { key: 'analysis', kind: 'decision', section: 4, text: 'Run the analysis — it works out the risk' },
  { key: 'disposition', kind: 'decision', section: 5, text: 'Choose what happens to the traveller' },
  { key: 'action', kind: 'decision', section: 5, text: 'Mark at least one action taken' },
  { key: 'high_risk_action', kind: 'decision', section: 5, text: 'Mark isolation or referral — the risk is high' },
  { key: 'name', kind: 'identity', section: 1, text: 'Enter the traveller’s full name' },
  { key: 'gender', kind: 'identity', section: 1, text: 'Choose the traveller’s sex' },
  { key: 'age', kind: 'identity', section: 1, text: 'Enter the age or year of birth' },
  { key: 'nationality', kind: 'identity', section: 1, text: 'Choose the nationality' },
]

/** The last two are the codes of cases that earlier versions saved. */
const HIGH_RISK_ACTIONS = [
  'ISOLATION_PRECAUTIONS',
  'REFERRAL_HEALTH_FACILITY',
  'ISOLATED',
  'REFERRED_HOSPITAL',
]

/** What still stands in the way of filing; nothing when the list is empty. */
export function readinessBlockers(state?: Maybe<ReadinessState>): ReadinessBlocker[] {
  const { syndrome, risk, disposition, analysisStale } = state ?? {}
  const { name, gender, age, birthYear, dob, nationality } = state?.identity ?? {}
  const actions = state?.actionsDone ?? []
  const isHighRisk = risk === 'HIGH' || risk === 'CRITICAL'
  const blocks: Record<ReadinessBlocker['key'], boolean> = {
    analysis_stale: analysisStale === true,
    analysis: !syndrome || !risk,
    disposition: !disposition,
    action: actions.length === 0,
    high_risk_action: isHighRisk && !actions.some(code => HIGH_RISK_ACTIONS.includes(code)),
    name: String(name ?? '').trim().length < 2,
    gender: gender !== 'MALE' && gender !== 'FEMALE',
    age: !age && !birthYear && !dob,
    nationality: !isGiven(nationality),
  }
  return BLOCKERS.filter(({ key }) => blocks[key])
}

/** The English text of the first decision that is still to be made; empty when there is none. */
export function firstDecisionBlocker(state?: Maybe<ReadinessState>): string {
  const isDecision = ({ kind, key }: ReadinessBlocker) =>
    kind === 'decision' && key !== 'analysis_stale'
  return readinessBlockers(state).find(isDecision)?.text ?? ''
}

type SavedRows = Maybe<readonly Maybe<{ symptom_code?: unknown; exposure_code?: unknown }>[]>

export interface SavedProgress {
  symptoms?: SavedRows
  exposures?: SavedRows
  /** The case holds both a syndrome and a risk level. */
  analysed?: boolean
  identitySaved?: boolean
}

/** The step on which a case in progress opens again. */
export function resumeStep(saved?: Maybe<SavedProgress>): 1 | 2 | 3 | 4 {
  const hasAny = (rows: SavedRows) =>
    rows?.some(row => isGiven(row?.symptom_code ?? row?.exposure_code))
  if (hasAny(saved?.exposures)) return saved?.analysed ? 4 : 3
  if (hasAny(saved?.symptoms)) return 3
  return saved?.identitySaved ? 2 : 1
}
