import { createInjectionState } from '@vueuse/core'
import { onMounted } from 'vue'
import { useCircuitBreaker } from './circuitBreaker'
import { useEventLog } from './eventLog'
import { useFeedback } from './feedback'
import { logUpdaterChanges } from './logUpdaterChanges'
import { useFileAudit } from './useFileAudit'
import { usePermissionProbes } from './usePermissionProbes'
import { usePollAndApply } from './usePollAndApply'
import { useServerProbe } from './useServerProbe'
import { useTestSuite } from './useTestSuite'

const [provideOtaPanel, injectOtaPanel] = createInjectionState(() => {
  const log = useEventLog()
  const { logEvent } = log
  const { feedback, showFeedback } = useFeedback()
  const breaker = useCircuitBreaker(logEvent)
  const probe = useServerProbe(logEvent)
  const permissions = usePermissionProbes()

  logUpdaterChanges(logEvent)
  onMounted(() => {
    permissions.runPermissionProbes()
    logEvent('info', 'panel', 'OTA DevPanel mounted — running permission check')
  })

  return {
    log,
    feedback,
    showFeedback,
    breaker,
    probe,
    permissions,
    updating: usePollAndApply(logEvent, showFeedback, breaker),
    suite: useTestSuite(logEvent, () => ({ breaker, probe: probe.result.value })),
    audit: useFileAudit(logEvent),
  }
})

export { provideOtaPanel }
export type OtaPanel = ReturnType<typeof provideOtaPanel>

export function useOtaPanel() {
  const panel = injectOtaPanel()
  if (!panel) throw new Error('This belongs inside the update test panel')
  return panel
}
