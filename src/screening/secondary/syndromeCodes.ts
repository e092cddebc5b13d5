/** The engine's syndrome codes, which older cases hold too, as the codes that cases hold now. */
export const LEGACY_SYNDROME_MAP: ReadonlyMap<string, string> = new Map([
  ['ILI', 'RESPIRATORY_ILLNESS_NON_SEVERE'],
  ['SARI', 'SEVERE_ACUTE_RESPIRATORY_INFECTION'],
  ['AWD', 'ACUTE_WATERY_DIARRHOEA'],
  ['BLOODY_DIARRHEA', 'ACUTE_BLOODY_DIARRHOEA'],
  ['VHF', 'ACUTE_HAEMORRHAGIC_FEVER'],
  ['RASH_FEVER', 'RASH_ILLNESS_FEVER'],
  ['JAUNDICE', 'ACUTE_JAUNDICE_SYNDROME'],
  ['NEUROLOGICAL', 'ACUTE_NEUROLOGICAL_SYNDROME'],
  ['MENINGITIS', 'MENINGITIS_ENCEPHALITIS'],
  ['NO_SYNDROME', 'ACUTE_FEBRILE_ILLNESS'],
  ['OTHER', 'ACUTE_FEBRILE_ILLNESS'],
  ['NONE', 'ACUTE_FEBRILE_ILLNESS'],
])

/** A syndrome in the codes of cases; a code that is not the engine's stays as it is. */
export function normaliseSyndromeCode(code: string | null | undefined): string {
  return code ? (LEGACY_SYNDROME_MAP.get(code) ?? code) : ''
}
