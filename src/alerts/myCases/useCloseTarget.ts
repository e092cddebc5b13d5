import { ref } from 'vue'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { useView } from '@/shell/screen/useView'
import { tellAlreadyClosed } from '../lifecycle/runAlertWrite'
import { useAlertLifecycle } from '../lifecycle/useAlertLifecycle'

/** The alert that the guided close works on, one at a time; `onDismissed` hears its sheet go. */
export function useCloseTarget(onDismissed: () => unknown) {
  const closingId = ref<ServerAlertRow['id']>(null)
  const isOpen = ref(false)
  const lifecycle = useAlertLifecycle(closingId)
  const { isShown } = useView()

  /** Whether the server says that there is nothing left to close. */
  function endIfClosed() {
    if (!lifecycle.isClosedOnServer.value) return false
    tellAlreadyClosed()
    endClose()
    return true
  }

  async function startClose({ id }: ServerAlertRow) {
    if (closingId.value) return
    closingId.value = id
    await lifecycle.loadCaseFile()
    if (!isShown.value) closingId.value = null
    if (!closingId.value || endIfClosed()) return
    isOpen.value = true
    if (lifecycle.caseFile.value) return
    // Without a case file the wizard could only guess the outcome.
    await lifecycle.loadCaseFile({ silent: true })
    endIfClosed()
  }

  function endClose() {
    isOpen.value = false
    closingId.value = null
    requestAnimationFrame(onDismissed)
  }

  return { lifecycle, isOpen, startClose, endClose }
}
