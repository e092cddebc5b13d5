/*
 * Follows a text through the translator: from the dictionary or the cache, or else into a queue,
 * out to the service and back into the cache. Timers are fake and `fetch` is replaced, so a test
 * sets `translator` to decide the answer and reads `requests` to see what was sent. `start` loads
 * the modules anew but leaves `localStorage` alone, which makes a second call within a test a
 * restart on the same device. Texts go out after a short delay, for which most tests advance the
 * clock by 400 ms.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { onAppEvent } from '@/records/appEvents'

type Translator = (texts: string[], target: string) => unknown

let requests: { url: string; texts: string[]; target: string }[]
/**
 * Returns the body of the answer, or a number for an HTTP status without one.
 */
let translator: Translator
const stops: (() => void)[] = []

const inCapitals: Translator = texts => texts.map(text => ({ translatedText: text.toUpperCase() }))

/** A fresh start of the application, with what the device still stores. */
async function start(lang = 'fr') {
  // Stored before the import, because the module takes its language from there when it starts.
  localStorage.setItem('sc_display_lang', lang)
  vi.resetModules()
  const i18n = await import('./translate')
  // Without this wait the first look-ups would come before the dictionary.
  await i18n.displayLanguageReady
  return i18n
}

function hear(name: string) {
  // The array is returned at once and goes on filling, so a test can look at it again later.
  const details: unknown[] = []
  stops.push(onAppEvent(name, detail => details.push(detail)))
  return details
}

function setDeviceOnline(online: boolean) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(online)
  // The property and the event change together, so it does not matter which of them the code goes
  // by.
  window.dispatchEvent(new Event(online ? 'online' : 'offline'))
}

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  requests = []
  translator = inCapitals
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    // These requests are answered but not recorded, so the counts below are of translations alone.
    if (init.method === 'HEAD') return new Response()
    const { q, target } = JSON.parse(String(init.body))
    requests.push({ url, texts: q, target })
    const answer = translator(q, target)
    return typeof answer === 'number'
      ? new Response('', { status: answer })
      : new Response(JSON.stringify(answer))
  })
})

