/// <reference lib="webworker" />
import {
  handlingOf,
  isApplication,
  isDeadEnd,
  isReaderFile,
  isStartPage,
  isStorableFile,
  isStorableShell,
  shellAssets,
  shellPath,
  VERSION,
} from './shellFiles'

declare const self: ServiceWorkerGlobalScope

const SCOPE = new URL(self.registration.scope)
const SHELL = shellPath(SCOPE)

const PATIENCE_MS = 4_000

/** The answer to the page does not wait for what is kept, and does not fail with it. */
const ignoreFailure = () => {}

self.addEventListener('install', event => {
  void self.skipWaiting()
  event.waitUntil(fetchShell().catch(ignoreFailure))
})

self.addEventListener('activate', event => {
  event.waitUntil(deleteOtherCaches().then(() => self.clients.claim()))
  void keepReaderFiles()
})

self.addEventListener('fetch', event => {
  const handling = handlingOf(event.request, SCOPE)
  if (handling === 'page') event.respondWith(answerPage(event))
  if (handling === 'file') event.respondWith(answerFile(event))
  // Only an event keeps the worker alive, and installing or activating must not wait for these.
  event.waitUntil(keepReaderFiles())
})

async function fetchShell() {
  const response = await fetch(SCOPE.pathname, { cache: 'reload' })
  if (!isStorableShell(response)) return
  const html = await response.clone().text()
  if (isApplication(html)) await keepShell(response, html)
}

/**
 * Keeps a start page with the files it needs; false when one of them is missing. An earlier page
 * then stays: it still has its files and opens, the new one would not.
 */
async function keepShell(response: Response, html: string) {
  const cache = await caches.open(VERSION)
  const paths = shellAssets(html, SCOPE)
  const isComplete = await keepFiles(
    cache,
    paths.filter(path => !isReaderFile(path)),
  )
  if (isComplete || !(await matchIn(cache, SHELL))) await cache.put(SHELL, response)
  areReadersKept = false
  return isComplete
}

let areReadersKept = false
let keepingReaders: Promise<void> | undefined

/** Fetches the reader files of the kept start page; what fails is tried with the next request. */
async function keepReaderFiles() {
  if (areReadersKept || !navigator.onLine) return
  keepingReaders ??= fetchReaderFiles().catch(ignoreFailure)
  await keepingReaders
  keepingReaders = undefined
}

async function fetchReaderFiles() {
  const cache = await caches.open(VERSION)
  const shell = await matchIn(cache, SHELL)
  if (!shell) return
  const paths = shellAssets(await shell.text(), SCOPE).filter(isReaderFile)
  areReadersKept = await keepFiles(cache, paths)
}

/** Fetches the files that are not kept yet; false when one of them is still missing. */
async function keepFiles(cache: Cache, paths: string[]) {
  const outcomes = await Promise.allSettled(
    paths.map(async path => {
      if (await matchIn(cache, path)) return
      const response = await fetch(path)
      if (!isStorableFile(response)) throw new Error(`No file at ${path}`)
      await cache.put(path, response)
    }),
  )
  return outcomes.every(({ status }) => status === 'fulfilled')
}

async function deleteOtherCaches() {
  const names = await caches.keys()
  await Promise.all(names.filter(name => name !== VERSION).map(name => caches.delete(name)))
}

/**
 * The network first, so that a new version comes with the next load; else the kept start page. A
 * connection that leads nowhere fails only after minutes, and a new version may take as long to
 * fetch: the start page does not wait for that.
 */
async function answerPage(event: FetchEvent) {
  const kept = (await findKept(SHELL)) ?? (await findKept(event.request))
  const isStart = isStartPage(event.request.url, SCOPE)
  const fresh = isStart ? fetchStartPage(event, kept) : fetch(event.request)
  if (!kept) return fresh
  const answer = fresh.catch(() => kept)
  event.waitUntil(answer)
  if (!isStart) return answer
  const patience = new Promise<Response>(resolve => setTimeout(resolve, PATIENCE_MS, kept))
  return Promise.race([answer, patience])
}

/** What the site answers, unless it keeps people from the application that would open without it. */
async function fetchStartPage(event: FetchEvent, kept: Response | undefined) {
  const response = await fetch(event.request)
  if (response.status >= 500) return kept ?? response
  if (!isStorableShell(response)) return response
  const html = await response.clone().text()
  if (!isApplication(html)) return (isDeadEnd(html) && kept) || response

  const keeping = keepShell(response.clone(), html)
  event.waitUntil(keeping.then(keepReaderFiles).catch(ignoreFailure))
  const isNew = kept && html !== (await kept.clone().text())
  return isNew && !(await keeping) ? kept : response
}

/** The same file serves the page, its scripts and its workers, whatever the site's `Vary` says. */
function matchIn(cache: Cache, request: RequestInfo) {
  return cache.match(request, { ignoreVary: true })
}

async function findKept(request: RequestInfo) {
  try {
    return await matchIn(await caches.open(VERSION), request)
  } catch {
    return undefined // A cache that fails has nothing, and the network is still asked.
  }
}

async function keep(request: Request, response: Response) {
  await (await caches.open(VERSION)).put(request, response)
}

/** The kept file at once, refreshed behind the scenes; else the network. */
async function answerFile(event: FetchEvent) {
  const kept = await findKept(event.request)
  // Their names change with their content, and they are too large to fetch for nothing.
  if (kept && isReaderFile(event.request.url)) return kept
  const fresh = fetchFile(event)
  if (!kept) return fresh
  event.waitUntil(fresh.catch(ignoreFailure))
  return kept
}

async function fetchFile(event: FetchEvent) {
  const response = await fetch(event.request)
  if (isStorableFile(response))
    event.waitUntil(keep(event.request, response.clone()).catch(ignoreFailure))
  return response
}
