/*
 * Checks that scanning is offered where a browser can open a camera or a phone has the native
 * plugin, and nowhere else.
 */
import { Capacitor } from '@capacitor/core'
import { expect, test, vi } from 'vitest'
import { isDocScannerAvailable } from './docScanner'

test('documents are scanned in a browser that can open a camera', async () => {
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: vi.fn() } })
  expect(await isDocScannerAvailable()).toBe(true)
  // The next test counts on a navigator without a camera.
  vi.unstubAllGlobals()
})

test('without a camera they are scanned only where a phone has the scanner', async () => {
  expect(await isDocScannerAvailable()).toBe(false)
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  expect(await isDocScannerAvailable()).toBe(false)
  const isPluginAvailable = vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(true)
  expect(await isDocScannerAvailable()).toBe(true)
  // A bridge that throws must give false, not a rejected promise.
  isPluginAvailable.mockImplementation(() => {
    throw new Error('no bridge')
  })
  expect(await isDocScannerAvailable()).toBe(false)
})
