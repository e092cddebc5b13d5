/*
 * Narrows the disease list by one optional chip and a free text, both of which a disease must
 * satisfy. The chips are plain data with a test of their own, and the text is looked for in names,
 * ids, syndromes, distinguishers and symptom keys.
 */
import { tKnown } from '@/shell/language/translate'
import type { DiseaseRecord } from '../diseaseRecord'

interface FilterChip {
  id: string
  label: string
  passes: (disease: DiseaseRecord) => boolean
}

/**
 * Matches parts of words, so any syndrome key that contains one of the two counts.
 */
const isNeurological = (syndrome: string) =>
  syndrome.includes('neuro') || syndrome.includes('encephal')

export const FILTER_CHIPS = [
  {
    id: 'tier1',
    label: 'IHR Tier 1',
    passes: disease => disease.priority_tier === 'tier_1_ihr_critical',
  },
  {
    id: 'tier2',
    label: 'IHR Tier 2',
    passes: disease => disease.priority_tier === 'tier_2_ihr_annex2',
  },
  {
    id: 'critical',
    label: 'Critical Alert',
    passes: disease => disease.alert_level_if_top_ranked === 'critical',
  },
  { id: 'vhf', label: 'VHF', passes: disease => disease.syndromes.includes('vhf') },
  {
    id: 'neuro',
    label: 'Neurological',
    passes: disease => disease.syndromes.some(isNeurological),
  },
  {
    id: 'idsr_pheic',
    label: 'IDSR · PHEIC',
    passes: disease => disease.idsr_category === 'pheic',
  },
  {
    id: 'idsr_epidemic',
    label: 'IDSR · Epidemic-prone',
    passes: disease => disease.idsr_category === 'epidemic_prone',
  },
  {
    id: 'idsr_eradication',
    label: 'IDSR · Eradication',
    passes: disease => disease.idsr_category === 'eradication_elimination',
  },
  {
    id: 'idsr_other',
    label: 'IDSR · Other major',
    passes: disease => disease.idsr_category === 'other_major_public_health',
  },
] as const satisfies FilterChip[]

/**
 * The ids stay literal because the list is `as const`, so a new chip extends this type by itself.
 */
export type ChipId = (typeof FILTER_CHIPS)[number]['id']

/**
 * Makes keys comparable with typed words: stiff_neck becomes stiff neck.
 */
const plain = (text: string) => text.toLowerCase().replaceAll('_', ' ')

function mentions(disease: DiseaseRecord, query: string): boolean {
  const { name, id, syndromes, key_distinguishers: distinguishers = [] } = disease
  const symptomKeys = Object.keys(disease.symptom_weights ?? {})
  // A run of blanks becomes one underscore: "stiff  neck" with two blanks still finds stiff_neck,
  // which the plain comparison would miss.
  const queryAsKey = query.replace(/\s+/g, '_')
  return (
    [name, tKnown(name), id, ...syndromes, ...distinguishers, ...symptomKeys].some(text =>
      plain(text).includes(query),
    ) || symptomKeys.some(key => key.includes(queryAsKey))
  )
}

/** The diseases that pass the chip and mention the search text, in their own order. */
export function filterDiseases(
  diseases: readonly DiseaseRecord[],
  chipId: ChipId | null,
  searchText: string,
): readonly DiseaseRecord[] {
  // A null id finds no chip, and then every disease passes this half of the test.
  const chip = FILTER_CHIPS.find(({ id }) => id === chipId)
  // Blanks alone trim to an empty query, which filters nothing.
  const query = searchText.toLowerCase().trim()
  return diseases.filter(
    disease => (!chip || chip.passes(disease)) && (!query || mentions(disease, query)),
  )
}
