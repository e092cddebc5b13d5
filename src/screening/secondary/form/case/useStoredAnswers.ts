import { newClientUuid } from '@/records/recordEnvelope'
import { useExposures } from '../exposures/useExposures'
import { caseIdentityOf } from '../identity/profile'
import { useIdentity } from '../identity/useIdentity'
import { readingToStore } from '../symptoms/readings'
import { useSymptoms } from '../symptoms/useSymptoms'
import type { CaseChange } from './caseWrites'

/** The answers of the first three steps as changes to the stored case. */
export function useStoredAnswers() {
  const { profile, visitedRows } = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()

  function identityAnswers(): CaseChange {
    return { fields: caseIdentityOf(profile), rows: { travel: visitedRows.value } }
  }

  function symptomAnswers(): CaseChange {
    return {
      fields: readingToStore(symptoms.vitals),
      rows: { symptoms: symptoms.answeredRows.value },
    }
  }

  /** The stepper passes the saves by, so whatever analyses or files stores all of it. */
  function allAnswers(): CaseChange {
    const [who, signs] = [identityAnswers(), symptomAnswers()]
    const exposed = exposures.answeredRows.value.map(row => ({
      ...row,
      client_uuid: newClientUuid(),
    }))
    return {
      fields: { ...who.fields, ...signs.fields },
      rows: { ...who.rows, ...signs.rows, exposures: exposed },
    }
  }

  return { identityAnswers, symptomAnswers, allAnswers }
}
