/*
 * Steers the outside widget that translates the rendered page. The widget takes its language from a
 * cookie when it starts, so every change is a new cookie and a reload. The application calls the
 * three `__POE_…` hooks, which therefore stand before it starts.
 */
;(() => {
  const LANGUAGE_COOKIE = 'googtrans'
  const LAST_LANGUAGE_KEY = 'qu_poe_lang_v1'
  const FIRST_RESET_KEY = 'poe_translate_v8_clean'

  const WIDGET_URL = 'https://translate.google.com/translate_a/element.js'
  const WIDGET_LANGUAGES = 'en,fr,sw,rw,ar,pt,es,zh-CN,de,nl,it,am,ha,yo,zu'
  /** Languages that the widget knows by another code than the application. */
  const GT = new Map([['zh', 'zh-CN']])

  /** Writes the cookie for each way to name the host, or deletes them all: one left over counts. */
  function setCookie(name, value) {
    const expires = value ? 'Fri, 31 Dec 9999 23:59:59 GMT' : 'Thu, 01 Jan 1970 00:00:00 GMT'
    for (const domain of ['', location.hostname, `.${location.hostname}`]) {
      const scope = domain && `; domain=${domain}`
      attempt(() => {
        // biome-ignore lint/suspicious/noDocumentCookie: the cookie has to be there at the reload.
        document.cookie = `${name}=${value}; expires=${expires}; path=/${scope}`
      })
    }
  }

  function readCookie(name) {
    const [, value] = document.cookie.match(`(?:^|;\\s*)${name}=([^;]*)`) ?? []
    return attempt(() => value && decodeURIComponent(value)) ?? value
  }

  /** The second language of a cookie like "/en/fr". */
  function readGoogTrans() {
    const [, language] = readCookie(LANGUAGE_COOKIE)?.match(/^\/[^/]*\/([^;\s]+)/) ?? []
    return language ?? 'en'
  }

  /** Cookies and storage may be closed to the page; it works without them. */
  function attempt(action) {
    try {
      return action()
    } catch {
      return undefined
    }
  }

  function translateTo(appLanguage) {
    const language = GT.get(appLanguage) ?? appLanguage
    if (!language || language === 'en') return resetTranslation()
    setCookie(LANGUAGE_COOKIE, `/en/${language}`)
    attempt(() => localStorage.setItem(LAST_LANGUAGE_KEY, appLanguage))
    location.reload()
  }

  function resetTranslation() {
    forgetLanguage()
    // The fragment holds the application's route, unless the widget has put its own there.
    if (location.hash.includes(LANGUAGE_COOKIE)) {
      history.replaceState(history.state, '', location.pathname + location.search)
    }
    location.reload()
  }

  function forgetLanguage() {
    setCookie(LANGUAGE_COOKIE, '')
    attempt(() => localStorage.setItem(LAST_LANGUAGE_KEY, 'en'))
  }

  /** Each installation starts in English once, whatever earlier versions left behind. */
  function resetOnce() {
    if (localStorage.getItem(FIRST_RESET_KEY)) return
    forgetLanguage()
    localStorage.setItem(FIRST_RESET_KEY, '1')
  }

  function startWidget() {
    try {
      const { TranslateElement } = window.google.translate
      const options = {
        pageLanguage: 'en',
        includedLanguages: WIDGET_LANGUAGES,
        layout: TranslateElement.InlineLayout.SIMPLE,
        autoDisplay: false,
      }
      new TranslateElement(options, 'google_translate_element')
    } catch (error) {
      console.debug('[gt] init failed:', error.message)
    }
  }

  /** An English page needs no widget, and without a network there is none. */
  function loadWidget() {
    if (readGoogTrans() === 'en' || !navigator.onLine) return
    const script = document.createElement('script')
    script.src = `${WIDGET_URL}?cb=googleTranslateElementInit`
    document.body.append(script)
  }

  window.__POE_TRANSLATE_TO__ = translateTo
  window.__POE_RESET_TRANSLATE__ = resetTranslation
  window.__POE_GET_CURRENT_LANG__ = readGoogTrans
  window.googleTranslateElementInit = startWidget

  attempt(resetOnce)
  // The page does not wait for a widget that may never answer.
  window.addEventListener('load', loadWidget)
})()
