/*
 * Holds the traveller's profile and travel countries as state that the parts of the screen share,
 * with the operations that change them. Prefilled values pass through a gap check and are tagged
 * with their source, while a stored case is merged over what is there. An age is kept twice, in
 * years and for infants in months, and the functions here keep the two in step with the flag that
 * says which one is shown. The problems and option lists are computed from this state.
 */
import { computed, reactive, ref } from 'vue'
import type { CaseIdentity, SecondaryTravelCountry } from '@/records/kinds/secondaryCase'
import { newClientUuid } from '@/records/recordEnvelope'
import { type CountryRecord, NO_NATIONALITY } from '@/reference/countries'
import { COUNTRY_SHORT_NAMES } from '@/reference/countryShortNames'
import { t } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import type { FormRow } from '../case/caseRows'
import { type ProvenanceSource, useProvenance } from '../prefill/useProvenance'
import { ageFromBirthYear, ageFromYears } from './age'
import { orderCountryOptions } from './placeOptions'
import { answeredFields, type CaseProfile, isEmpty, profileOfCase, readProfile } from './profile'
import { identityIssues, travelIssues } from './profileIssues'

type TravelRole = SecondaryTravelCountry['travel_role']

/** Who the traveller is and how they came: the answers of step 1. */
export const [provideIdentity, useIdentity] = defineScreenState(() => {
  const { tagProvenance } = useProvenance()
  const profile = reactive(readProfile())
  const travelRows = ref<FormRow<SecondaryTravelCountry>[]>([])
  /** The age is taken in months. */
  const isInfant = ref(false)
  const isDistrictAutoFilled = ref(false)
  /** Missing answers are pointed out only once the officer has tried to go on. */
  const showsErrors = ref(false)

  const profileProblems = computed(() => [...identityIssues(profile), ...travelIssues(profile)])

  // Names are translated before the options are ordered, so the ordering receives the text that
  // the officer reads.
  const optionsOf = (countries: CountryRecord[]) =>
    orderCountryOptions(
      countries.map(({ code2, name }) => ({
        code2,
        name: t(COUNTRY_SHORT_NAMES.get(code2) ?? name),
      })),
    )
  // Without the global country list the options are built from an empty one. The nationality
  // options then still offer NO_NATIONALITY.
  const countryOptions = computed(() => optionsOf(globalThis.COUNTRIES?.[0] ?? []))
  const nationalityOptions = computed(() =>
    optionsOf([...(globalThis.COUNTRIES?.[0] ?? []), NO_NATIONALITY]),
  )

  /** Fills a field that is still empty, and tells whether it did. */
  function prefillField<Field extends keyof CaseProfile>(
    field: Field,
    value: CaseProfile[Field] | null | undefined,
    source: ProvenanceSource,
  ) {
    if (isEmpty(value) || !isEmpty(profile[field])) return false
    Object.assign(profile, { [field]: value })
    // Tagging must follow the assignment: the mark is dropped at the first change of the value, so
    // a mark set earlier would vanish with the prefill itself.
    tagProvenance(field, () => profile[field], source)
    return true
  }

  function takeAge(derived: Partial<CaseProfile>) {
    Object.assign(profile, derived)
    // A result without the months key leaves the choice between years and months alone. With the
    // key, null switches to years and a number to months.
    if ('_age_months' in derived) isInfant.value = derived._age_months !== null
  }

  function setInfantMonths(months: number | null) {
    // A value outside 0 to 12 is ignored, and the age given before stays.
    if (months === null || months < 0 || months > 12) return
    profile._age_months = months
    // Two decimals are enough to get the months back: 7 months become 0.58 years, and followAge
    // rounds 0.58 * 12 = 6.96 to 7 again.
    profile.traveler_age_years = Math.round((months / 12) * 100) / 100
  }

  /** An age that was not typed here: a fraction of a year shows as months. */
  function followAge() {
    const years = profile.traveler_age_years
    // Exactly 1 may be one year or twelve months, so the present choice stands. A missing age
    // changes nothing either.
    if (years === null || years === 1) return
    isInfant.value = years < 1
    profile._age_months = years < 1 ? Math.round(years * 12) : null
  }

  function addTravelCountryRow(country_code = '', travel_role: TravelRole = 'VISITED') {
    const dates = { arrival_date: null, departure_date: null }
    travelRows.value.push({ client_uuid: newClientUuid(), country_code, travel_role, ...dates })
  }

  /** Lists the country in this role; without one, it is taken off the list. */
  function putTravelCountry(country_code: string, travel_role: TravelRole | '') {
    // A listed country keeps its row, and with it the client_uuid and dates; only the role
    // changes.
    const row = travelRows.value.find(listed => listed.country_code === country_code)
    if (!travel_role) {
      travelRows.value = travelRows.value.filter(listed => listed.country_code !== country_code)
    } else if (row) row.travel_role = travel_role
    else addTravelCountryRow(country_code, travel_role)
  }

  function restoreIdentity(stored: CaseIdentity, rows: FormRow<SecondaryTravelCountry>[]) {
    // Only answered fields are copied, so a gap in the stored case does not wipe what the form
    // already holds.
    Object.assign(profile, answeredFields(profileOfCase(stored)))
    followAge()
    travelRows.value = rows.map(row => ({ ...row, travel_role: row.travel_role || 'VISITED' }))
  }

  function resetIdentity() {
    // The reactive object is refilled and not replaced, because other code keeps a reference to
    // it.
    Object.assign(profile, readProfile())
    travelRows.value = []
    isInfant.value = isDistrictAutoFilled.value = showsErrors.value = false
  }

  return {
    profile,
    travelRows,
    isInfant,
    isDistrictAutoFilled,
    showsErrors,
    profileProblems,
    countryOptions,
    nationalityOptions,
    visitedRows: computed(() => travelRows.value.filter(row => row.country_code)),
    prefillField,
    applyBirthYear: () => takeAge(ageFromBirthYear(profile)),
    applyAgeYears: () => takeAge(ageFromYears(profile)),
    setInfantMonths,
    followAge,
    addTravelCountryRow,
    putTravelCountry,
    // The position counts in travelRows, not in visitedRows, which leaves out rows without a
    // country.
    removeTravelCountryRow: (position: number) => void travelRows.value.splice(position, 1),
    restoreIdentity,
    resetIdentity,
  }
})