afterEach(() => {
  for (const stop of stops.splice(0)) stop()
  vi.clearAllTimers()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('English shows the text or its fallback and asks nobody', async () => {
  // An unknown stored language counts as English.
  const { t } = await start('de')
  // In English an empty fallback is shown as it is; the French test below expects the text itself
  // in its place.
  expect([t('Save'), t('Save', 'Keep'), t('Save', ''), t(null), t(undefined, 'None')]).toEqual([
    'Save',
    'Keep',
    '',
    '',
    'None',
  ])
  await vi.advanceTimersByTimeAsync(1_000)
  expect(requests).toEqual([])
})

test('French comes from the dictionary at once, and from the service when it has answered', async () => {
  const { t } = await start()
  // Computed, so the later check also proves that an arriving answer updates what is on the
  // screen.
  const shown = computed(() => [t('Close', 'Shut'), t('New text', 'Fallback'), t('New again', '')])
  expect(shown.value).toEqual(['Fermer', 'Fallback', 'New again'])
  // "constructor" exists on every plain object, so a careless look-up would find a function. It
  // has to be treated as an ordinary text without an entry.
  expect([t(''), t('constructor')]).toEqual(['', 'constructor'])

  await vi.advanceTimersByTimeAsync(400)
  expect(requests.map(request => request.texts)).toEqual([['New text', 'New again', 'constructor']])
  expect(shown.value).toEqual(['Fermer', 'NEW TEXT', 'NEW AGAIN'])
  expect(localStorage.getItem('qw_poe_t_queue')).toBeNull()

  const restarted = await start()
  expect(restarted.t('New text')).toBe('NEW TEXT')
})

test('a chosen language is announced, kept and loaded; an unknown one is ignored', async () => {
  const { t, setLang, currentLang } = await start('en')
  const changes = hear('app:lang-changed')
  // Of these four calls one changes anything: "de" is unknown, "en" is the current language, and
  // the second "pt" repeats the first.
  for (const lang of ['de', 'en', 'pt', 'pt']) setLang(lang)
  expect(changes).toEqual([{ lang: 'pt' }])
  expect([currentLang.value, localStorage.getItem('sc_display_lang')]).toEqual(['pt', 'pt'])
  // The dictionary is still on its way, so English is shown. The empty queue below proves that the
  // text was not sent for translation in the meantime.
  expect(t('Close')).toBe('Close')
  const { loadDictionary } = await import('./dictionaries')
  await loadDictionary('pt')
  expect(t('Close')).toBe('Fechar')
  expect(localStorage.getItem('qw_poe_t_queue')).toBeNull()
})

test('what the device stores is read with care', async () => {
  const queued = ['fr', 'de', 'pt'].map(lang => ({ key: 'Waiting', lang }))
  // The null, the entry without a key and the one in an unknown language are skipped. Portuguese
  // is still sent, although French is displayed.
  localStorage.setItem('qw_poe_t_queue', JSON.stringify([null, { lang: 'fr' }, ...queued]))
  localStorage.setItem('qw_poe_t_cache_fr', '{broken')
  const { t } = await start()
  t('More')
  await vi.advanceTimersByTimeAsync(400)
  expect(requests.map(({ texts, target }) => [target, ...texts])).toEqual([
    ['fr', 'Waiting', 'More'],
    ['pt', 'Waiting'],
  ])
})

test('failures are answered with ever longer waits, until a success', async () => {
  const { t } = await start()
  translator = () => 503
  t('First')
  await vi.advanceTimersByTimeAsync(400)
  // The wait doubles from one minute and stops at five: after 240 seconds would come 480, which is
  // cut to 300. Each round checks that nothing is sent a second too early.
  const waits = [60_000, 120_000, 240_000, 300_000, 300_000]
  for (const [index, wait] of waits.entries()) {
    await vi.advanceTimersByTimeAsync(wait - 1_000)
    expect(requests).toHaveLength(index + 1)
    await vi.advanceTimersByTimeAsync(1_000)
    expect(requests).toHaveLength(index + 2)
  }
  translator = inCapitals
  await vi.advanceTimersByTimeAsync(300_000)
  expect(t('First')).toBe('FIRST')
})

test('texts that the service leaves out stay queued without a wait', async () => {
  const { t } = await start()
  const ready = hear('i18n:translation-ready')
  // A single object instead of a list belongs to the first text, so "Two" is left without an
  // answer.
  translator = () => ({ translatedText: 'Un' })
  t('One')
  t('Two')
  await vi.advanceTimersByTimeAsync(400)
  expect([t('One'), t('Two')]).toEqual(['Un', 'Two'])
  expect(ready).toEqual([{ lang: 'fr', count: 2 }])
  translator = inCapitals
  // "Two" goes out again with "Three" after the usual delay, not after the minute that follows a
  // failure.
  t('Three')
  await vi.advanceTimersByTimeAsync(400)
  expect(requests.at(-1)?.texts).toEqual(['Two', 'Three'])
})

test('a long queue goes out in requests that the service accepts', async () => {
  const { t } = await start()
  // Refuses more than 128 texts or 2000 characters. The 150 short texts break the first limit, and
  // of the long ones two make 1800 characters but three make 2700.
  translator = texts =>
    texts.length > 128 || texts.join('').length > 2000 ? 400 : inCapitals(texts, 'fr')
  for (let n = 0; n < 150; n++) t(`Text ${n}`)
  for (let n = 0; n < 4; n++) t(`${n}`.padEnd(900, '.'))
  await vi.advanceTimersByTimeAsync(400)
  expect(localStorage.getItem('qw_poe_t_queue')).toBeNull()
  expect(t('Text 149')).toBe('TEXT 149')
})

test('the user is told once per offline spell, and the queue goes out afterwards', async () => {
  const { t } = await start()
  const notices = hear('i18n:offline-notice')
  setDeviceOnline(false)
  t('One')
  t('Two')
  await vi.advanceTimersByTimeAsync(1_000)
  expect(requests).toEqual([])
  // The notice comes with the first missing text, so it tells of one pending text, and the second
  // text adds no further notice.
  expect(notices).toEqual([
    {
      pending: 1,
      message: 'Some translations need internet — showing English until back online.',
    },
  ])
  setDeviceOnline(true)
  await vi.advanceTimersByTimeAsync(250)
  expect(t('Two')).toBe('TWO')
  setDeviceOnline(false)
  t('Three')
  expect(notices).toHaveLength(2)
})

test('the cache keeps the texts shown last, and fewer when the device is full', async () => {
  // The time grows with the number, so "Text 0" is the oldest entry and "Text 1" the next.
  const table = (size: number) =>
    Object.fromEntries(Array.from({ length: size }, (_, n) => [`Text ${n}`, { t: 'x', ts: n + 1 }]))
  const stored = () => JSON.parse(localStorage.getItem('qw_poe_t_cache_fr') ?? '{}')
  localStorage.setItem('qw_poe_t_cache_fr', JSON.stringify(table(5000)))
  const { t } = await start()
  // Showing "Text 0" renews its time. When "Text A" makes the cache one too large, "Text 1" is the
  // oldest and has to go.
  t('Text 0')
  t('Text A')
  await vi.advanceTimersByTimeAsync(400)
  expect(Object.keys(stored())).toHaveLength(5000)
  expect([stored()['Text 0']?.t, stored()['Text 1'], stored()['Text A']?.t]).toEqual([
    'x',
    undefined,
    'TEXT A',
  ])

  // Kept from before the mock, so that values that are small enough are still stored.
  const store = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, value) {
    // An entry takes about 32 characters, so 5000 of them are too long, while half as many fit.
    if (value.length > 150_000) throw new DOMException('full', 'QuotaExceededError')
    store.call(this, key, value)
  })
  t('Text B')
  await vi.advanceTimersByTimeAsync(400)
  expect(Object.keys(stored())).toHaveLength(2500)
  expect(stored()['Text B']?.t).toBe('TEXT B')
})

test('an API key chooses the other service', async () => {
  // The "&" has to be encoded as %26, or it would end the key within the address.
  vi.stubGlobal('GOOGLE_TRANSLATE_API_KEY', 'k&1')
  translator = texts => ({ data: { translations: inCapitals(texts, 'fr') } })
  const { t } = await start()
  t('One')
  await vi.advanceTimersByTimeAsync(400)
  expect(requests[0]?.url).toMatch(/\/language\/translate\/v2\?key=k%261$/)
  expect(t('One')).toBe('ONE')
})

test('values are filled in after the look-up, as they stand, and never leave the phone', async () => {
  const { tf, tn } = await start()
  // The value holds a replacement pattern and the name of another placeholder, and both must come
  // out unchanged. The 0 must not be taken for a missing value.
  expect(tf('Ask {name} about {topic}', { name: '$& {topic}', topic: 0 })).toBe(
    'Ask $& {topic} about 0',
  )
  // French uses the singular for 0 as well as for 1.
  expect([0, 1, 2].map(count => tn(count, '{n} llama', '{n} llamas'))).toEqual([
    '0 llama',
    '1 llama',
    '2 llamas',
  ])
  await vi.advanceTimersByTimeAsync(5000)
  // The patterns are sent with their placeholders, without the names and numbers filled in.
  expect(requests.flatMap(({ texts }) => texts)).toEqual([
    'Ask {name} about {topic}',
    '{n} llama',
    '{n} llamas',
  ])
})
