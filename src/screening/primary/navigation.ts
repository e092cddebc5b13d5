import type { Router } from 'vue-router'
import type { CaptureState } from './captureState'
import { stopScanner } from './documents/docScanner'
import { readTemperature } from './form/temperature'
import type { Overlay } from './overlayCard'

export type Navigation = ReturnType<typeof captureNavigation>

const PASS_SCANNER = '/self-screening/scan'

export function captureNavigation(state: CaptureState, router: Router, { closeOverlay }: Overlay) {
  function stopDocumentScanner() {
    if (!state.scannerOpen) return
    state.scannerOpen = false
    // A camera that will not stop is no reason to stay.
    stopScanner().catch(() => {})
  }

  /**
   * A traveller's own pass, known by its token or by the passport that it was made with. What the
   * officer has found of them counts there too.
   */
  function openKnownPass(pass: { token: string } | { ref: string }) {
    const celsius = readTemperature(state.form.temp) ?? undefined
    const symptoms = state.form.symptoms === 1 ? state.quickSymptoms.join() : undefined
    void router.push({ path: PASS_SCANNER, query: { ...pass, celsius, symptoms, from: 'primary' } })
  }

  function openPassScanner(token?: string) {
    if (token) openKnownPass({ token })
    else void router.push(PASS_SCANNER)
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
