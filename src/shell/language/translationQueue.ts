/*
 * Gathers texts that have no translation yet, sends them in batches to the online service and puts
 * the answers into the cache. An event then tells the application to look its texts up again. The
 * queue is mirrored in device storage, so waiting texts outlive a restart. Timers, the return of
 * the network and a probe each minute start the flushes, which share one failure count that spaces
 * out the retries.
 */
import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { isLang, type TranslatedLang } from './languages'
import { cachedTranslation, cacheTranslation, saveTranslationCache } from './translationCache'
import { probeTranslationService, translateBatchOnline } from './translationServices'

interface TranslationQueueItem {
  key: string
  lang: TranslatedLang
}

const QUEUE_KEY = 'qw_poe_t_queue'
const OFFLINE_MESSAGE = 'Some translations need internet — showing English until back online.'

const GATHER_MS = 400
const NETWORK_RETURN_MS = 250
const PROBE_PERIOD_MS = 60_000
const FIRST_BACKOFF_MS = 30_000
const LONGEST_BACKOFF_MS = 300_000

/** The translation services refuse more at once. */
const MAX_BATCH_TEXTS = 100
const MAX_BATCH_CHARACTERS = 1800

const queue = new Map<string, TranslationQueueItem>()
let online = deviceIsOnline()
let noticeGiven = false
let failures = 0
let lastFailureAt = 0
let flushTimer: ReturnType<typeof setTimeout> | undefined
let lastFlush = Promise.resolve()

// Restored texts start no timer of their own; they go out with the next flush, at the latest after
// a probe that reaches the service.
restoreQueue()
window.addEventListener('online', () => setTranslationOnline(true))
window.addEventListener('offline', () => setTranslationOnline(false))
setInterval(probeWhileWaiting, PROBE_PERIOD_MS)

function deviceIsOnline() {
  return navigator.onLine !== false
}

/**
 * The language is part of the key, as in `fr::Save`, so one text can wait for two languages.
 */
function queueKey({ key, lang }: TranslationQueueItem) {
  return `${lang}::${key}`
}

function restoreQueue() {
  const stored = parseJson(deviceStorage.get(QUEUE_KEY))
  for (const item of Array.isArray(stored) ? stored : []) {
    if (!isRecord(item)) continue
    const { key, lang } = item
    if (typeof key !== 'string' || !key.trim() || !isLang(lang) || lang === 'en') continue
    queue.set(queueKey({ key, lang }), { key, lang })
  }
}

function saveTranslationQueue() {
  if (queue.size) deviceStorage.set(QUEUE_KEY, JSON.stringify([...queue.values()]))
  else deviceStorage.remove(QUEUE_KEY)
}

/** The machine translation of a text, or the text itself while its translation is on the way. */
export function machineTranslate(text: string, lang: TranslatedLang) {
  const cached = cachedTranslation(lang, text)
  if (cached) return cached
  enqueueTranslation(text, lang)
  return text
}

function enqueueTranslation(text: string, lang: TranslatedLang) {
  const item = { key: text, lang }
  // A shown text asks again at each look-up, so one that already waits must not restart the timer.
  if (!text.trim() || queue.has(queueKey(item))) return
  queue.set(queueKey(item), item)
  saveTranslationQueue()
  scheduleFlush(GATHER_MS)
  if (!online) giveOfflineNotice()
}

/**
 * There is one timer, and each call replaces it: a burst of new texts is sent 400 ms after its
 * last one. This may also shorten a backoff, which is why `flushOnce` works out the remaining wait
 * again.
 */
function scheduleFlush(delayMs: number) {
  clearTimeout(flushTimer)
  flushTimer = setTimeout(flushTranslationQueue, delayMs)
}

function giveOfflineNotice() {
  if (noticeGiven) return
  noticeGiven = true
  emitAppEvent('i18n:offline-notice', { pending: queue.size, message: OFFLINE_MESSAGE })
}

/** Flushes follow one another, so that no text is sent twice. */
export function flushTranslationQueue() {
  lastFlush = lastFlush.then(flushOnce)
  return lastFlush
}

async function flushOnce() {
  if (!queue.size || !online) return
  const backoffLeft = failures ? lastFailureAt + backoffMs() - performance.now() : 0
  if (backoffLeft > 0) return scheduleFlush(backoffLeft)

  const textsByLang = new Map<TranslatedLang, string[]>()
  for (const { key, lang } of queue.values()) {
    textsByLang.set(lang, [...(textsByLang.get(lang) ?? []), key])
  }
  for (const [lang, texts] of textsByLang) {
    // After a failed request the other languages wait too, since they would go to the same
    // service.
    if (!(await translateAll(texts, lang))) break
  }
  saveTranslationQueue()
  if (!queue.size) noticeGiven = false
}

/**
 * The wait is 60 s after one failure, 120 s after two, 240 s after three and 300 s from the fourth
 * on.
 */
function backoffMs() {
  return Math.min(FIRST_BACKOFF_MS * 2 ** failures, LONGEST_BACKOFF_MS)
}

/** False when a request failed; what the requests before it brought is kept. */
async function translateAll(texts: string[], lang: TranslatedLang) {
  let answered = 0
  let failed = false
  for (const batch of cutIntoBatches(texts)) {
    const answers = await translateBatchOnline(batch, lang).catch(() => null)
    if (!answers) {
      failed = true
      break
    }
    answered += batch.length
    batch.forEach((text, position) => {
      const translated = answers[position]
      // A text that came back empty or not at all stays in the queue for a later flush.
      if (!translated) return
      cacheTranslation(lang, text, translated)
      queue.delete(queueKey({ key: text, lang }))
    })
  }
  // The reset comes before a failure is counted, so a run that brought something and then failed
  // waits as after a first failure. The cache is filled before the event, because listeners look
  // their texts up again at once.
  if (answered) {
    failures = 0
    saveTranslationCache(lang)
    emitAppEvent('i18n:translation-ready', { lang, count: answered })
  }
  if (failed) {
    failures += 1
    lastFailureAt = performance.now()
  }
  return !failed
}

/**
 * Texts of 1000, 700 and 200 characters make two batches: the first two reach 1700, and the third
 * would make 1900. A text longer than the limit gets a batch of its own.
 */
function cutIntoBatches(texts: string[]) {
  const batches: string[][] = []
  let characters = 0
  for (const text of texts) {
    const batch = batches.at(-1)
    characters += text.length
    if (batch && batch.length < MAX_BATCH_TEXTS && characters <= MAX_BATCH_CHARACTERS) {
      batch.push(text)
    } else {
      batches.push([text])
      characters = text.length
    }
  }
  return batches
}

function setTranslationOnline(isOnline: boolean) {
  // Only the change from offline to online starts a flush and allows a new notice; a repeated
  // "online" does nothing.
  const returned = isOnline && !online
  online = isOnline
  if (!returned) return
  noticeGiven = false
  scheduleFlush(NETWORK_RETURN_MS)
}

/** The device may call itself online or offline wrongly; only the service can tell. */
async function probeWhileWaiting() {
  if (!queue.size) return
  const reached = await probeTranslationService()
  // This comes before the flush, which would return at once while `online` is false.
  setTranslationOnline(reached || deviceIsOnline())
  if (reached) await flushTranslationQueue()
}
