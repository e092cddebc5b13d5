/*
 * Brings what the traveller declared, the primary screening and the referral into the form's
 * identity, symptoms, exposures, temperature and travel list. Each source passes through small
 * guards that skip settled keys and leave given answers alone, so the order of the calls decides
 * which source wins. Filled values are tagged with their source, and a value that the form already
 * holds in the same form can get its mark back. Identity and the other answers are filled by two
 * separate functions, and running them again adds only what is still missing.
 */
import { normalizeCountriesVisited } from '@/records/countryRules'
import { isRecord } from '@/records/guards'
import type { Flag } from '@/records/kinds/codes'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { alpha2, readCount, upperCode } from '@/records/values'
import { findCountry } from '@/reference/countries'
import { usePoeBundle } from '@/reference/usePoeBundle'
import { useCaseRecords } from '../case/useCaseRecords'
import { useDraft } from '../case/useDraft'
import { useDecision } from '../disposition/useDecision'
import { type ExposureAnswer, useExposures } from '../exposures/useExposures'
import { type CaseProfile, isEmpty, PROFILE_FIELDS, readProfile } from '../identity/profile'
import { useIdentity } from '../identity/useIdentity'
import { useSymptoms } from '../symptoms/useSymptoms'
import {
  type Declaration,
  declaredCountries,
  declaredExposures,
  declaredProfile,
  declaredSymptoms,
} from './declaration'
import { markedSymptoms } from './markedSymptoms'
import { type ProvenanceSource, useProvenance } from './useProvenance'

/** Older screenings hold codes of three letters, which the form's lists do not know. */
const screenedCountry = (code: unknown) => findCountry(upperCode(code))?.code2 ?? alpha2(code)

/**
 * What the form knows before the officer asks. It fills only gaps, and not those that a saved step
 * holds or that the officer has made.
 */
