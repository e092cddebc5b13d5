/*
 * Runs the barcode scanner, the boarding-pass scan and the module installer against one fake
 * plugin that serves both native names. The fake takes its answers from `phone`, which a test
 * alters before it calls the code, and `tell` plays the part of the native side by sending events
 * to the attached listeners. Fake timers let the long install limits pass at once. Switches live
 * in local storage, so they are set anew for each test.
 */
import { Capacitor } from '@capacitor/core'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { CAPABILITY_KEYS, setEnabled } from '@/shell/capabilities'
import type { FoundBarcode } from './barcodePlugin'
import { ensureModuleInstalled, isSupported, scanFromImage, scanOnce } from './barcodeScanner'
import { scanBoardingPass, scanBoardingPassFromImage } from './boardingPassScan'
import { installModule, isModuleAvailable } from './moduleInstaller'

/**
 * The journey starts at ADD, from which the expected country ET follows.
 */
const PASS = 'M1DOE/JANE MRS        EABC123 ADDJNBET 0308 123Y012A0045 100'

/**
 * The camera starts as "prompt", which is no permission yet, so a scan has to go on to
 * `requestPermissions` and gets "limited", which is enough.
 */
const newPhone = () => ({
  camera: 'prompt',
  grants: 'limited',
  hasModule: true,
  barcodes: [] as FoundBarcode[],
  // Stays pending for good, so an install can only end through an event or its time limit.
  install: (): Promise<unknown> => new Promise(() => {}),
  listeners: new Set<(event: object) => void>(),
})
/**
 * Replaced before each test. The fake reads it at the moment of each call, so a plugin object that
 * the installer has kept from an earlier test still answers for the new phone.
 */
let phone = newPhone()
const tell = (event: object) => [...phone.listeners].map(listener => listener(event))

// Both plugins in one.
vi.mock('../scanner/nativePlugin', () => ({
  nativePlugin: () => ({
    isSupported: async () => ({ supported: true }),
    checkPermissions: async () => ({ camera: phone.camera }),
    requestPermissions: async () => ({ camera: phone.grants }),
    isModuleAvailable: async () => ({ available: phone.hasModule }),
    installModule: () => phone.install(),
    install: () => phone.install(),
    isAvailable: async () => ({ ok: true, available: phone.hasModule }),
    scan: async () => ({ barcodes: phone.barcodes }),
    readBarcodesFromImage: async () => ({ barcodes: phone.barcodes }),
    // The event name is ignored: scanner and installer listeners share one set, whose size shows
    // whether a listener was left behind.
    async addListener(_name: string, listener: (event: object) => void) {
      phone.listeners.add(listener)
      return { remove: async () => phone.listeners.delete(listener) }
    },
  }),
}))

beforeEach(() => {
  phone = newPhone()
  localStorage.clear()
  vi.useFakeTimers()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  // Vitest runs a function returned from `beforeEach` as the clean-up after the test.
  return () => vi.useRealTimers()
})

describe('the barcode scanner', () => {
  test('gives the first code of the camera, and the longest of a picture', async () => {
    // The first code has no raw value, so its display value is used. It wins for the camera by its
    // place, while the longer PASS wins for the picture.
    phone.barcodes = [{ displayValue: 'short' }, { rawValue: PASS, format: 'PDF_417' }]
    expect(await scanOnce()).toEqual({ value: 'short', format: 'UNKNOWN', valueType: 'UNKNOWN' })
    expect(await scanFromImage('/a.jpg')).toMatchObject({ value: PASS, format: 'PDF_417' })
    // The camera state is still "prompt", so the refused request decides and no scan starts.
    phone.grants = 'denied'
    expect(await scanOnce()).toBeNull()
  })

  test('gives its fallbacks while it is switched off', async () => {
    Object.assign(phone, { barcodes: [{ rawValue: PASS }], hasModule: false })
    setEnabled(CAPABILITY_KEYS.BARCODE, false)
    // The module check falls back to true even though `hasModule` is false: with the switch off,
    // the phone is not asked.
    const answers = [isSupported(), scanOnce(), scanFromImage('/a.jpg'), ensureModuleInstalled()]
    expect(await Promise.all(answers)).toEqual([false, null, null, true])
  })

  test.each([
    [4, true],
    ['COMPLETED', true],
    [3, false],
    ['FAILED', false],
    [2, false],
  ])(
    'an install whose last state is %s gives %s, and leaves no listener',
    async (state, isThere) => {
      phone.hasModule = false
      // A listener that throws must not stop the install from reaching its end.
      const onProgress = vi.fn(() => {
        throw new Error('of no concern to the install')
      })
      const installed = ensureModuleInstalled({ onProgress })
      // 89 s here and 1 s below make up the 90 s limit. State 2 ends nothing, so that row gets its
      // false from the timeout.
      await vi.advanceTimersByTimeAsync(89_000)
      // A successful end is checked against the phone once more, so the module has to be there
      // before the event is sent.
      phone.hasModule = true
      tell({ state, progress: 50 })
      await vi.advanceTimersByTimeAsync(1000)
      expect([await installed, phone.listeners.size]).toEqual([isThere, 0])
      expect(onProgress).toHaveBeenCalledWith({ state, progress: 50 })
    },
  )
})

