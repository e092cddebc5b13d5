/*
 * Works out the options of the province, district and point of entry pickers, and writes a choice
 * straight into the form's place. Choosing a wider place clears the narrower ones, while choosing
 * a narrower one fills the wider ones that are still empty. The options are computed from the
 * place as it stands at the call, so they have to be worked out again after each choice.
 */
import type { PoeBundle } from '@/reference/poeBundle'
import { bundleCountryName, poesOfCountry } from '../../places'
import type { UserForm } from './userForm'

const distinctSorted = (names: string[]) => [...new Set(names)].sort()

/** A stored place stays chosen and visible: one that the bundle lacks, and one stored by its code. */
function optionsOf(names: string[], chosen: string, chosenName = chosen) {
  // With the code 'P1' stored for 'New Bridge', the option keeps the value 'P1' under that name,
  // so merely opening the form changes nothing.
  const all = !chosen || names.includes(chosenName) ? names : [chosenName, ...names]
  return all.map(name => ({ value: name === chosenName ? chosen : name, label: name }))
}

/** What the three pickers offer, and what a choice in one does to the others. Places go by name. */
export function placePickers(bundle: PoeBundle, place: UserForm['assignment']) {
  const country = bundleCountryName(bundle)
  const groups = bundle.administrative_groups.filter(group => group?.country === country)
  const districtsOf = new Map(groups.map(group => [group.admin_level_1, group.districts ?? []]))
  const poes = poesOfCountry(bundle)
  const storedPoe = poes.find(poe => poe.poe_code === place.poe_code)

  // Without a province, the districts of the whole country are offered, each name once.
  const districts = place.province_code
    ? (districtsOf.get(place.province_code) ?? [])
    : distinctSorted([...districtsOf.values()].flat())
  const poeNames = place.district_code
    ? poes.filter(poe => poe.district === place.district_code).map(poe => poe.poe_name)
    : distinctSorted(poes.map(poe => poe.poe_name))

  function fillProvince(province = '') {
    // A province already chosen is never replaced from below.
    if (place.province_code) return
    place.province_code = province
    place.pheoc_code ||= province
  }

  return {
    provinces: optionsOf([...districtsOf.keys()].sort(), place.province_code),
    districts: optionsOf(districts, place.district_code),
    poes: optionsOf(poeNames, place.poe_code, storedPoe?.poe_name),

    chooseProvince(name: string) {
      place.province_code = place.pheoc_code = name
      place.district_code = place.poe_code = ''
    },
    chooseDistrict(name: string) {
      place.district_code = name
      place.poe_code = ''
      fillProvince([...districtsOf].find(([, districts]) => districts.includes(name))?.[0])
    },
    choosePoe(name: string) {
      const poe = poes.find(({ poe_name }) => poe_name === name)
      place.poe_code = name
      // Filled only when empty; an unknown name leaves it empty.
      place.district_code ||= poe?.district ?? ''
      fillProvince(poe?.admin_level_1 || poe?.province)
    },
  }
}
