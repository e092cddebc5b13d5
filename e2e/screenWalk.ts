import type { Page, Request } from 'playwright-core'
import { PRACTICE_PASSWORD } from '../app-server/accounts'
import { CAPABILITY_KEYS } from '../src/shell/capabilities'
import { TOUR_VERSION } from '../src/shell/tours/welcomeTour'

const QUIET_MS = 200
const PATIENCE_MS = 90_000
export const FRONT = 'ion-router-outlet > .ion-page:not(.ion-page-hidden, .ion-page-invisible)'
const LOADING = '.skeleton, .busy-bar, .turning, [aria-busy=true], .ion-page-invisible'

/** What a phone that has been in use keeps: its language, and that it has shown its tour. */
export function usedPhone(url: string, lang = 'en') {
  const localStorage = [
    { name: CAPABILITY_KEYS.TOUR_SEEN, value: TOUR_VERSION },
    { name: 'sc_display_lang', value: lang },
  ]
  return { cookies: [], origins: [{ origin: new URL(url).origin, localStorage }] }
}

/** Goes from screen to screen in any language, and waits on each until there is all to see. */
export function screenWalk(page: Page) {
  const unanswered = new Set<Request>()
  page.on('request', request => unanswered.add(request))
  page.on('requestfinished', request => unanswered.delete(request))
  page.on('requestfailed', request => unanswered.delete(request))

  /** What the page says; null while something is on its way. */
  async function loadedText() {
    if (unanswered.size > 0) return null
    return page.evaluate(loading => {
      const isLoading = [...document.querySelectorAll(loading)].some(part => part.checkVisibility())
      return isLoading ? null : document.body.textContent
    }, LOADING)
  }

  async function settled() {
    const deadline = Date.now() + PATIENCE_MS
    while (Date.now() < deadline) {
      const before = await loadedText()
      await page.waitForTimeout(QUIET_MS)
      if (before !== null && before === (await loadedText())) return
    }
    throw new Error(`${page.url()} does not come to rest`)
  }

  async function signIn(username: string) {
    await page.locator('[autocomplete=username]').fill(username)
    await page.locator('[autocomplete=current-password]').fill(PRACTICE_PASSWORD)
    await page.keyboard.press('Enter')
    await page.waitForURL('**/#/welcome')
    await settled()
  }

  async function open(address: string) {
    await page.evaluate(`location.hash = '${address}'`)
    await page.waitForURL(url => url.hash.startsWith(`#${address}`))
    await settled()
  }

  /** Opens a screen and then each of its tabs, and gives their numbers: 1 for the screen itself. */
  async function* views(address: string) {
    await open(address)
    yield 1
    const tabs = page.locator(FRONT).getByRole('tablist').first().getByRole('tab')
    const chosen = await tabs.evaluateAll(all => all.map(tab => tab.ariaSelected === 'true'))
    const others = [...chosen.keys()].filter(place => !chosen[place])
    for (const [count, place] of others.entries()) {
      await tabs.nth(place).click()
      await settled()
      yield count + 2
    }
  }

  return { settled, signIn, open, views }
}