export function usePrefills() {
  const { user, referral, primary } = useCaseRecords()
  const { isSettled } = useDraft()
  const { marks, tagProvenance } = useProvenance()
  const identity = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { decision } = useDecision()
  const bundle = usePoeBundle()
  const { profile } = identity

  /** An answer that the case holds as it was prefilled keeps its mark. */
  function markKept(key: string, read: () => unknown, value: unknown, source: ProvenanceSource) {
    // A mark that is already there stays, so among sources that agree the first one keeps the
    // credit.
    if (isEmpty(value) || read() !== value || marks.fields.has(key)) return
    tagProvenance(key, read, source)
  }

  function prefillField<Field extends keyof CaseProfile>(
    field: Field,
    value: CaseProfile[Field],
    source: ProvenanceSource,
  ) {
    // A settled field is not filled, even when it is empty: the officer may have cleared it on
    // purpose. It still goes on to markKept, which changes no value.
    const isFilled = !isSettled(`profile.${field}`) && identity.prefillField(field, value, source)
    if (!isFilled) markKept(field, () => profile[field], value, source)
    return isFilled
  }

  function prefillSymptom(code: string, presence: Flag, source: ProvenanceSource) {
    if (!isSettled(`symptoms.${code}`)) symptoms.prefillSymptom(code, presence, source)
  }

  function prefillExposure(answer: ExposureAnswer, source: ProvenanceSource) {
    if (!isSettled(`exposures.${answer.exposure_code}`)) exposures.prefillExposure(answer, source)
  }

  function prefillTemperature(value: unknown, unit: unknown, source: ProvenanceSource) {
    // The same guard as for profile fields, but the settled key and the provenance key differ:
    // vitals.temperature_value against temperature.
    const isFilled =
      !isSettled('vitals.temperature_value') && symptoms.prefillTemperature(value, unit, source)
    const reading = () => symptoms.vitals.temperature_value
    if (!isFilled) markKept('temperature', reading, readCount(value), source)
  }

  /** A value that the screener took and the traveller declared too counts as declared. */
  function prefillDeclaredField(field: keyof CaseProfile, declared: CaseProfile) {
    if (prefillField(field, declared[field], 'SELF-SCREEN')) return
    const mark = marks.fields.get(field)
    // This matters when the declaration arrives after the screening has filled the form. If both
    // say QV, the mark moves from SCANNED to SELF-SCREEN; if they differ, value and mark stay.
    if ((mark === 'SCANNED' || mark === 'PRIMARY') && profile[field] === declared[field]) {
      tagProvenance(field, () => profile[field], 'SELF-SCREEN')
    }
  }

  function prefillIdentityFromSelfScreen(declaration: Declaration | undefined) {
    if (!declaration) return
    const declared = declaredProfile(declaration)
    for (const field of PROFILE_FIELDS) prefillDeclaredField(field, declared)
  }

  function prefillFromSelfScreen() {
    const declared: Declaration | undefined = referral.value?.self_screen
    if (!declared) return
    // A declaration sets the follow-up consent to true, unless that answer is already settled.
    if (!isSettled('decision.followup_consent')) {
      decision.followup_consent = true
      tagProvenance('followup_consent', () => decision.followup_consent, 'SELF-SCREEN')
    }
    // Repeated here although prefillIdentity does it too, because a late declaration reaches the
    // form through prefillAnswers alone.
    prefillIdentityFromSelfScreen(declared)
    for (const [code, presence] of declaredSymptoms(declared)) {
      prefillSymptom(code, presence, 'SELF-SCREEN')
    }
    for (const answer of declaredExposures(declared)) prefillExposure(answer, 'SELF-SCREEN')
    if (isRecord(declared.temperature)) {
      const { celsius, source } = declared.temperature
      // A temperature in the declaration that was observed counts as the screener's reading, not
      // as the traveller's word.
      prefillTemperature(celsius, 'C', source === 'observed' ? 'PRIMARY' : 'SELF-SCREEN')
    }
  }

  function prefillNameAndSex(
    { traveler_full_name, gender }: PrimaryScreeningRecord | ReferralNotification,
    source: ProvenanceSource,
  ) {
    // readProfile brings the raw name and sex into the form's own values before they are compared
    // or filled in.
    const given = readProfile({ traveler_full_name, traveler_gender: gender })
    prefillField('traveler_full_name', given.traveler_full_name, source)
    prefillField('traveler_gender', given.traveler_gender, source)
  }

  function prefillFromPrimary(record: PrimaryScreeningRecord) {
    // Either field shows that the screening came from a self-screening, so name and sex count as
    // declared even when the referral carries no declaration.
    const isFromPass = ['self_screening_id', 'self_screen_snapshot'].some(field =>
      Reflect.get(record, field),
    )
    prefillNameAndSex(record, isFromPass || referral.value?.self_screen ? 'SELF-SCREEN' : 'PRIMARY')

    const scanned = readProfile(record)
    const take = (field: keyof CaseProfile) => prefillField(field, scanned[field], 'SCANNED')
    // The flag is set only when this age was really taken. Exactly 1 is shown in months here;
    // followAge leaves that case as it finds it.
    if (take('traveler_age_years'))
      identity.isInfant.value = Number(scanned.traveler_age_years) <= 1
    // A scanned date of birth is skipped once a birth year is known, so the two cannot contradict
    // each other. When it is taken, the year follows from it: 1991-02-03 gives 1991.
    if (!profile._birth_year && take('traveler_dob')) {
      prefillField('_birth_year', Number(scanned.traveler_dob.slice(0, 4)), 'SCANNED')
    }
    take('travel_document_type')
    take('travel_document_number')
    take('traveler_nationality_country_code')
    const origin = screenedCountry(record.traveler_origin_country_code)
    prefillField('journey_start_country_code', origin, 'PRIMARY')
    prefillTemperature(record.temperature_value, record.temperature_unit, 'PRIMARY')
  }

  function seedSymptomsFromPrimaryChips() {
    for (const code of markedSymptoms(primary.value)) prefillSymptom(code, 1, 'PRIMARY')
  }

  /** Where traveller and screener name two starts of the journey, the other one was visited. */
  function otherStarts({ from_country_code }: Declaration) {
    const start = 'journey_start_country_code'
    // Once the start of the journey is settled, differing starts are no longer offered as visited
    // countries.
    if (isSettled(`profile.${start}`)) return []
    const origin = screenedCountry(primary.value?.traveler_origin_country_code)
    // If the traveller names QV and the screener XA, and the form took QV as the start, only XA is
    // left to list. This needs the start to be filled first.
    return [alpha2(from_country_code), origin].filter(code => code !== profile[start])
  }

  function prefillVisitedCountries() {
    const declaration: Declaration = referral.value?.self_screen ?? {}
    const declared = declaredCountries(declaration)
    const visited = normalizeCountriesVisited(primary.value?.countries_visited_json)
    const listed = () => identity.travelRows.value.map(row => row.country_code)
    const known = [...declared, ...visited.map(screenedCountry), ...otherStarts(declaration)]
    // The codes of all sources are merged without duplicates. Empty codes, countries already
    // listed and those whose row is settled are dropped, so a second run adds no row twice.
    const missing = [...new Set(known)].filter(
      code => code && !listed().includes(code) && !isSettled(`travel.${code}`),
    )
    for (const code of missing) identity.addTravelCountryRow(code)
    const source = declared.length > 0 ? 'SELF-SCREEN' : 'PRIMARY'
    // One mark covers the whole list. The codes are joined into one text, so the mark goes when a
    // country is added, removed or changed; a new array would differ at each reading.
    if (missing.length > 0) tagProvenance('visited_countries', () => listed().join(), source)
  }

  function fillDestinationDistrict() {
    const code = referral.value?.poe_code || primary.value?.poe_code || user.poe_code
    if (profile.destination_district_code || !code) return
    if (isSettled('profile.destination_district_code')) return
    // The code may match a post by its code, its id or its name.
    const post = bundle.value.poes.find(row =>
      [row?.poe_code, row?.id, row?.poe_name].includes(code),
    )
    // Without a matching post the district stays empty and is not flagged as filled in.
    profile.destination_district_code = post?.district ?? ''
    identity.isDistrictAutoFilled.value = Boolean(post?.district)
  }

  /** All that a phone without the screening knows of what the screener has found. */
  function prefillFromReferral(record: ReferralNotification) {
    prefillNameAndSex(record, 'REFERRAL')
    prefillTemperature(record.temperature_value, record.temperature_unit, 'REFERRAL')
  }

  function prefillIdentity() {
    // The order is the precedence: the declaration first, then the screening, and the referral for
    // what is still open.
    prefillIdentityFromSelfScreen(referral.value?.self_screen)
    if (primary.value) prefillFromPrimary(primary.value)
    if (referral.value) prefillFromReferral(referral.value)
  }

  /** Also for a declaration that arrives while the officer is already at work. */
  function prefillAnswers() {
    fillDestinationDistrict()
    // The chips go before the declaration. If a chip marks cough and the traveller declared none,
    // the symptom stays present, because a prefill answers only what is unanswered.
    seedSymptomsFromPrimaryChips()
    prefillFromSelfScreen()
    // Comes last because it compares the declared and screened starts with the one that the
    // profile now holds.
    prefillVisitedCountries()
  }

  return { prefillIdentity, prefillAnswers }
}
