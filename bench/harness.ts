import { chromium, type Page } from 'playwright-core'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { BASE_PATH, createAppServer } from '../app-server/appServer'
import { appServerPlugin } from '../tools/appServerPlugin.mjs'
import { ensureChromium, projectDir } from '../tools/setup.mjs'

/** Prints one figure beside its aim. Benchmarks tell; they fail nothing. */
export function report(what: string, figure: number, unit: string, aim: number) {
  const verdict = figure <= aim ? 'reached' : 'MISSED'
  console.log(`${what}: ${figure.toFixed(2)} ${unit} (aim: at most ${aim}, ${verdict})`)
}

/** A cheap phone's processor: four times slower than this machine's. */
export async function slowDown(page: Page) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}

/**
 * Runs modules of the project in a real browser. A module's default export is given the `input`,
 * does the measuring there and returns plain figures.
 */
export function useBrowser() {
  let vite: ViteDevServer
  let browser: Awaited<ReturnType<typeof chromium.launch>>

  beforeAll(async () => {
    vite = await createServer({
      root: projectDir,
      plugins: [appServerPlugin(BASE_PATH, createAppServer())],
      server: { port: 0, host: '127.0.0.1', watch: null },
    })
    await vite.listen()
    browser = await chromium.launch({
      executablePath: ensureChromium(),
      args: ['--js-flags=--expose-gc'],
    })
  })
  afterAll(async () => {
    await browser.close()
    await vite.close()
  })

  return async function runInBrowser<Figures>(
    modulePath: string,
    { slow = false, input = null }: { slow?: boolean; input?: unknown } = {},
  ): Promise<Figures> {
    const context = await browser.newContext()
    const page = await context.newPage()
    const blank = new URL('blank', vite.resolvedUrls?.local[0]).href
    await page.route(blank, route => route.fulfill({ contentType: 'text/html', body: '' }))
    await page.goto(blank)
    if (slow) await slowDown(page)
    // As a text: the test runner would rewrite an import that stands in a function.
    const figures = await page.evaluate<Figures>(
      `import(${JSON.stringify(modulePath)}).then(module => module.default(${JSON.stringify(input)}))`,
    )
    await context.close()
    return figures
  }
}
