const FEVER_SIGNS: readonly string[] = [
  'fever',
  'high_fever',
  'very_high_fever',
  'sudden_onset_fever',
]

export const isFeverSign = (code: string) => FEVER_SIGNS.includes(code)
