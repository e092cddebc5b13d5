import { setTimeout } from 'node:timers/promises'
import { type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { preview } from 'vite'
import { afterAll, afterEach, beforeAll, expect, inject } from 'vitest'
import { PRACTICE_PASSWORD } from '../app-server/accounts'
import { type AppServer, BASE_PATH, createAppServer } from '../app-server/appServer'
import type { FaultyServer } from '../app-server/faults'
import { MINUTE_MS, serverDay, startOfDay } from '../app-server/time'
import { createUpdateService } from '../app-server/updateService'
import { buildSettings } from '../src/buildSettings'
import { appServerPlugin, UPDATE_SERVICE_PATH } from '../tools/appServerPlugin.mjs'
import { ensureChromium, projectDir } from '../tools/setup.mjs'
import { usedPhone } from './screenWalk'

export const PHONE = { width: 390, height: 844 }
export const SMALL_PHONE = { width: 360, height: 640 }

/** More than a file of tests takes on a busy machine. */
const LONGEST_FILE_MS = 5 * MINUTE_MS

/**
 * For files that count one day's travellers, before their server is made: shortly before the
 * server's midnight they wait for the new day.
 */
export async function withinOneDay() {
  const untilMidnightMs = startOfDay(serverDay() + 1) - Date.now()
  if (untilMidnightMs < LONGEST_FILE_MS) await setTimeout(untilMidnightMs)
}

export interface RunningApp {
  readonly url: string
  /** The stand-in server behind the application: its state, requests and planned faults. */
  readonly server: AppServer
  readonly updateService: FaultyServer
  /** A fresh browser profile on the application; any console error fails the test. */
  open(options?: BrowserContextOptions): Promise<Page>
  /** Ends the site and the stand-in server, as a lost network does for good. */
  stop(): Promise<void>
}

function isExpected(message: string) {
  // The browser itself reports every refused or broken request; the tests cause these on purpose.
  return message.startsWith('Failed to load resource')
}

/** The server of `npm start`, on any free port. */
function serveBuilt(server: AppServer, updateService: FaultyServer, outDir: string) {
  return preview({
    root: projectDir,
    configFile: false,
    logLevel: 'warn',
    build: { outDir },
    preview: { host: '127.0.0.1', port: 0 },
    plugins: [
      appServerPlugin(BASE_PATH, server),
      appServerPlugin(UPDATE_SERVICE_PATH, updateService),
    ],
  })
}

interface AppOptions {
  /** The server begins with the practice world instead of empty tables. */
  practice?: boolean
  /** The folder to serve in place of the common build. */
  root?: () => string
}

/** While a screen comes in it is only transparent, and its buttons would pass for those that show. */
function hideComingScreens() {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('.ion-page-invisible { visibility: hidden }')
  document.adoptedStyleSheets.push(sheet)
}

/** Serves the built application with a server of its own for one test file. */
export function useApp({ practice, root = () => inject('builtApp') }: AppOptions = {}): RunningApp {
  const server = createAppServer({ practice })
  const updateService = createUpdateService(UPDATE_SERVICE_PATH)
  const errors: string[] = []
  let site: Awaited<ReturnType<typeof serveBuilt>>
  let url = ''
  let browser: Awaited<ReturnType<typeof chromium.launch>>

  beforeAll(async () => {
    site = await serveBuilt(server, updateService, root())
    url = site.resolvedUrls?.local[0] ?? ''
    browser = await chromium.launch({ executablePath: ensureChromium() })
  })
  afterEach(async () => {
    await Promise.all(browser.contexts().map(context => context.close()))
    server.recover()
    updateService.recover()
    expect(errors.splice(0)).toEqual([])
  })
  afterAll(async () => {
    await browser.close()
    await site.close()
  })

  return {
    server,
    updateService,
    get url() {
      return url
    },
    async open(options = {}) {
      const context = await browser.newContext({
        viewport: PHONE,
        hasTouch: true,
        timezoneId: buildSettings.timeZone,
        storageState: usedPhone(url),
        ...options,
      })
      context.setDefaultTimeout(15_000)
      await context.addInitScript(hideComingScreens)
      const page = await context.newPage()
      page.on('pageerror', error => errors.push(String(error)))
      page.on('console', message => {
        if (message.type() === 'error' && !isExpected(message.text())) errors.push(message.text())
      })
      await page.goto(url)
      return page
    },
    stop: () => site.close(),
  }
}

/** Signs in through the form, as an officer would, up to the welcome guide that opens then. */
export async function signIn(page: Page, username: string, password = PRACTICE_PASSWORD) {
  await page.getByLabel('Username or email').fill(username)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in' }).click()
  await page.getByRole('dialog', { name: 'Sign in to continue' }).waitFor({ state: 'detached' })
  await page.waitForURL('**/#/welcome')
}

/** Opens a screen by its address, as a link or the address bar would. */
export async function goTo(page: Page, path: string) {
  await page.evaluate(hash => {
    location.hash = hash
  }, path)
}

/**
 * Waits until the browser opens every screen by itself, as every phone in use does. A worker that is
 * ready answers for an open page only a moment later.
 */
export async function untilKept(page: Page) {
  await page.waitForFunction(() => navigator.serviceWorker.controller)
}

export async function goOffline(page: Page) {
  await untilKept(page)
  await page.context().setOffline(true)
}

/** Opens the menu from the home page, also while the screen before it still shows its own button. */
export async function openMenu(page: Page) {
  await page.locator('.ion-page.home').getByRole('button', { name: 'Open the menu' }).click()
  await page.getByRole('navigation').getByRole('button', { name: 'Sign out' }).waitFor()
}

/** Starts the application anew from the home page; sooner, it would come back on the screen before. */
export async function restartAtHome(page: Page) {
  await goTo(page, '/home')
  await page.locator('.ion-page.home').waitFor()
  await page.reload()
}
