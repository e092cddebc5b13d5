/*
 * Three suites around scanning: the barcode wrapper, the installer of scanner modules and the
 * boarding pass scan. No scan is started, as `scanOnce` and `scanBoardingPass` are only checked
 * for presence. The installer is instead called with arguments whose result is known beforehand.
 * The platform decides between skipping and judging, or which probes are in the list at all.
 */
import { answered, type Probe } from '../probe'
import { runtimePlatform } from '../runtimePlatform'
import { availabilityProbe, wrapperSuite } from './wrapperSuite'

export const probeBarcode = wrapperSuite(
  {
    load: () => import('@/capture/accelerators/barcodeScanner'),
    needs: ['scanOnce'],
    found: 'scanOnce / requestPermissions / isSupported exported.',
  },
  () => [
    availabilityProbe('Wrapper isAvailable()', 'Returned non-boolean.'),
    {
      id: 'issupported',
      name: 'isSupported() probes the device',
      threw: 'isSupported() threw.',
      async check({ pass, warn, skip }, { isSupported }) {
        // Asked before the platform is looked at, so a call that throws shows up on the web as
        // well.
        const supported = await answered('isSupported', isSupported())
        if (!runtimePlatform().isNative) return skip('Non-native — scanner cannot run here.')
        return supported
          ? pass('Device reports barcode scanning supported.')
          : warn('Device reports unsupported.', 'Camera hardware or Play Services missing.')
      },
    },
  ],
)

export const probeModuleInstaller = wrapperSuite(
  {
    load: () => import('@/capture/accelerators/moduleInstaller'),
    needs: ['installModule'],
    found: 'installModule / isModuleAvailable exported.',
  },
  () => [
    {
      id: 'invalid-id',
      name: 'Rejects invalid module id without throwing',
      threw: 'Threw on invalid id — should never throw.',
      async check({ pass, fail }, { installModule }) {
        // The wrapper must resolve with a result here: a rejection ends in the `threw` text and
        // not in a verdict on the reason.
        const result = await answered('installModule(null)', installModule(null))
        // Both parts count: `{ ok: false }` with another reason fails, and so does `ok: true`.
        return !result.ok && result.reason === 'invalid-module-id'
          ? pass('Returned the documented invalid-module-id error.')
          : fail(`Unexpected result: ${JSON.stringify(result)}`)
      },
    },
    {
      id: 'local-asset',
      name: 'Local-asset downloader resolves ok without native call',
      threw: 'Threw.',
      async check({ pass, fail }, { installModule }) {
        // The call starts here, and `answered` receives the promise already under way.
        const install = installModule('face-embedding-facenet', { downloader: 'local-asset' })
        const result = await answered('installModule(local-asset)', install)
        return result.ok
          ? pass('Local-asset path returns ok=true.')
          : fail(`Unexpected: ${JSON.stringify(result)}`)
      },
    },
    {
      id: 'unknown-downloader',
      name: 'Surfaces unknown-downloader:* reason',
      threw: 'Threw.',
      async check({ pass, fail }, { installModule }) {
        const install = installModule('whatever', { downloader: 'bogus-kind' })
        const result = await answered('installModule(unknown)', install)
        // Compares the start only, because the part after the colon can vary. `ok` is tested
        // first, as a reason belongs to a failed result.
        return !result.ok && result.reason.startsWith('unknown-downloader:')
          ? pass(`Reason='${result.reason}'`)
          : fail(`Expected unknown-downloader:* fail, got ${JSON.stringify(result)}`)
      },
    },
  ],
)

/**
 * Typed for `unknown` because it ignores the wrapper it is handed. It loads the parser itself, so
 * a missing parser fails this probe and leaves the verdict on the wrapper's import alone.
 */
const parser: Probe<unknown> = {
  id: 'parser-import',
  name: 'BCBP parser reachable',
  threw: 'Could not import services/bcbp.',
  async check({ pass, fail }) {
    const { parseBCBP } = await import('@/recognition/services/bcbp')
    return typeof parseBCBP === 'function'
      ? pass('parseBCBP exported by services/bcbp.')
      : fail('parseBCBP missing.')
  },
}

/**
 * Always skips without testing anything. The suite below adds it off native only, to show there
 * that the camera was left out.
 */
const noCamera: Probe<unknown> = {
  id: 'camera',
  name: 'Camera surface',
  threw: 'Threw.',
  check: ({ skip }) => skip('Non-native — camera not testable on web.'),
}

/**
 * The probes come from a function, so the platform is asked when the suite runs and not when this
 * module loads.
 */
export const probeBoardingPass = wrapperSuite(
  {
    load: () => import('@/capture/accelerators/boardingPassScan'),
    needs: ['scanBoardingPass'],
    found: 'scanBoardingPass exported.',
  },
  () => (runtimePlatform().isNative ? [parser] : [parser, noCamera]),
)
