/*
 * Drives the capabilities help screen as a user would and checks the texts, switches, demo lines
 * and tours. Each test starts with a new `startPhone()` and with the welcome tour marked as seen,
 * so it does not start by itself among the steps. Only the barcode scanner is mocked in this file.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { CAPABILITY_KEYS, isEnabled, setEnabled } from '@/shell/capabilities'
import { appears, goTo, openScreen, press, shown, textOf, told } from '@/shell/testing'
import { onTourEvent } from '@/shell/tours/tour'
import { TOUR_VERSION } from '@/shell/tours/welcomeTour'

// Vitest hoists this call above the imports, so the screen gets the mocked scanner.
vi.mock('@/capture/accelerators/barcodeScanner', () => ({
  isAvailable: async () => true,
  // 73 characters with the tag, more than the 60 that the demo shows. The markup must come out as
  // plain text.
  scanOnce: async () => ({ format: 'QR_CODE', value: `<b>${'x'.repeat(70)}` }),
}))

let server: ReturnType<typeof startPhone>
beforeEach(() => {
  server = startPhone()
  setEnabled(CAPABILITY_KEYS.TOUR_SEEN, TOUR_VERSION)
})

const lockCard = () => shown('#tour-anchor-applock')[0]

test('newer help replaces the built-in texts part by part', async () => {
  // This section has a title and a description but an empty how-to, which must therefore come from
  // the built-in copy. Haptics has no section here at all.
  const text = '---\nversion: 7\n---\n## [applock] Lock it\nNew words.\n### How to use\n'
  localStorage.setItem('help.md.capabilities-help', JSON.stringify({ text, at: 1 }))
  // With the server failing, the copy stored above is the newest within reach.
  server.fail('/help', { status: 500 })
  await openScreen('/capabilities-help')
  await appears('Guide text v7 · last fetched copy')
  expect(lockCard()).toMatch(/^Lock it Disabled New words\. How to use Switch the app lock on here/)
  expect(textOf()).toContain('Haptic feedback Ready The phone vibrates briefly')
})

test('a switch is stored and changes the state; one changed elsewhere is right at the return', async () => {
  await openScreen('/capabilities-help')
  await appears('updated from the server')
  await press(/^Lock the app with a PIN/)
  await told('Enabled: App lock')
  expect(isEnabled(CAPABILITY_KEYS.APP_LOCK)).toBe(true)
  // The flag is on but the device offers no biometrics, which is the state 'na'.
  expect(lockCard()).toContain('Unsupported on this device')

  await goTo('/home')
  // Changed while the screen is away, so only a fresh read at the next entry can show it.
  setEnabled(CAPABILITY_KEYS.APP_LOCK, false)
  await goTo('/capabilities-help')
  expect(lockCard()).toContain('Disabled')
  expect(document.querySelector('#tour-anchor-applock input')).toHaveProperty('checked', false)
})

test('each try leaves its line until the screen is left', async () => {
  await openScreen('/capabilities-help')
  await press('Buzz critical', 'Check status', 'Scan a code', 'Fire in 10 s', 'Check now')
  await appears('Connected: true')
  // The lines stand in the order of the card groups. The scanned value is cut to 60 characters: 3
  // for the tag and 57 times "x".
  expect(shown('.result')).toEqual([
    'Fired CRITICAL pattern.',
    'Biometric unavailable · no PIN',
    `Scanned (QR_CODE): <b>${'x'.repeat(57)}`,
    'Not scheduled (permission denied or not supported).',
    'Connected: true · Type: unknown',
  ])
  await goTo('/home')
  await goTo('/capabilities-help')
  expect(shown('.result')).toEqual([])
})

test('a replayed tour runs at once, and once more at the next entry', async () => {
  const lengths: number[] = []
  const stop = onTourEvent(event => event.type === 'run' && lengths.push(event.steps.length))
  await openScreen('/capabilities-help')
  await press('Show me in the app', 'Replay welcome tour')
  await goTo('/home')
  await goTo('/capabilities-help')
  // 1 is the single step of the directory card, the first 5 the welcome tour replayed at once, and
  // the second 5 the same tour at the next entry.
  await vi.waitFor(() => expect(lengths).toEqual([1, 5, 5]))
  stop()
})
