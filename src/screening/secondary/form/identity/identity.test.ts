/*
 * Checks how age, year and date of birth follow from one another, which answers count as missing,
 * and how countries are ordered. The age cases pass a fixed day, so their results do not shift
 * with the calendar.
 */
import { expect, it } from 'vitest'
import { ageLabel } from '@/shell/wording'
import { ageFromBirthYear, ageFromYears, monthsBetween } from './age'
import { orderCountryOptions } from './placeOptions'
import { caseIdentityOf, readProfile } from './profile'
import { identityIssues, travelIssues } from './profileIssues'

/**
 * Months count from 0, so this is 10 March 2026.
 */
const TODAY = new Date(2026, 2, 10)

// biome-ignore format: a case a line
it.each([
  [{ _birth_year: 1990 }, { traveler_dob: '1990-01-01', traveler_age_years: 36, _age_months: null }],
  [{ _birth_year: 1990, traveler_dob: '1990-06-15' }, { traveler_dob: '1990-06-15', traveler_age_years: 35, _age_months: null }],
  [{ _birth_year: 2026, traveler_dob: '1985-06-01' }, { traveler_dob: '2026-01-01', traveler_age_years: 0, _age_months: 2 }],
  [{ _birth_year: 1899 }, {}],
  [{ _birth_year: 2027 }, {}],
])('derives from the year of birth %o', (given, derived) => {
  // For 1990-06-15 the months are 36 × 12 − 3 = 429, less one because the 10th is before the 15th;
  // 428 months make 35 years.
  expect(ageFromBirthYear(readProfile(given), TODAY)).toEqual(derived)
})

// biome-ignore format: a case a line
it.each([
  [{ traveler_age_years: 34, traveler_dob: '1992-02-20' }, { traveler_age_years: 34, _birth_year: 1992, traveler_dob: '1992-02-20', _age_months: null }],
  [{ traveler_age_years: 0 }, { traveler_age_years: 0, _birth_year: 2026, traveler_dob: '2026-01-01', _age_months: 0 }],
  [{ traveler_age_years: 200 }, { traveler_age_years: 130 }],
  [{ traveler_age_years: 1990 }, { traveler_age_years: 36, _birth_year: 1990, traveler_dob: '1990-01-01', _age_months: null }],
  [{ traveler_age_years: 1990, traveler_dob: '1990-06-15' }, { traveler_age_years: 35, _birth_year: 1990, traveler_dob: '1990-06-15', _age_months: null }],
  [{ traveler_age_years: 2026 }, { traveler_age_years: 0, _birth_year: 2026, traveler_dob: '2026-01-01', _age_months: 2 }],
  [{ traveler_age_years: 2027 }, { traveler_age_years: 130 }],
  [{}, {}],
])('derives from the age %o', (given, derived) => {
  // 1990 typed as an age is taken for a year of birth, while 2027 lies after the fixed day's year
  // and is brought down to 130.
  expect(ageFromYears(readProfile(given), TODAY)).toEqual(derived)
})

it('counts whole months and words an age', () => {
  const monthsOn30April = (born: string) => monthsBetween(born, new Date(2026, 3, 30))
  // From 31 March to 30 April the month is not yet full, as 30 is below 31; from 30 March it is.
  expect(['2026-03-31', '2026-03-30'].map(monthsOn30April)).toEqual([0, 1])
  expect([0.08, 0.5, 1, 1.25, 2.9, null].map(ageLabel)).toEqual([
    '1 month old',
    '6 months old',
    '1 year old',
    '1 year 3 months old',
    '2 years old',
    '',
  ])
})

it('takes an age of 0 for an answer, and blanks for none', () => {
  const profile = readProfile({
    traveler_age_years: 0,
    traveler_gender: 'UNKNOWN',
    conveyance_type: 'SEA',
    conveyance_identifier: ' ',
  })
  expect(caseIdentityOf(profile)).toMatchObject({
    traveler_age_years: 0,
    traveler_gender: '',
    email: null,
  })
  // Gender is reported as missing because 'UNKNOWN' is not among the options and was read as
  // empty.
  expect(identityIssues(profile).join()).toMatch(/^Traveller full name.*gender[^,]*,Nationality/)
  // The identifier is a single space, which must count as no answer.
  expect(travelIssues(profile)).toContain('Vessel name is required.')
})

it('puts the home country and its neighbours first', () => {
  const codes = (...list: string[]) =>
    orderCountryOptions([{ code2: 'XX' }, ...list.map(code2 => ({ code2, name: code2 }))]).map(
      row => row.code2,
    )
  // The pinned codes keep the order of the build settings, not that of the alphabet or of the
  // input; the row without a name is dropped.
  expect(codes('KE', 'ZW', 'FR', 'AO', 'QV')).toEqual(['QV', 'AO', 'ZW', '__sep__', 'FR', 'KE'])
  // With nothing pinned there is no separator either.
  expect(codes('KE', 'FR')).toEqual(['FR', 'KE'])
})
