/*
 * Runs the host page's script against an invented `location` and checks how it remembers, applies
 * and drops a language. Every `loadPage` runs the script anew, and the tests then call the global
 * functions that it defines. The language travels in the `googtrans` cookie and takes effect with
 * a reload, which is a mock here.
 */
import { readFileSync } from 'node:fs'
import { beforeEach, describe, expect, it, vi } from 'vitest'

declare global {
  var __POE_RESET_TRANSLATE__: (() => void) | undefined
}

/**
 * The parameter hides the global `location`, so that the hash can be set and reloads counted. The
 * path is relative, so the tests have to run from the project's root.
 */
const hostPageScript = new Function('location', readFileSync('public/pageTranslation.js', 'utf8'))

const address = { hostname: 'localhost', pathname: '/', search: '?a=1', hash: '', reload: vi.fn() }

function setCookie(text: string) {
  // biome-ignore lint/suspicious/noDocumentCookie: the script reads it there.
  document.cookie = text
}

/** Loads the host page, which an earlier load may have reset. */
function loadPage({ firstTime = false } = {}) {
  // The mark that an earlier load leaves behind. Without it the script drops the language cookie,
  // as on a new installation.
  if (!firstTime) localStorage.setItem('poe_translate_v8_clean', '1')
  hostPageScript(address)
}

beforeEach(() => {
  localStorage.clear()
  setCookie('googtrans=; max-age=0; path=/')
  address.hash = '#/home'
  address.reload.mockClear()
})

describe('the page in another language', () => {
  it.each([
    ['fr', 'googtrans=/en/fr', 'fr'],
    ['zh', 'googtrans=/en/zh-CN', 'zh'],
    ['xx', 'googtrans=/en/xx', 'xx'],
    ['en', '', 'en'],
    ['', '', 'en'],
  ])('comes with the reload after choosing "%s"', (language, cookie, stored) => {
    loadPage()
    // An older choice is in place, so the cases also show that it is replaced, or removed for
    // English.
    setCookie('googtrans=/en/pt; path=/')
    globalThis.__POE_TRANSLATE_TO__?.(language)
    expect(document.cookie).toBe(cookie)
    expect(localStorage.getItem('qu_poe_lang_v1')).toBe(stored)
    expect(address.reload).toHaveBeenCalledOnce()
  })

  it('comes, too, on a phone that stores nothing', () => {
    loadPage()
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new Error('Storage is full')
    })
    globalThis.__POE_TRANSLATE_TO__?.('fr')
    expect(document.cookie).toBe('googtrans=/en/fr')
    expect(address.reload).toHaveBeenCalledOnce()
  })

  // The cookie may be percent-encoded, and one that cannot be decoded counts as English instead of
  // throwing. A cookie whose name merely ends in `googtrans` is not taken for it.
  it.each([
    ['theme=dark', 'en'],
    ['googtrans=/en/pt', 'pt'],
    ['googtrans=%2Fauto%2Fzh-CN', 'zh-CN'],
    ['googtrans=pt', 'en'],
    ['googtrans=%', 'en'],
    ['notgoogtrans=/en/pt', 'en'],
  ])('is known from the cookie: %s', (cookie, language) => {
    loadPage()
    setCookie(`${cookie}; path=/`)
    expect(globalThis.__POE_GET_CURRENT_LANG__?.()).toBe(language)
    // `beforeEach` removes `googtrans` alone, so cookies of other names have to go here.
    setCookie(`${cookie.split('=')[0]}=; max-age=0; path=/`)
  })
})

it('starts each installation in English once', () => {
  setCookie('googtrans=/en/fr; path=/')
  loadPage({ firstTime: true })
  expect(document.cookie).toBe('')
  // The mark was not set by this test, so the cookie can survive the second load only if the
  // script stored the mark itself during the first.
  setCookie('googtrans=/en/fr; path=/')
  loadPage({ firstTime: true })
  expect(document.cookie).toBe('googtrans=/en/fr')
})

it.each([
  ['#/home', false],
  ['#googtrans(en|fr)', true],
])('goes back to English from %s', (hash, isDropped) => {
  // Mocked, so that the test's own address stays as it is. The expected address is the path and
  // the search without the hash.
  const replaceState = vi.spyOn(history, 'replaceState').mockReturnValue()
  loadPage()
  address.hash = hash
  globalThis.__POE_RESET_TRANSLATE__?.()
  expect(replaceState.mock.calls.map(([, , url]) => url)).toEqual(isDropped ? ['/?a=1'] : [])
  expect(address.reload).toHaveBeenCalledOnce()
})

it('asks for the widget only where it can be of use', () => {
  const widget = () => document.querySelector('script[src*="googleTranslateElementInit"]')
  const open = () => {
    loadPage()
    window.dispatchEvent(new Event('load'))
  }
  open()
  expect(widget()).toBe(null)
  setCookie('googtrans=/en/fr; path=/')
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  open()
  expect(widget()).toBe(null)
  // The case that adds the widget comes last, because the element then stays in the document.
  online.mockReturnValue(true)
  open()
  expect(widget()).not.toBe(null)
})
