// `node tools/screenshots.mjs`: the README's strip of screens, taken from a build with practice data.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { imageOf, openPracticeSite } from './practiceSite.mjs'
import { projectDir } from './setup.mjs'

/**
 * Sizes both the phone's viewport and each picture's place in the strip, so changing it here keeps
 * the two in step.
 */
const PHONE = { width: 390, height: 844 }
const GAP_PX = 24
const STRIP_FILE = join(projectDir, 'docs', 'screens.webp')
const SHOWN = ['home', 'referral queue', 'case form', 'war room', 'dashboard']

const site = await openPracticeSite()

/** @param {{ username: string, address: string }} screen */
async function photograph({ username, address }) {
  // At factor 2 the screenshot is 780 by 1688 pixels; the strip shows it 390 CSS pixels wide.
  const { page, open } = await site.phoneOf(username, { viewport: PHONE, deviceScaleFactor: 2 })
  await open(address)
  const picture = await page.screenshot()
  await page.close()
  return picture
}

/** @param {Buffer[]} pictures */
async function layOutStrip(pictures) {
  // One gap before each picture and one after the last: five pictures give 5 * (390 + 24) + 24 =
  // 2094.
  const width = pictures.length * (PHONE.width + GAP_PX) + GAP_PX
  const viewport = { width, height: PHONE.height + 2 * GAP_PX }
  const page = await site.browser.newPage({ viewport, deviceScaleFactor: 1.25 })
  await page.setContent(`
    <style>
      body { display: flex; gap: ${GAP_PX}px; margin: ${GAP_PX}px; background: #dfe6ec }
      img { width: ${PHONE.width}px; border-radius: 24px; box-shadow: 0 4px 16px #0003 }
    </style>
    ${pictures.map(imageOf).join('')}`)
  // Playwright's own screenshot writes only PNG or JPEG, so WebP has to come from Chromium's
  // DevTools protocol, which returns it as base64 text.
  const session = await page.context().newCDPSession(page)
  const clip = { x: 0, y: 0, ...viewport, scale: 1.25 }
  const { data } = await session.send('Page.captureScreenshot', {
    format: 'webp',
    quality: 88,
    clip,
  })
  return Buffer.from(data, 'base64')
}

const pictures = []
for (const screen of site.screens) {
  // The strip follows the order of site.screens, not of SHOWN; a name in SHOWN that matches no
  // screen is passed over silently.
  if (SHOWN.includes(screen.name)) pictures.push(await photograph(screen))
}
const strip = await layOutStrip(pictures)
writeFileSync(STRIP_FILE, strip)
console.log(`${STRIP_FILE}: ${Math.round(strip.length / 1000)} KB`)

await site.close()
