/*
 * Runs a capture dialog from its `open` prop, passes scan results to the owner and logs how an
 * opening ended. A watcher readies the dialog when the prop turns true and gives the focus back
 * when it turns false; accept, goBack and leave only ask the owner to close it. A shared flag
 * tells whether the current opening still owes the log a record.
 */
import { nextTick, onBeforeUnmount, type Ref, watch } from 'vue'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { emitAppEvent } from '@/records/appEvents'
import type { DocumentCaptureResult } from '@/screening/primary/documents/documentCapture'
import { tellNothingTakenOver } from '@/screening/primary/documents/nothingTakenOver'
import { toScreeningIntake } from '@/screening/primary/documents/screeningIntake'
import { currentLang } from '@/shell/language/translate'
import { useBackKey } from '@/shell/screen/useBackKey'
import { embedCapture } from './embedding'
import { cameraErrorCode } from './engine/camera'
import { BACK_EVENT } from './engine/events'
import { capPulse } from './engine/feedback'
import { isSheetShown } from './screens/sheets'
import { applyHostSettings, deviceProfileFacts } from './settings/captureSettings'
import { type ArbiterStats, arbiterStats } from './telemetry/arbiterStats'
import { logScan } from './telemetry/logScan'

export interface HostProps {
  open?: boolean
  poeName?: string
  poeCode?: string
  /** Tags the record that each scan leaves in the log. */
  screen?: string
}

interface HostOutlets {
  result(result: DocumentCaptureResult): void
  close(): void
  dismissed(): void
}

const BACK_PRIORITY = 250

embedCapture()

export function useCaptureHost(
  props: HostProps,
  dialog: Readonly<Ref<HTMLElement | null>>,
  outlets: HostOutlets,
) {
  // Both variables must stand above the watcher: it is immediate, so a host mounted open runs
  // onOpened, which sets them, during setup.
  let opener: Element | null = null
  /** One opening leaves one record at most. */
  let isUnrecorded = false

  watch(() => props.open, follow, { immediate: true })
  useBackKey(BACK_PRIORITY, passOn => (props.open ? goBack() : passOn()))
  // Covers a host that is removed while open; after a scan or a failure is logged, the flag makes
  // this do nothing.
  onBeforeUnmount(() => recordFailure('cancelled'))

  function follow(open: boolean | undefined, wasOpen: boolean | undefined) {
    if (open) void onOpened()
    else if (wasOpen) void onClosed()
  }

  async function onOpened() {
    // Read before the dialog takes the focus, or the focus would later return to the dialog
    // itself.
    opener = document.activeElement
    isUnrecorded = true
    capPulse.kind = '' // The last scan's flash must not play again.
    applyHostSettings({ poeName: props.poeName, poeCode: props.poeCode, lang: currentLang.value })
    await nextTick()
    dialog.value?.focus({ preventScroll: true })
  }

  async function onClosed() {
    // Taken over before the wait, so that a reopening in the meantime can set its own opener.
    const element = opener
    opener = null
    outlets.dismissed()
    await nextTick()
    if (element instanceof HTMLElement && element.isConnected)
      element.focus({ preventScroll: true })
  }

  function record(result: unknown, arbiter: ArbiterStats | null) {
    isUnrecorded = false
    logScan({
      source: 'live',
      requested: 'auto',
      result,
      screen: `${props.screen}-folioscan`,
      arbiter,
      device: deviceProfileFacts(),
      cameraError: cameraErrorCode(),
    })
  }

  function recordFailure(reason: string) {
    if (isUnrecorded) record({ ok: false, reason }, null)
  }

  function closeWith(reason: string) {
    recordFailure(reason)
    // Only a request: dismissed follows once the owner has set `open` to false.
    outlets.close()
  }

  /** The log is told of a pass only that there was one. */
  function accept(draft: IdentityDraft) {
    const intake = toScreeningIntake(draft)
    if (!intake.ok) {
      if (intake.reason !== 'no-document') tellNothingTakenOver()
      return closeWith(intake.reason)
    }
    const stats = arbiterStats(draft)
    if (intake.kind === 'health_pass') {
      // Recording clears the flag, so the close below and a later unmount add no 'cancelled'
      // record.
      record({ ok: true, format: 'HEALTH-PASS', kind: intake.kind }, stats)
      outlets.result({ kind: intake.kind, token: intake.token })
    } else if (intake.kind === 'bcbp') {
      record({ ok: true, format: 'IATA-BCBP', kind: intake.kind }, stats)
      outlets.result(intake.payload)
    } else {
      record(intake.doc, stats)
      // The outlet gets its own copy of the lines, or null when the draft has none.
      outlets.result({ kind: intake.kind, doc: intake.doc, mrz: draft.mrzLines?.slice() ?? null })
    }
    outlets.close()
  }

  function goBack() {
    // An open sheet takes the back step first; the dialog closes only when none is shown.
    if (isSheetShown.value) emitAppEvent(BACK_EVENT)
    else closeWith('cancelled')
  }

  return { accept, goBack, leave: () => closeWith('cancelled') }
}