describe('the boarding-pass scan', () => {
  // Runs after the outer `beforeEach`, which has just emptied the storage.
  beforeEach(() => setEnabled(CAPABILITY_KEYS.BCBP, true))

  test.each([
    [PASS, { ok: true, origin_country: 'ET', data: { pax_name: 'JANE DOE' } }],
    [PASS.replace('ADD', 'XXX'), { ok: true, origin_country: null }],
    ['hello', { ok: false, reason: 'too-short', raw: 'hello' }],
    ['', { ok: false, reason: 'scan-cancelled' }],
  ])('reads "%s"', async (rawValue, result) => {
    // An empty value counts as a cancelled scan and never reaches the parser, whereas "hello" does
    // and comes back as `raw`.
    phone.barcodes = [{ rawValue }]
    expect(await scanBoardingPass()).toMatchObject(result)
  })

  test('says why it has read nothing', async () => {
    // The empty path is refused before the plugin is asked; the second path is read, but the phone
    // holds no codes.
    expect(await scanBoardingPassFromImage('')).toMatchObject({ reason: 'missing-path' })
    expect(await scanBoardingPassFromImage('/a.jpg')).toMatchObject({ reason: 'no-barcode' })
    // The master switch overrules the boarding-pass switch, which is still on.
    setEnabled(CAPABILITY_KEYS.CASTREL_MASTER, false)
    expect(await scanBoardingPass()).toMatchObject({ reason: 'disabled' })
  })

  test('needs no camera in test mode', async () => {
    // The phone has no codes to offer here, so a parsed pass can only come from the built-in test
    // scan.
    history.replaceState(null, '', '?castrel-mock=1')
    const result = await scanBoardingPass()
    // Put back before the expectations, so that a failing one does not leave test mode on for
    // later tests.
    history.replaceState(null, '', '?')
    const leg = { carrier: 'ET', flight_number: '715', seat: '014C', sequence: '00001' }
    expect(result).toMatchObject({ origin_country: 'QV', legs: [leg] })
  })
})

describe('the module installer', () => {
  test.each([
    [null, 'local-asset', { ok: false, reason: 'invalid-module-id' }],
    ['a', 'local-asset', { ok: true, alreadyInstalled: true }],
    ['a', 'mlkit-translate', { ok: false, reason: 'module-not-bundled' }],
    ['a', 'constructor', { ok: false, reason: 'unknown-downloader:constructor' }],
  ])('settles %s by %s without the plugin', async (id, downloader, result) => {
    expect(await installModule(id, { downloader })).toEqual(result)
    // The fake would report its module as available, so each false here comes from the id or the
    // downloader. The name "constructor" shows that inherited object properties are not taken for
    // known downloaders.
    expect(await isModuleAvailable(id, { downloader })).toBe(result.ok)
  })

  test.each([
    [async () => ({ ok: true }), { ok: true, alreadyInstalled: false }],
    [async () => ({ ok: false }), { ok: false, reason: 'install-failed' }],
    [async () => 'done', { ok: false, reason: 'malformed-plugin-response' }],
    [() => Promise.reject(new Error('broken')), { ok: false, reason: 'install-error' }],
    [newPhone().install, { ok: false, reason: 'install-timeout' }],
  ])('passes on its own progress and reads the answer (%#)', async (answer, result) => {
    // Progress is sent from within the install call, so it arrives only if the listener was
    // attached beforehand.
    phone.install = () => {
      tell({ moduleId: 'another', bytesSoFar: 9, bytesTotal: 9 })
      tell({ moduleId: '__test_install_fixture', bytesSoFar: 1, bytesTotal: 3 })
      return answer()
    }
    const onProgress = vi.fn()
    const installed = installModule('a', { downloader: 'test-fixture', onProgress })
    // Reaches the 300 s limit, which settles the row whose install stays pending.
    await vi.advanceTimersByTimeAsync(300_000)
    expect([await installed, phone.listeners.size]).toEqual([result, 0])
    // One call only: the event of the other module is dropped, and 1 of 3 bytes gives 33 percent.
    expect(onProgress.mock.calls).toEqual([[{ bytesSoFar: 1, bytesTotal: 3, progressPct: 33 }]])
  })
})
