/*
 * Turns a case profile into the messages for the answers that are still missing. The checks give
 * one boolean per answer, the tables pair the key of a check with its message, and the filter
 * keeps the texts of the checks that are false, in table order. Identity and travel problems
 * differ only in the table used.
 */
import type { CaseProfile } from './profile'

/** Which of the answers that filing needs, or that step 1 asks for, are given. */
export function profileChecks(profile: CaseProfile) {
  const { conveyance_type: conveyance, traveler_age_years: age } = profile
  // An identifier of spaces only counts as missing. It is asked for AIR and SEA alone: with LAND,
  // both the flight and the vessel check pass without one.
  const hasIdentifier = profile.conveyance_identifier.trim() !== ''
  return {
    name: profile.traveler_full_name.trim().length >= 2,
    gender: profile.traveler_gender !== '',
    age: age !== null || Boolean(profile._birth_year || profile.traveler_dob),
    nationality: profile.traveler_nationality_country_code !== '',
    arrival: profile.arrival_datetime_input !== '',
    conveyance: conveyance !== '',
    flight: conveyance !== 'AIR' || hasIdentifier,
    vessel: conveyance !== 'SEA' || hasIdentifier,
    journey: profile.journey_start_country_code !== '',
  }
}

/**
 * The keys are tied to the result of profileChecks, so a message for a check that does not exist
 * fails to compile.
 */
type Texts = readonly (readonly [check: keyof ReturnType<typeof profileChecks>, text: string])[]

const IDENTITY_ISSUES: Texts = [
  ['name', 'Traveller full name is required (minimum 2 characters).'],
  ['gender', 'Traveller gender (Male or Female) is required.'],
  ['age', 'Age or date of birth is required.'],
  ['nationality', 'Nationality is required.'],
]

const TRAVEL_ISSUES: Texts = [
  ['arrival', 'Arrival date & time is required.'],
  ['conveyance', 'Conveyance type (Flight, Vehicle, etc.) is required.'],
  ['flight', 'Flight number is required.'],
  ['vessel', 'Vessel name is required.'],
  ['journey', 'Journey-start country is required.'],
]

function failing(texts: Texts, profile: CaseProfile): string[] {
  const checks = profileChecks(profile)
  return texts.filter(([check]) => !checks[check]).map(([, text]) => text)
}

export const identityIssues = (profile: CaseProfile) => failing(IDENTITY_ISSUES, profile)
export const travelIssues = (profile: CaseProfile) => failing(TRAVEL_ISSUES, profile)
