import { provideAnalysis } from './analysis/useAnalysis'
import { provideDeclaredDiseases } from './analysis/useDeclaredDiseases'
import { provideCaseRecords } from './case/useCaseRecords'
import { provideDraft } from './case/useDraft'
import { provideStartUp } from './case/useStartUp'
import { provideStepSaves } from './case/useStepSaves'
import { provideChecklist } from './disposition/useChecklist'
import { provideDecision } from './disposition/useDecision'
import { provideExposures } from './exposures/useExposures'
import { provideFiling } from './filing/useFiling'
import { provideLeaving } from './frame/useLeaving'
import { provideSteps } from './frame/useSteps'
import { provideIdentity } from './identity/useIdentity'
import { provideProvenance } from './prefill/useProvenance'
import { provideSymptoms } from './symptoms/useSymptoms'

/**
 * Makes the state of one referral's form and starts it. Each part uses only those above it; no
 * part is ever given to another referral, so nothing slow can write into the next traveller's form.
 */
export function provideCaseForm(referralUuid: string) {
  provideCaseRecords(referralUuid)
  provideSteps()
  provideProvenance()

  provideIdentity()
  provideSymptoms()
  provideExposures()
  provideDecision()

  provideAnalysis()
  provideDeclaredDiseases()
  provideChecklist()

  provideDraft()
  provideStartUp()
  provideStepSaves()
  provideFiling()
  provideLeaving()
}
