/*
 * Installs the logger's hooks once for the whole run, then causes failures through the page, the
 * console, the network and a Vue component. The results are read from the queue in localStorage
 * and from spies on the saved console methods. Storage is emptied before each test and uploads are
 * made to fail, so the queue holds just what the current test logged.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import type { AppServer } from '../../../app-server/appServer'
import { connectAppServer } from '../../../app-server/testing'
import { consoleOutput } from './consoleOutput'
import { install } from './install'
import { readLogQueue } from './logQueue'

let server: AppServer
/**
 * The parse stands inside the render function, so it throws a SyntaxError when the app is mounted
 * and not when this file loads.
 */
const Broken = { name: 'Broken', render: () => h('p', JSON.parse('{')) }
const app = createApp(Broken)

beforeAll(() => {
  server = connectAppServer()
  install(app)
  // The second call has to return without effect: tests below compare whole lists of entries, and
  // a doubled listener would add to them.
  install(app)
})

beforeEach(() => {
  localStorage.clear()
  // The hook looks these methods up at the time of each call, so spies set after the installation
  // still catch what it writes.
  vi.spyOn(consoleOutput, 'error').mockImplementation(() => {})
  vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
  // An upload would take the entries away.
  server.fail('/client-logs', { status: 500 }, 100)
})

const call = (path: string) => fetch(globalThis.SERVER_URL + path)
/**
 * Joins the values of all keys, not just the queue's, so a secret left anywhere in localStorage is
 * found.
 */
const storedText = () => Object.values({ ...localStorage }).join('\n')

test('keys, pass tokens and findings in addresses never reach the phone’s storage', async () => {
  const translate = '/language/translate/v2?key=SECRET1&q=a'
  server.fail('/language', { status: 503 })
  await call(translate)
  server.fail('/language', { drop: true })
  await expect(call(translate)).rejects.toThrow('Failed to fetch')
  server.fail('/public', { drop: true })
  const pass = 'QVABCDEFGHJKMN.0123456789abcdef'
  await expect(call(`/public/self-screen/verify/${pass}`)).rejects.toThrow('Failed to fetch')
  const found = 'celsius=39.4&symptoms=fever,bleeding'
  location.hash = `#/PrimaryScreening?byHand=QVABCDEFGHJKMN&${found}`
  // The warning's text does not matter; logging it stores the page's address, which now carries
  // the findings.
  console.warn('shown')
  location.hash = `#/self-screening/scan?token=${pass}&${found}&from=primary`
  console.warn(`refused /verify/${pass}`)

  expect(storedText()).toContain('/language/translate/v2?key=[REDACTED]&q=[REDACTED]')
  const kept = 'celsius=[REDACTED]&symptoms=[REDACTED]'
  expect(storedText()).toContain(`?token=[REDACTED]&${kept}&from=primary`)
  // Looks for the raw values themselves. Of the pass, only the part after the dot must be gone.
  expect(storedText()).not.toMatch(/SECRET1|0123456789abcdef|39\.4|bleeding/)
})

// The three ids share one window: the first failure opens it, and the next two are seen as 2 and
// 3, so the entry ends with repeats 3 - 1 = 2.
test('server errors on one route fold into one entry, whichever record they are about', async () => {
  server.fail('/alerts', { status: 500, headers: { 'X-Request-Id': 'request-9' } }, 3)
  for (const id of [4, 17, 230]) {
    const response = await call(`/alerts/${id}/followups?page=1`)
    expect(response.status).toBe(500)
  }
  // Must add no entry of its own, as the list of others is expected to be empty.
  await call('/no-such-path')

  const [entry, ...others] = readLogQueue()
  expect(others).toEqual([])
  expect(entry).toMatchObject({ level: 'ERROR', source: 'fetch', correlation_id: 'request-9' })
  expect(JSON.parse(entry?.extra ?? '')).toMatchObject({ status: 500, method: 'GET', repeats: 2 })
})

test('the console’s errors and warnings are logged and still written', () => {
  // The last part has no JSON form, so it is described through String and shows up as the word
  // undefined.
  console.error('Save failed:', new TypeError('no id'), { store: 'alerts' }, undefined)
  console.warn('[CapgoUpdater] {"error":"network_error"}')
  // Falls into the window that the line before opened, so both lines reach the console but the
  // queue gets a single WARN entry.
  console.warn('[CapgoUpdater] {"error":"network_error"}')

  expect(consoleOutput.error).toHaveBeenCalledTimes(1)
  expect(consoleOutput.warn).toHaveBeenCalledTimes(2)
  expect(readLogQueue()).toMatchObject([
    {
      level: 'ERROR',
      message: 'Save failed: TypeError: no id {"store":"alerts"} undefined',
      source: 'console.error',
      error_name: 'TypeError',
    },
    { level: 'WARN', source: 'console.warn' },
  ])
})

test('a failure inside the logger reaches only the console', () => {
  // Building an entry needs this method for its time, so each attempt to log now throws inside the
  // logger.
  vi.spyOn(Date.prototype, 'toISOString').mockImplementation(() => {
    throw new Error('no clock')
  })
  console.warn('first')
  // The hook logs before it writes, which puts the internal error ahead of the warning that caused
  // it.
  expect(vi.mocked(consoleOutput.warn).mock.calls).toEqual([
    ['[clientLogger] internal error while logging:', 'no clock'],
    ['first'],
  ])
})

test('errors of the page, its elements, its promises and its components are logged', () => {
  const image = document.body.appendChild(document.createElement('img'))
  image.src = 'https://server.test/flag.png'
  // This event does not bubble, so on the window only a capturing listener can notice it.
  image.dispatchEvent(new Event('error'))
  window.dispatchEvent(new ErrorEvent('error', { message: 'Boom', lineno: 7 }))
  window.dispatchEvent(
    Object.assign(new Event('unhandledrejection'), { reason: { message: 'no' } }),
  )
  app.mount(document.createElement('div'))

  expect(readLogQueue()).toMatchObject([
    { level: 'WARN', message: 'Resource load failed: https://server.test/flag.png' },
    { level: 'ERROR', message: 'Boom', source: 'window', lineno: 7 },
    { level: 'ERROR', message: 'no', extra: '{"message":"no"}' },
    { level: 'ERROR', error_name: 'SyntaxError', extra: '{"component_name":"Broken"}' },
  ])
  // What is written to the console here must not be logged again: the list above has four entries
  // and no fifth.
  expect(consoleOutput.error).toHaveBeenCalledTimes(1)
})
