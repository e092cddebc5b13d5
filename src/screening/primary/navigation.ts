import type { Router } from 'vue-router'
import type { CaptureState } from './captureState'
import { stopScanner } from './documents/docScanner'
import { askWhoIsOnForm } from './form/askWhoIsOnForm'
import { readTemperature } from './form/temperature'
import type { Overlay } from './overlayCard'

export type Navigation = ReturnType<typeof captureNavigation>

const PASS_SCANNER = '/self-screening/scan'
const NOTHING_FOUND = '{}'

export function captureNavigation(state: CaptureState, router: Router, { closeOverlay }: Overlay) {
  function stopDocumentScanner() {
    if (!state.scannerOpen) return
    state.scannerOpen = false
    // A camera that will not stop is no reason to stay.
    stopScanner().catch(() => {})
  }

  /** What the officer has found of the traveller on the form, as the address says it. */
  const findings = () => ({
    celsius: readTemperature(state.form.temp) ?? undefined,
    symptoms: state.form.symptoms === 1 ? state.quickSymptoms.join() : undefined,
  })

  /**
   * A traveller's own pass, known by its token or by the passport that it was made with. What the
   * officer has found of them counts there too.
   */
  function openKnownPass(pass: { token: string } | { ref: string }) {
    const query = { ...pass, ...findings(), from: 'primary' }
    void router.push({ path: PASS_SCANNER, query })
  }

  /** The same findings with a second pass are rather the last traveller's than the next one's. */
  async function openPassScanner(token?: string) {
    if (!token) return void router.push(PASS_SCANNER)
    const found = JSON.stringify(findings())
    const { passedOn } = state
    const mayBeOfOther = found === passedOn.found && token !== passedOn.token
    if (found !== NOTHING_FOUND && mayBeOfOther && !(await askWhoIsOnForm(state))) return
    state.passedOn = { token, found: JSON.stringify(findings()) }
    openKnownPass({ token })
  }

  function openSecondaryScreening(referralUuid: string | null | undefined) {
    if (!referralUuid) return
    closeOverlay()
    state.openReferral = null
    stopDocumentScanner()
    void router.push(`/secondary-screening/${encodeURIComponent(referralUuid)}`)
  }

  return {
    openPassScanner,
    openKnownPass,
    openSecondaryScreening,
    stopDocumentScanner,
  }
}
