// @vitest-environment node
import { expect, test } from 'vitest'
import { answerForRecorded, type Recorded } from '../intelligence/testingEngine'

const CARD = 'UNVACCINATED'

// biome-ignore format: a traveller a line
test.each<[string, Recorded, string]>([
  // On these answers alone a disease of international concern scores 20 points.
  ['cough', { answers: CARD }, 'LOW'],
  ['sore_throat', { answers: 'MASS_GATHERING_PILGRIMAGE' }, 'MEDIUM'],
  ['headache nausea', { answers: `${CARD} VECTOR_MOSQUITO` }, 'LOW'],
  ['painful_rash headache', { answers: `${CARD} VECTOR_MOSQUITO` }, 'LOW'],
  ['rash_maculopapular', { answers: `${CARD} VECTOR_MOSQUITO` }, 'MEDIUM'],
  // A fever, a sign of a particular disease or a grave exposure: the alert goes out as before.
  ['cough', { answers: CARD, celsius: 37.5 }, 'CRITICAL'],
  ['cough loss_of_taste_smell', { answers: CARD }, 'CRITICAL'],
  ['rash_maculopapular cough', { answers: CARD }, 'CRITICAL'],
  ['rash_maculopapular coryza', { answers: `${CARD} VECTOR_MOSQUITO` }, 'CRITICAL'],
  ['cough', { answers: 'CONTACT_PERSON_INFECTIOUS' }, 'CRITICAL'],
  ['headache muscle_pain', { answers: `${CARD} VECTOR_MOSQUITO GEOGRAPHIC_OUTBREAK_EXPOSURE`, visited: 'BR' }, 'CRITICAL'],
])('%s with %o: %s', (signs, recorded, risk) => {
  expect(answerForRecorded(signs, { celsius: 36.8, ...recorded }).suggested_risk_level).toBe(risk)
})
