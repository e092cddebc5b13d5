// @vitest-environment node
import { expect, it } from 'vitest'
import {
  handlingOf,
  isApplication,
  isDeadEnd,
  isStartPage,
  isStorableShell,
  shellAssets,
} from './shellFiles'

/**
 * The worker's scope in most cases, the whole site; SUB_PATH narrows it to "/app/".
 */
const ROOT = new URL('https://border.example/')
const SUB_PATH = new URL('https://border.example/app/')

// Only the path is judged, whatever its case: ".JS" is a file and "?v=2" does not matter. The
// bootstrap call has no file ending, so it stays with the browser.
it.each([
  ['GET', 'navigate', '/', 'page'],
  ['GET', 'navigate', '/welcome/apps.html', 'page'],
  ['GET', 'cors', '/assets/index-1a2b.JS', 'file'],
  ['GET', 'no-cors', '/emblem.svg?v=2', 'file'],
  ['GET', 'cors', '/staging/api/bootstrap', 'browser'],
  ['POST', 'cors', '/assets/index-1a2b.js', 'browser'],
  ['GET', 'cors', 'https://elsewhere.example/index.js', 'browser'],
] as const)('leaves %s (%s) %s to the %s', (method, mode, path, handling) => {
  expect(handlingOf({ method, mode, url: new URL(path, ROOT).href }, ROOT)).toBe(handling)
})

it('stays within its part of the site', () => {
  const request = { method: 'GET', mode: 'navigate' } as const
  expect(handlingOf({ ...request, url: `${SUB_PATH}` }, SUB_PATH)).toBe('page')
  // The origin fits, but "/other/" does not start with "/app/".
  expect(handlingOf({ ...request, url: `${ROOT}other/` }, SUB_PATH)).toBe('browser')
})

it('takes nothing but its own start page for the application', () => {
  const paths = ['', '?source=poster', 'index.html', 'welcome/apps.html', 'apks/latest.apk']
  const taken = paths.filter(path => isStartPage(`${ROOT}${path}`, ROOT))
  expect(taken).toEqual(['', '?source=poster', 'index.html'])

  // The cases below change one property each, so a failure points at one condition.
  const answer = { status: 200, type: 'basic', redirected: false } as const
  expect(isStorableShell(answer)).toBe(true)
  expect(isStorableShell({ ...answer, redirected: true })).toBe(false)
  expect(isStorableShell({ ...answer, type: 'cors' })).toBe(false)
  expect(isStorableShell({ ...answer, status: 503 })).toBe(false)
})

// An id counts only after white space, so "data-id" makes no application. A redirection needs
// "url=": neither "url(" in a style nor a refresh without an address is a way on.
it.each([
  ['<body><div id="app"><div class="splash"></div></div>', 'application'],
  ['<div class=page id=app>', 'application'],
  ['<h1 class="app" data-id="app">Back at nine</h1>', 'dead end'],
  ['<style>h1 { background: url(/x.png) }</style><h1>Back at nine</h1>', 'dead end'],
  ['<meta http-equiv="refresh" content="60"><h1>Back at nine</h1>', 'dead end'],
  ['<meta http-equiv="refresh" content="0; url=/login">', 'way on'],
  ['<form action="/login"><input name="user"></form>', 'way on'],
  ['<a href="/login">Sign in</a>', 'way on'],
])('takes %s for an %s', (html, kind) => {
  // The order matters: the first row has no link, form or script, so it would also pass for a dead
  // end.
  const found = isApplication(html) ? 'application' : isDeadEnd(html) ? 'dead end' : 'way on'
  expect(found).toBe(kind)
})

it('finds the files that a start page names, each once', () => {
  const html = `
    <link rel="icon" href='/app/emblem.svg'><link rel="manifest" href="manifest.webmanifest">
    <script type="module" src="/app/assets/index.js"></script>
    <template><link href="/app/assets/index.js"><link href="./assets/Home.css"></template>
    <img src="/app/photo.png?size=2"><a href="#top"></a><a href="/app/help"></a>
    <img data-src="/app/later.png"><img src="/outside.png">
    <script src="https://elsewhere.example/app/widget.js"></script><img src="https://[.png">`
  // The order is that of first mention; index.js is named twice and kept once.
  expect(shellAssets(html, SUB_PATH)).toEqual([
    '/app/emblem.svg',
    '/app/manifest.webmanifest',
    '/app/assets/index.js',
    '/app/assets/Home.css',
  ])
})
