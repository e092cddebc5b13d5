import { caseOf } from '../rows/cases'
import { referralOf } from '../rows/referrals'
import type { ScreeningFields } from '../rows/screenings'
import { rowsOf, type ServerState } from '../state'
import type { IllVisit } from './cases'
import { Chance } from './chance'
import type { Illness } from './data/illnesses'
import { NORTHGATE, type PracticePost } from './posts'
import { inCelsius } from './screenings'

/** An arriving traveller whom the practice world has on purpose; nobody else bears the name. */
export interface NamedTraveller {
  name: string
  sex: 'FEMALE' | 'MALE'
  /** The country of both the passport and the journey's start. */
  from: string
  illness: Illness
  celsius: number
  /** How long before the world was made the traveller was screened. */
  agoMs: number
  /** Northgate unless named. */
  post?: PracticePost
  screening?: Partial<ScreeningFields>
}

export function visitOf(traveller: NamedTraveller, now: number): IllVisit {
  const { name, sex, from, illness, celsius, agoMs, post = NORTHGATE } = traveller
  const screening = {
    traveler_full_name: name,
    gender: sex,
    traveler_nationality_country_code: from,
    traveler_origin_country_code: from,
    traveler_direction: 'ENTRY',
    ...inCelsius(celsius),
    ...traveller.screening,
  } as const
  return { post, at: now - agoMs, chance: new Chance(name), illness, screening }
}

/** The rows of a traveller of `queue.ts` or `filedCases.ts`, for later subjects and for tests. */
export function travellerNamed(state: ServerState, name: string) {
  const screening = rowsOf(state, 'primary_screenings').find(row => row.traveler_full_name === name)
  const referral = referralOf(state, screening?.client_uuid)
  if (!screening || !referral) throw new Error(`No traveller called ${name} was referred`)
  const secondaryCase = caseOf(state, screening.client_uuid)
  const alert = rowsOf(state, 'alerts').find(
    row => row.secondary_screening_id === secondaryCase?.id,
  )
  return { screening, referral, secondaryCase, alert }
}
