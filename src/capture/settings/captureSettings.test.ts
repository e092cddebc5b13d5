/*
 * Checks what capture settings survive a launch, what is thrown away on loading, and how the
 * host's language reaches the texts. `launchWith` puts a value into local storage and embeds the
 * capture anew, which stands for a launch. Each test begins with unreadable storage and so with
 * the defaults.
 */
import { beforeEach, expect, it } from 'vitest'
import { captureText } from '../captureText'
import { CAPTURE_MESSAGES } from '../data/captureMessages'
import { embedCapture } from '../embedding'
import { capApp } from './captureApp'
import { applyHostSettings, deviceProfileFacts, saveCaptureSettings } from './captureSettings'
import { chooseCaptureProfile } from './deviceProfile'

const KEY = 'qv_folioscan_scan_v1'
const lean = chooseCaptureProfile({ fps: null, totalMemMb: 2800, lowRam: false })

function launchWith(stored: unknown) {
  // A string is stored as it stands, which lets `{broken` reach the parser.
  localStorage.setItem(KEY, typeof stored === 'string' ? stored : JSON.stringify(stored))
  embedCapture()
}

beforeEach(() => launchWith('{broken'))

it('keeps only the officer’s three choices and the profile for the next launch', async () => {
  applyHostSettings({ poeName: 'Northgate' })
  await saveCaptureSettings({ enhanceMode: 'bw', sound: false, deviceProfile: lean })
  embedCapture()
  // `sound` was saved as false but is not among the kept settings, so it is back at its default.
  expect(capApp.settings).toMatchObject({ enhanceMode: 'bw', sound: true, poeName: '' })
  expect(deviceProfileFacts()).toMatchObject({ analysisHeight: 720, fps: -1, lowRam: 0 })
})

it.each([{ version: 2 }, { burst: 6 }, { resolution: '4k' }, { fps: 'fast' }])(
  'drops what is stored wrongly, such as a profile with %o',
  fault => {
    // One wrong member costs the whole profile, while the valid `showGrid` beside it stays.
    const deviceProfile = { ...lean, ...fault }
    launchWith({ showGrid: false, autoCapture: 'no', enhanceMode: 'sepia', deviceProfile })
    expect(capApp.settings).toMatchObject({
      showGrid: false,
      autoCapture: true,
      enhanceMode: 'auto',
      deviceProfile: null,
    })
  },
)

it.each([
  ['fr', 'Confirmer'],
  ['pt', 'Confirmar'],
  ['sw', 'Thibitisha'],
  ['de', 'Confirm'],
])('speaks %s, falls back to English and takes values literally', (lang, confirm) => {
  applyHostSettings({ lang })
  expect(captureText('confirm')).toBe(confirm)
  // As a replacement string, `$&` would insert the matched text instead of itself.
  expect(captureText('checksFailed', { fields: '$&' })).toBe('Check digits failed for: $&')
})

it('keeps every slot in every translation', () => {
  // Sorted, because a translation may put its slots in another order.
  const slots = (text = '') => text.match(/\{\w+\}/g)?.sort()
  const english = new Map(Object.entries(CAPTURE_MESSAGES.en))
  for (const [key, text] of Object.values(CAPTURE_MESSAGES).flatMap(Object.entries)) {
    expect(slots(text), key).toEqual(slots(english.get(key)))
  }
})
