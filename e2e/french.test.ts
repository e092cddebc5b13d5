import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { files } from '../src/shell/language/data/fr'
import { goTo, openMenu, SMALL_PHONE, signIn, useApp } from './app'
import { screeningDesk } from './desks/screeningDesk'

const app = useApp()

const texts = new Map(Object.values(files).flatMap(file => Object.entries(file)))
/**
 * A text without a translation comes back in English, so a lookup never fails here; the step that
 * waits for it does, unless the page shows English too.
 */
const french = (english: string) => texts.get(english) ?? english

/** Sends texts away and puts others in their place, as the page's outside widget does. */
function outsideWidget() {
  // Reaches the page as source text, so it may use nothing from this module.
  setInterval(() => {
    const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const texts: Node[] = []
    // Gathered before anything is replaced: a walker whose current node has been taken out of the
    // page finds no next one, and the walk would end early.
    while (walker.nextNode()) texts.push(walker.currentNode)
    for (const text of texts) {
      // Skipping `font` keeps the widget from sending its own replacements again every 50 ms. What
      // is marked `translate=no` is never sent.
      const isLeft = text.parentElement?.closest('[translate=no], font, script, style, template')
      if (isLeft || !text.textContent?.trim()) continue
      const translated = document.createElement('font')
      translated.textContent = text.textContent
      text.parentNode?.replaceChild(translated, text)
      // A plain text in `no-cors` mode goes out without a preflight, so the route sees the text
      // itself.
      void fetch('https://widget.test', { method: 'POST', mode: 'no-cors', body: text.textContent })
    }
  }, 50)
}

/** Signs in and chooses French as a user does; `sent` gathers what goes to the outside world. */
async function enterInFrench(username: string) {
  const page = await app.open()
  const sent: (string | null)[] = []
  const isOutside = (url: URL) => url.origin !== new URL(app.url).origin
  // Set before signing in, so that nothing outside is reached for real. The widget's own posts get
  // the script as their answer too, which does no harm, since `fetch` does not run it. Requests
  // without a body leave null in `sent`.
  await page.context().route(isOutside, route => {
    sent.push(route.request().postData())
    return route.fulfill({ contentType: 'text/javascript', body: `(${outsideWidget})()` })
  })
  await signIn(page, username)
  await goTo(page, '/home')
  await openMenu(page)
  // Choosing a language loads the page anew, and the wait must stand before the click that causes
  // it.
  const reloaded = page.waitForEvent('load')
  await page.getByRole('button', { name: 'Français' }).click()
  await reloaded
  await page
    .getByRole('button', { name: french('Open the menu') })
    .first()
    .waitFor()
  return { page, sent }
}

/** The texts that the dictionary lacks. */
function untranslated(page: Page) {
  return page.evaluate(() => localStorage.getItem('qw_poe_t_queue'))
}

/**
 * An English text that is also the French for something cannot be told from a translation, so
 * `leftInEnglish` does not search for it.
 */
const frenchTexts = new Set(texts.values())

/** What stands there in English, though the dictionary has it in French. */
function leftInEnglish(page: Page) {
  return page.locator('ion-app').evaluate(
    (root, known) => {
      const shown = [...root.querySelectorAll('*')].filter(part => part.checkVisibility())
      // Takes only the text nodes directly under each element; with `textContent` a text would
      // come up again for every element around it.
      const words = shown.flatMap(part => [
        ...[...part.childNodes].filter(node => node instanceof Text).map(node => node.data),
        ...['aria-label', 'placeholder'].map(name => part.getAttribute(name) ?? ''),
      ])
      // Labels may be joined by dots: "Saved · referred" is looked up as "Saved" and as
      // "referred".
      return words.flatMap(text => text.split(' · ')).filter(text => known.includes(text.trim()))
    },
    [...texts.keys()].filter(text => !frenchTexts.has(text)),
  )
}

test('home fits a small phone in French at twice the size of text', async () => {
  const { page } = await enterInFrench('post')
  await page.setViewportSize(SMALL_PHONE)
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  await page.locator('.week-card').waitFor()
  // Counts a part as cut when it comes within 4 pixels of the right edge: in a window 320 wide,
  // anything that ends beyond 316. The insides of drawings are left out.
  const cut = await page
    .locator('.home .column *:not(svg *)')
    .evaluateAll(parts =>
      parts
        .filter(part => part.getBoundingClientRect().right > innerWidth - 4)
        .map(part => part.textContent),
    )
  expect(cut).toEqual([])
})

test('the capture speaks French, and its travellers stay out of a translation of the page', async () => {
  const { page, sent } = await enterInFrench('screener')
  await goTo(page, '/PrimaryScreening')
  // The desk is given `french`, so names are passed to it in English, while `read` gets its text
  // in French or as a pattern.
  const { field, choice, read, press, enterTraveller, comeFrom } = screeningDesk(page, french)
  const english: string[] = []
  // Only gathers, so that one run tells of the leftovers of all steps; the check comes at the end.
  const look = async () => english.push(...(await leftInEnglish(page)))

  await look()
  await choice('→ Entry').click()
  await enterTraveller('GRACE OKELLO', 'Female')
  await look()
  await comeFrom('tanz')
  await press('Nowhere else', 'On foot', 'Symptomatic', 'WHO list')
  await field('Temperature value').fill('39.2')
  await look()
  await press('Save and refer')
  await look()
  await field('Phone').fill('0970 123 456')
  await field('Address in Kavelia').fill('Plot 5, Market Road')
  await press('Save and refer')
  await read(french('Saved · referred'))
  await look()
  await press('Next traveller')
  await read(/GRACE OKELLO/)
  await press('Void')
  await page.locator('ion-modal.show-modal').getByText(french('Void Record')).waitFor()
  await look()
  await press('Cancel')
  await page.locator('ion-modal.show-modal').waitFor({ state: 'hidden' })

  for (const tab of ['Records', 'Referrals']) {
    await page.getByRole('tab', { name: french(tab) }).click()
    await page.getByRole('button', { name: /^GRACE OKELLO/ }).click()
    await page.locator('ion-modal').getByText('GRACE OKELLO', { exact: true }).waitFor()
    await look()
    if (tab === 'Referrals') await read(/^Symptômes constatés\. .* FEMME\. .* GRACE OKELLO\./)
    await press('Close')
    await page.locator('ion-modal.show-modal').waitFor({ state: 'hidden' })
  }
  expect(english).toEqual([])
  expect(await untranslated(page)).toBeNull()
  // Shows that the widget was at work. Without this the next check would also pass if nothing had
  // been sent at all.
  expect(sent).toContain(french('Home'))
  expect(sent.filter(text => text?.match(/OKELLO|0970|Plot 5|39[.,]2/))).toEqual([])
})
