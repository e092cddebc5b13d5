/*
 * Builds the one state object that the panel's parts share. The event log and the feedback line
 * come first, because other parts take their functions as arguments. Polling and the test suite
 * are given the same breaker, so both work on one circuit.
 */
import { onMounted } from 'vue'
import { defineScreenState } from '@/shell/screen/screenState'
import { useCircuitBreaker } from './circuitBreaker'
import { useEventLog } from './eventLog'
import { useFeedback } from './feedback'
import { logUpdaterChanges } from './logUpdaterChanges'
import { useFileAudit } from './useFileAudit'
import { usePermissionProbes } from './usePermissionProbes'
import { usePollAndApply } from './usePollAndApply'
import { useServerProbe } from './useServerProbe'
import { useTestSuite } from './useTestSuite'

export const [provideOtaPanel, useOtaPanel] = defineScreenState(() => {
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

  // The suite gets a function and not the values, so that each call reads the probe result of that
  // moment and not the one from setup.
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

export type OtaPanel = ReturnType<typeof useOtaPanel>
