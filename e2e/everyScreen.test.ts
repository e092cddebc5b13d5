import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { seriousFindings } from './accessibility'
import { SMALL_PHONE, useApp } from './app'
import { addressOf, SCREENS } from './screens'
import { screenWalk, usedPhone } from './screenWalk'

const app = useApp({ practice: true })

/** For all screens of one account, on a machine that has much else to do. */
const TEST_MS = 15 * 60_000
/** Buttons such as a list's rows have a short name of fixed wording, and show more than it. */
const FIXED_NAMES = ['label-content-name-mismatch']
/** Some makers give their phones wider letters than the usual ones. */
const WIDE_LETTERS = ":root { --font: Verdana, 'DejaVu Sans', sans-serif }"

/** The texts that reach over the edge of the phone; what is swiped or ends in "…" may. */
function overTheEdge(page: Page) {
  return page.evaluate(() => {
    function isHeldIn(part: Element | null): boolean {
      if (!part) return false
      if (part.matches('.tab-strip, .chip-strip, .scroll-x, .visually-hidden')) return true
      return getComputedStyle(part).textOverflow === 'ellipsis' || isHeldIn(part.parentElement)
    }
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    const texts: string[] = []
    while (walker.nextNode()) {
      const { parentElement, textContent } = walker.currentNode
      if (!textContent?.trim() || !parentElement?.checkVisibility()) continue
      range.selectNode(walker.currentNode)
      const { left, right } = range.getBoundingClientRect()
      if ((left < 0 || right > innerWidth) && !isHeldIn(parentElement)) texts.push(textContent)
    }
    return texts
  })
}

/** The texts that wait for the outside translation. */
function untranslated(page: Page) {
  return page.evaluate(() => {
    const queue: { key: string }[] = JSON.parse(localStorage.getItem('qw_poe_t_queue') ?? '[]')
    return queue.map(({ key }) => key)
  })
}

/** What is wrong with the screens of an account in one language. */
async function faultsOf(username: string, lang: string) {
  const page = await app.open({
    viewport: SMALL_PHONE,
    reducedMotion: 'reduce',
    serviceWorkers: 'block',
    storageState: usedPhone(app.url, lang),
  })
  page.setDefaultTimeout(90_000)
  const isOutside = (url: URL) => url.origin !== new URL(app.url).origin
  await page.route(isOutside, route => route.abort())
  const walk = screenWalk(page)
  const faults: string[] = []
  const lacking = new Set<string>()

  async function inspect(name: string) {
    // Roles, names and colours are the same in every language.
    const findings = lang === 'fr' ? await seriousFindings(page, FIXED_NAMES) : []
    const cut = (await overTheEdge(page)).map(text => `"${text}" is cut`)
    const english = (await untranslated(page)).filter(text => !lacking.has(text))
    for (const text of english) lacking.add(text)
    const all = [...findings, ...cut, ...english.map(text => `"${text}" is not translated`)]
    faults.push(...all.map(fault => `${name} (${lang}): ${fault}`))
  }

  await page.addStyleTag({ content: WIDE_LETTERS })
  await page.getByRole('dialog').waitFor()
  await inspect('sign-in')
  await walk.signIn(username)
  await walk.open('/home')
  await page.locator('.home .screen__bar > button').first().click()
  await walk.settled()
  await inspect('home and menu')
  await page.keyboard.press('Control+k')
  await page.getByRole('listbox').waitFor()
  await inspect('command palette')
  await page.keyboard.press('Escape')
  for (const screen of SCREENS.filter(one => one.username === username)) {
    for await (const view of walk.views(addressOf(screen, app.server.state))) {
      await inspect(`${screen.name} ${view}`)
    }
  }
  return faults
}

test.each([...new Set(SCREENS.map(({ username }) => username))])(
  'the screens of "%s" are accessible, fit a small phone and speak French and Portuguese',
  async username => {
    const faults = await Promise.all(['fr', 'pt'].map(lang => faultsOf(username, lang)))
    expect(faults.flat()).toEqual([])
  },
  TEST_MS,
)
