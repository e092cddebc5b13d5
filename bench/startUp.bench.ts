/*
 * Measures what a start of the application costs: the compressed size of the files behind the home
 * page, the time until that page can be used, and the time to set the reference tables. The size
 * is taken from one reload at full speed; only then is the processor slowed for the timed reloads.
 */
import { gzipSync } from 'node:zlib'
import type { Page, Response } from 'playwright-core'
import { test } from 'vitest'
import { goTo, signIn, useApp } from '../e2e/app'
import { report, slowDown, useBrowser } from './harness'
import type { ReferenceFigures } from './referenceTables.page'

const app = useApp()
const runInBrowser = useBrowser()

/** Milliseconds from the start of the page until its next action can be pressed. */
async function startHome(page: Page) {
  await page.reload()
  await page.getByRole('button', { name: 'Start screening' }).filter({ visible: true }).waitFor()
  // The page's clock starts anew with each load, so its reading now is the time since this reload
  // began.
  return page.evaluate(() => performance.now())
}

test('start-up', async () => {
  const page = await app.open({ serviceWorkers: 'block' })
  await signIn(page, 'screener')
  await goTo(page, '/home')

  const loaded: Promise<Buffer>[] = []
  const keepFile = (response: Response) => {
    // Answers of the API are data, not files of the application.
    if (!response.url().includes('/api/')) loaded.push(response.body())
  }
  page.on('response', keepFile)
  // Requests that pass through here come whole, and not as unchanged since the last load.
  await page.route('**', route => route.continue())
  await startHome(page)
  // Without this the timed starts below would also fetch every file whole.
  await page.unroute('**')
  page.off('response', keepFile)
  // Each file is compressed on its own, as it would be sent. The bodies are awaited before the
  // next reload, which could discard them.
  const bytes = (await Promise.all(loaded)).reduce((sum, body) => sum + gzipSync(body).length, 0)
  report('The files loaded to show the home page, compressed', bytes / 1000, 'KB', 260)

  await slowDown(page)
  const starts: number[] = []
  for (let round = 0; round < 5; round += 1) starts.push(await startHome(page))
  // Of five sorted times, index 2 is the middle one, so a single slow start does not move the
  // result.
  const median = starts.sort((a, b) => a - b)[2] ?? 0
  report('The home page ready, processor slowed 4 times, after', median, 'ms', 1000)
})

test('reference tables', async () => {
  const { setMs } = await runInBrowser<ReferenceFigures>('/bench/referenceTables.page.ts', {
    slow: true,
  })
  report('Countries and points of entry set at start-up, slowed 4 times', setMs, 'ms', 30)
})
