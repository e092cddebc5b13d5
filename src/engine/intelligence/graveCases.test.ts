import { expect, test } from 'vitest'
import { answerFor, type Findings } from './testingEngine'

const CONTACT = 'contact_dead_body funeral_or_burial_exposure'

test.each<[string, string, Findings, string, string]>([
  ['a seizure needs care at once', 'seizures', {}, 'HIGH', 'DISTRICT'],
  [
    'so does a traveller with a cold who is too cold',
    'coryza',
    { vitals: { temperature_c: 34 } },
    'HIGH',
    'DISTRICT',
  ],
  ['a cold alone does not', 'coryza', {}, 'LOW', 'DISTRICT'],
  [
    'a fever after a funeral in an Ebola country may be an early Ebola',
    'fever',
    { exposures: CONTACT, visited: 'CD' },
    'HIGH',
    'PHEOC',
  ],
  ['elsewhere it is a fever', 'fever', { exposures: CONTACT, visited: 'FR' }, 'LOW', 'DISTRICT'],
  [
    'a higher risk stays',
    'fever bleeding',
    { exposures: CONTACT, visited: 'CD' },
    'CRITICAL',
    'NATIONAL',
  ],
])('%s', (_, present, findings, risk, routing) => {
  const answer = answerFor(present, findings)
  expect(answer).toMatchObject({
    ihr_risk: { risk_level: risk, routing_level: routing },
    suggested_risk_level: risk,
    suggested_routing: routing,
    ihr_notification_required: answer.ihr_risk.ihr_alert_required,
  })
})
