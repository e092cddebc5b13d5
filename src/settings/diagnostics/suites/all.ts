/*
 * Lists the diagnostic suites as data, each with the function that runs its probes. The runner
 * goes through the list from top to bottom and starts a suite only when the one before has ended,
 * so a place in the list decides both when a suite runs and where the report shows it.
 */
import { TAXONOMY_CODES, type TaxonomyCode } from '@/records/diagnosticCodes'
import type { ProbeResult } from '../probe'
import { probeBiometric } from './appLock'
import { probeHaptics, probeKeepAwake } from './deviceFeedback'
import { probeEnvironment } from './environment'
import { probeCapabilities, probeSandbox } from './foundations'
import { probeNetwork } from './network'
import { probeNotifications } from './notifications'
import { probeBarcode, probeBoardingPass, probeModuleInstaller } from './scanning'
import { probeShare } from './share'

interface DiagnosticSuite {
  /**
   * Goes with the title into the suite's result, and from there into the report.
   */
  id: string
  title: string
  /** What the log says when this fails at work. */
  code?: TaxonomyCode
  /**
   * Called anew for each run. If it rejects, the runner puts a single failed probe, `suite-init`,
   * in place of the suite's results.
   */
  run: () => Promise<ProbeResult[]>
}

/** In the order in which they run. No probe leaves a trace on the phone. @english */
export const DIAGNOSTIC_SUITES: readonly DiagnosticSuite[] = [
  { id: 'env', title: 'Environment', run: probeEnvironment },
  {
    id: 'sandbox',
    title: 'Sandbox factory',
    code: TAXONOMY_CODES.SYNC_PUSH_EXCEPTION,
    run: probeSandbox,
  },
  { id: 'capabilities', title: 'Capability flags', run: probeCapabilities },
  { id: 'haptics', title: 'Haptics', run: probeHaptics },
  { id: 'network', title: 'Network plugin', code: TAXONOMY_CODES.SYNC_NETWORK, run: probeNetwork },
  {
    id: 'biometric',
    title: 'Biometric / PIN',
    code: TAXONOMY_CODES.SESSION_EXPIRED,
    run: probeBiometric,
  },
  { id: 'keepawake', title: 'Keep-awake', run: probeKeepAwake },
  { id: 'localnotifs', title: 'Local notifications', run: probeNotifications },
  { id: 'share', title: 'Share & filesystem', run: probeShare },
  {
    id: 'barcode',
    title: 'Barcode scanner',
    code: TAXONOMY_CODES.SCAN_DECODE_FAILED,
    run: probeBarcode,
  },
  {
    id: 'mlkit',
    title: 'MLKit module installer',
    code: TAXONOMY_CODES.SCAN_DECODER_MISSING,
    run: probeModuleInstaller,
  },
  {
    id: 'bcbp',
    title: 'BCBP boarding-pass scan',
    code: TAXONOMY_CODES.SCAN_DECODE_FAILED,
    run: probeBoardingPass,
  },
]
