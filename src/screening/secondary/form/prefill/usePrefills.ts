import { isRecord } from '@/records/guards'
import { parseJson } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { looseText, upperCode } from '@/records/values'
import { usePoeBundle } from '@/reference/usePoeBundle'
import { useCaseRecords } from '../case/useCaseRecords'
import { PRIMARY_CHIP_SYMPTOMS } from '../data/symptomGroups'
import { useDecision } from '../disposition/useDecision'
import { useExposures } from '../exposures/useExposures'
import { type CaseProfile, PROFILE_FIELDS, readProfile } from '../identity/profile'
import { useIdentity } from '../identity/useIdentity'
import { useSymptoms } from '../symptoms/useSymptoms'
import {
  type Declaration,
  declaredCountries,
  declaredExposures,
  declaredProfile,
  declaredSymptoms,
  listOf,
} from './declaration'
import { type ProvenanceSource, useProvenance } from './useProvenance'

/** What the form knows before the officer asks. None of it replaces an answer that is there. */
export function usePrefills() {
  const { user, referral, primary } = useCaseRecords()
  const { marks, tagProvenance } = useProvenance()
  const identity = useIdentity()
  const { prefillSymptom, prefillTemperature } = useSymptoms()
  const { prefillExposure } = useExposures()
  const { decision } = useDecision()
  const bundle = usePoeBundle()
  const { profile, prefillField } = identity

  /** A value that the screener took and the traveller declared too counts as declared. */
  function prefillDeclaredField(field: keyof CaseProfile, declared: CaseProfile) {
    if (prefillField(field, declared[field], 'SELF-SCREEN')) return
    const mark = marks.fields.get(field)
    if ((mark === 'SCANNED' || mark === 'PRIMARY') && profile[field] === declared[field]) {
      tagProvenance(field, () => profile[field], 'SELF-SCREEN')
    }
  }

  function prefillIdentityFromSelfScreen(declaration: Declaration | undefined) {
    if (!declaration) return
    const declared = declaredProfile(declaration)
    for (const field of PROFILE_FIELDS) prefillDeclaredField(field, declared)
  }

  function prefillVisitedCountries(codes: readonly string[]) {
    if (codes.length === 0 || identity.visitedRows.value.length > 0) return
    identity.travelRows.value = []
    for (const code of codes) identity.addTravelCountryRow(code)
    const listed = () => identity.travelRows.value.map(row => row.country_code).join('|')
    tagProvenance('visited_countries', listed, 'SELF-SCREEN')
  }

  function prefillFromSelfScreen() {
    const declared: Declaration | undefined = referral.value?.self_screen
    if (!declared) return
    decision.followup_consent = true
    tagProvenance('followup_consent', () => decision.followup_consent, 'SELF-SCREEN')
    prefillIdentityFromSelfScreen(declared)
    for (const [code, presence] of declaredSymptoms(declared)) {
      prefillSymptom(code, presence, 'SELF-SCREEN')
    }
    for (const answer of declaredExposures(declared)) prefillExposure(answer, 'SELF-SCREEN')
    if (isRecord(declared.temperature)) {
      const { celsius, source } = declared.temperature
      prefillTemperature(celsius, 'C', source === 'observed' ? 'PRIMARY' : 'SELF-SCREEN')
    }
    prefillVisitedCountries(declaredCountries(declared))
  }

  function prefillNameAndSex(
    { traveler_full_name, gender }: PrimaryScreeningRecord | ReferralNotification,
    source: ProvenanceSource,
  ) {
    const given = readProfile({ traveler_full_name, traveler_gender: gender })
    prefillField('traveler_full_name', given.traveler_full_name, source)
    prefillField('traveler_gender', given.traveler_gender, source)
  }

  function prefillFromPrimary(record: PrimaryScreeningRecord) {
    const isFromPass = ['self_screening_id', 'self_screen_snapshot'].some(field =>
      Reflect.get(record, field),
    )
    prefillNameAndSex(record, isFromPass || referral.value?.self_screen ? 'SELF-SCREEN' : 'PRIMARY')

    const scanned = readProfile(record)
    const take = (field: keyof CaseProfile) => prefillField(field, scanned[field], 'SCANNED')
    if (take('traveler_age_years'))
      identity.isInfant.value = Number(scanned.traveler_age_years) <= 1
    if (!profile._birth_year && take('traveler_dob')) {
      prefillField('_birth_year', Number(scanned.traveler_dob.slice(0, 4)), 'SCANNED')
    }
    take('travel_document_type')
    take('travel_document_number')
    take('traveler_nationality_country_code')
    const nationality = upperCode(scanned.traveler_nationality_country_code)
    if (nationality !== upperCode(user.country_code)) {
      prefillField('journey_start_country_code', nationality, 'SCANNED')
    }
    prefillTemperature(record.temperature_value, record.temperature_unit, 'PRIMARY')
  }

  function seedSymptomsFromPrimaryChips() {
    const stored = primary.value?.quick_symptoms_json
    const chips = listOf(typeof stored === 'string' ? parseJson(stored) : stored).map(looseText)
    for (const code of chips.flatMap(chip => PRIMARY_CHIP_SYMPTOMS.get(chip) ?? chip)) {
      prefillSymptom(code, 1, 'PRIMARY')
    }
  }

  function fillDestinationDistrict() {
    const code = user.poe_code || referral.value?.poe_code || primary.value?.poe_code
    if (profile.destination_district_code || !code) return
    const post = bundle.value.poes.find(row =>
      [row?.poe_code, row?.id, row?.poe_name].includes(code),
    )
    profile.destination_district_code = post?.district ?? ''
    identity.isDistrictAutoFilled.value = Boolean(post?.district)
  }

  return {
    prefillIdentityFromSelfScreen,
    prefillFromPrimary,
    prefillNameAndSex,
    fillDestinationDistrict,
    seedSymptomsFromPrimaryChips,
    prefillFromSelfScreen,
  }
}
