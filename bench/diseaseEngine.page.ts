/*
 * Scores three fixed cases 500 times over and gives the median time of one call, so that a few
 * slow calls, such as the first ones before the code is warm, do not move the figure.
 */
import { startDiseaseEngine } from '@/engine/diseaseEngine'

export interface DiseaseEngineFigures {
  medianMs: number
}

const ROUNDS = 500

/** Many findings, a rash, and a case that no disease matches, which is scored twice. */
const CASES = [
  { present: 'fever headache muscle_pain vomiting diarrhea bleeding', visited: 'CD QU KE' },
  { present: 'fever cough coryza conjunctivitis rash_maculopapular', visited: 'IN TH' },
  { present: 'coryza fatigue', visited: 'CD' },
]

export default function measure(): DiseaseEngineFigures {
  const { getEnhancedScoreResult, symptom_catalog } = startDiseaseEngine()
  if (!getEnhancedScoreResult) throw new Error('The engine started without its outer layers.')

  const timesMs: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const { present, visited } of CASES) {
      const signs = present.split(' ')
      // Every catalogued symptom that is not present is passed as absent. The list is made before
      // the clock starts, so its cost is not measured.
      const absent = symptom_catalog.map(({ id }) => id).filter(id => !signs.includes(id))
      const start = performance.now()
      getEnhancedScoreResult(signs, absent, ['contact_body_fluids'], visited.split(' '))
      timesMs.push(performance.now() - start)
    }
  }
  timesMs.sort((a, b) => a - b)
  // Of the 1500 sorted times this takes index 750, the upper of the two middle ones.
  return { medianMs: timesMs[Math.floor(timesMs.length / 2)] ?? Number.NaN }
}
