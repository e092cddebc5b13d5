import type { DiseaseRecord } from '../../diseaseRecord'
import { listed } from '../../reportTexts/wording'
import { endemicCountriesVisited, type Stop } from '../journey'

/** Whether the journey can have brought the disease, as far as its incubation tells. */
export function narrateIncubation(record: DiseaseRecord, visited: readonly Stop[]): string[] {
  const { name, incubation_days: window } = record
  if (!window?.min) return []
  const { min, max, typical } = window
  const countries = endemicCountriesVisited(record, visited)
  return [
    'INCUBATION WINDOW COMPATIBILITY:',
    `  ${name} has an incubation period of ${min}–${max} days (typical: ${withUnit(typical || `${min}–${max}`)}). `,
    ...(countries.length > 0
      ? [
          `  Visits to endemic countries (${listed(countries)}) should be reviewed against the traveller's departure date. Any exposure within ${max} days of symptom onset is clinically significant and satisfies the IHR temporal criterion for this disease.`,
        ]
      : []),
  ]
}

/** A bare figure is in days; a text such as "4 weeks" has its own unit. */
const withUnit = (typical: string) => (/\d$/.test(typical) ? `${typical} days` : typical)
