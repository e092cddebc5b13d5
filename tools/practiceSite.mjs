import { chromium } from 'playwright-core'
import { preview } from 'vite'
import { appServerPlugin } from './appServerPlugin.mjs'
import { loadModules } from './loadModules.mjs'
import { ensureChromium, projectDir, runPackage } from './setup.mjs'

/** Builds the application and serves it with practice data to a browser, to take pictures of it. */
export async function openPracticeSite() {
  if (!runPackage('vite', ['build', '--logLevel', 'warn'])) process.exit(1)
  const { BASE_PATH, createAppServer, SCREENS, addressOf, screenWalk, usedPhone } =
    await loadModules('/app-server/appServer.ts', '/e2e/screens.ts', '/e2e/screenWalk.ts')
  const server = createAppServer({ practice: true })
  const site = await preview({
    root: projectDir,
    plugins: [appServerPlugin(BASE_PATH, server)],
    preview: { host: '127.0.0.1', port: 0 },
  })
  const url = site.resolvedUrls?.local[0] ?? ''
  const browser = await chromium.launch({ executablePath: ensureChromium() })

  /** @type {{ name: string, username: string, address: string }[]} */
  const screens = SCREENS.map((/** @type {object} */ screen) => ({
    ...screen,
    address: addressOf(screen, server.state),
  }))

  /**
   * A phone of its own on which somebody has signed in.
   * @param {string} username
   * @param {{ lang?: string } & import('playwright-core').BrowserContextOptions} options
   */
  async function phoneOf(username, { lang, ...options }) {
    const page = await browser.newPage({
      hasTouch: true,
      reducedMotion: 'reduce',
      serviceWorkers: 'block',
      storageState: usedPhone(url, lang),
      ...options,
    })
    page.setDefaultTimeout(90_000)
    // It is not offered to install what is installed.
    await page.addInitScript('globalThis.__POE_PWA_BUILD = true')
    /** @type {ReturnType<typeof import('../e2e/screenWalk').screenWalk>} */
    const walk = screenWalk(page)
    await page.goto(url)
    await walk.signIn(username)
    return { page, ...walk }
  }

  async function close() {
    await browser.close()
    await site.close()
  }

  return { url, browser, screens, phoneOf, close }
}

/**
 * A picture as an element of a page that lays several out.
 * @param {Buffer} picture
 */
export const imageOf = picture => `<img src="data:image/png;base64,${picture.toString('base64')}">`
