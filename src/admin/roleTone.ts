import type { Tone } from '@/shell/theme/tone'

export type RoleTone = Tone | 'pheoc' | 'national'

/** The colours of the roles above the point of entry; each screen adds those of its own. */
export const SUPERVISOR_TONES: readonly (readonly [string, RoleTone])[] = [
  ['DISTRICT_SUPERVISOR', 'danger'],
  ['PHEOC_OFFICER', 'pheoc'],
  ['NATIONAL_ADMIN', 'national'],
]
