import { parseTimestamp } from '@/records/time/timestamps'
import type { CaseProfile } from './profile'

export const OLDEST_AGE = 130
export const EARLIEST_BIRTH_YEAR = 1900

type Age = Pick<CaseProfile, 'traveler_age_years' | '_birth_year' | '_age_months' | 'traveler_dob'>

/** Whole calendar months, never below 0; null for a date of birth that cannot be read. */
export function monthsBetween(dateOfBirth: string, date = new Date()): number | null {
  const born = new Date(parseTimestamp(dateOfBirth, 'wall') || Number.NaN)
  if (Number.isNaN(born.getTime())) return null
  const months = (date.getFullYear() - born.getFullYear()) * 12 + date.getMonth() - born.getMonth()
  return Math.max(0, months - (date.getDate() < born.getDate() ? 1 : 0))
}

/** A date of birth of the right year stays. */
const birthDateIn = (year: number, { traveler_dob }: Age) =>
  traveler_dob.startsWith(String(year)) ? traveler_dob : `${year}-01-01`

/** What follows from the year of birth; nothing for a year that cannot be one. */
export function ageFromBirthYear(age: Age, today = new Date()): Partial<Age> {
  const year = age._birth_year ?? 0
  if (year < EARLIEST_BIRTH_YEAR || year > today.getFullYear()) return {}
  const traveler_dob = birthDateIn(year, age)
  const months = monthsBetween(traveler_dob, today) ?? (today.getFullYear() - year) * 12
  const years = Math.min(OLDEST_AGE, Math.floor(months / 12))
  return { traveler_dob, traveler_age_years: years, _age_months: years < 1 ? months : null }
}

/**
 * What follows from the age in years, or from a year of birth in its place; an age out of bounds is
 * only brought within them.
 */
export function ageFromYears(age: Age, today = new Date()): Partial<Age> {
  if (age.traveler_age_years === null) return {}
  const years = Math.trunc(age.traveler_age_years)
  const bornThen = ageFromBirthYear({ ...age, _birth_year: years }, today)
  if (bornThen.traveler_dob) return { _birth_year: years, ...bornThen }
  if (years < 0 || years > OLDEST_AGE) return { traveler_age_years: years < 0 ? 0 : OLDEST_AGE }
  const year = today.getFullYear() - years
  return {
    traveler_age_years: years,
    _birth_year: year,
    traveler_dob: birthDateIn(year, age),
    _age_months: years < 1 ? 0 : null,
  }
}
