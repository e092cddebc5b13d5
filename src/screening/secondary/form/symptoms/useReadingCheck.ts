import { hapticError } from '@/shell/plugins/haptics'
import { useSteps } from '../frame/useSteps'
import { useSymptoms } from './useSymptoms'

/** Nothing is stored, analysed or filed on a temperature that cannot be: step 2 asks for it again. */
export function useReadingCheck() {
  const { isReadingPossible, refusedReadings } = useSymptoms()
  const { goToStep } = useSteps()

  return function acceptsReading(): boolean {
    if (isReadingPossible.value) return true
    hapticError()
    refusedReadings.value += 1
    goToStep(2)
    return false
  }
}
