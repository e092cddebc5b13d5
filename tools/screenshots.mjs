// `node tools/screenshots.mjs`: the README's strip of screens, taken from a build with practice data.
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { preview } from 'vite'
import { appServerPlugin } from './appServerPlugin.mjs'
import { loadModules } from './loadModules.mjs'
import { ensureChromium, projectDir, runPackage } from './setup.mjs'

const PHONE = { width: 390, height: 844 }
const GAP_PX = 24
const STRIP_FILE = join(projectDir, 'docs', 'screens.webp')

if (!runPackage('vite', ['build', '--logLevel', 'warn'])) process.exit(1)

const { BASE_PATH, createAppServer, PRACTICE_PASSWORD, travellerNamed, ...shell } =
  await loadModules(
    '/app-server/appServer.ts',
    '/app-server/accounts.ts',
    '/app-server/practice/namedTravellers.ts',
    '/src/shell/capabilities.ts',
    '/src/shell/tours/welcomeTour.ts',
  )
const server = createAppServer({ practice: true })
const { referral } = travellerNamed(server.state, 'Wanjiku Gathoni')
const { alert } = travellerNamed(server.state, 'Marceline Tshibanda')

const SHOTS = [
  { username: 'post', address: '/home' },
  { username: 'secondary', address: '/NotificationsCenter' },
  { username: 'secondary', address: `/secondary-screening/${referral.client_uuid}` },
  { username: 'pheoc', address: `/alerts/${alert.id}/war-room` },
  { username: 'national', address: '/screening-dashboard' },
]

const site = await preview({
  root: projectDir,
  plugins: [appServerPlugin(BASE_PATH, server)],
  preview: { host: '127.0.0.1', port: 0 },
})
const browser = await chromium.launch({ executablePath: ensureChromium() })

/** @param {{ username: string, address: string }} shot */
async function photograph({ username, address }) {
  const page = await browser.newPage({ viewport: PHONE, deviceScaleFactor: 2, hasTouch: true })
  // As on a phone that has been in use: no tour, and no offer to install.
  await page.addInitScript(`
    globalThis.__POE_PWA_BUILD = true
    localStorage.setItem('${shell.CAPABILITY_KEYS.TOUR_SEEN}', '${shell.TOUR_VERSION}')`)
  await page.goto(site.resolvedUrls?.local[0] ?? '')
  await page.getByLabel('Username or email').fill(username)
  await page.getByLabel('Password', { exact: true }).fill(PRACTICE_PASSWORD)
  await page.keyboard.press('Enter')
  await page.waitForURL('**/#/welcome')
  await page.evaluate(`location.hash = '${address}'`)
  await page.waitForTimeout(4000)
  const picture = await page.screenshot()
  await page.close()
  return picture.toString('base64')
}

/** @param {string[]} pictures */
async function layOutStrip(pictures) {
  const width = pictures.length * (PHONE.width + GAP_PX) + GAP_PX
  const viewport = { width, height: PHONE.height + 2 * GAP_PX }
  const page = await browser.newPage({ viewport, deviceScaleFactor: 1.25 })
  await page.setContent(`
    <style>
      body { display: flex; gap: ${GAP_PX}px; margin: ${GAP_PX}px; background: #dfe6ec }
      img { width: ${PHONE.width}px; border-radius: 24px; box-shadow: 0 4px 16px #0003 }
    </style>
    ${pictures.map(picture => `<img src="data:image/png;base64,${picture}">`).join('')}`)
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
for (const shot of SHOTS) pictures.push(await photograph(shot))
const strip = await layOutStrip(pictures)
writeFileSync(STRIP_FILE, strip)
console.log(`${STRIP_FILE}: ${Math.round(strip.length / 1000)} KB`)

await browser.close()
await site.close()
