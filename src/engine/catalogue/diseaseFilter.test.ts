/*
 * Checks the chips and the text search against the real disease catalogue rather than made-up
 * records, so a change to the catalogue's data can alter the expected counts and ids.
 */
import { expect, test } from 'vitest'
import { createDiseaseCatalogue } from '../diseaseCatalogue'
import { type ChipId, FILTER_CHIPS, filterDiseases } from './diseaseFilter'

const { diseases } = createDiseaseCatalogue()

/**
 * Joins the ids in catalogue order, so a row also fixes the order; no match gives an empty text.
 */
const found = (chip: ChipId | null, search: string) =>
  filterDiseases(diseases, chip, search)
    .map(disease => disease.id)
    .join(' ')

// The four idsr chips split the catalogue: 12 + 14 + 8 + 22 makes all 56. The tier chips do not,
// as other tiers have no chip.
test('each chip keeps its share of the catalogue', () => {
  const counts = FILTER_CHIPS.map(({ id, passes }) => [id, diseases.filter(passes).length])
  expect(Object.fromEntries(counts)).toEqual({
    tier1: 5,
    tier2: 19,
    critical: 19,
    vhf: 4,
    neuro: 7,
    idsr_pheic: 12,
    idsr_epidemic: 14,
    idsr_eradication: 8,
    idsr_other: 22,
  })
})

// The last two rows hold the limits of the search: sign labels and exposures are not looked at.
test.each<[what: string, chip: ChipId | null, search: string, ids: string]>([
  [
    'a sign in any letters, with blanks around',
    null,
    ' Stiff  Neck ',
    'polio meningococcal_meningitis malaria_severe',
  ],
  ['a part of a name', null, 'CRIMEAN', 'cchf'],
  ['an id with blanks for its underscores', null, 'pneumonic plague', 'pneumonic_plague'],
  ['a syndrome', null, 'lymphadenitic', 'bubonic_plague trypanosomiasis'],
  ['a distinguisher', null, 'breakbone', 'dengue'],
  ['search and chip together', 'vhf', 'hiccups', 'ebola_virus_disease'],
  ['no label of a sign', null, 'Runny / blocked nose', ''],
  ['no exposure', null, 'tick bite or exposure', ''],
])('finds %s', (_, chip, search, ids) => {
  expect(found(chip, search)).toBe(ids)
})

test('blanks alone filter nothing', () => {
  expect(filterDiseases(diseases, null, '   ')).toEqual(diseases)
})
