/*
 * Holds the reactive state of one alert's case file and fills it from the phone's storage first,
 * then from the server. A load draws a ticket, shows the cached copy, asks the server if online,
 * and lets the answer into cache and screen only if no newer one got there before. Edits of own
 * writes go through `change`, which updates storage and, while that alert is still shown, the
 * screen. The caller passes the alert and user with each call, because the shown alert may change
 * during an await.
 */
import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import type { NotedAlert } from '@/records/alertOutbox'
import { isRecord } from '@/records/guards'
import type { JsonObject } from '@/records/server/requestJson'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import type { AlertAnswer } from '../alertApi'
import { noteCaseFile } from '../outbox/notedAlert'
import { askCaseFile, NOTHING_NOTED } from '../outbox/noting'
import { readCaseFile } from './caseFile'
import { readCaseFileCache, writeCaseFileCache } from './caseFileCache'

/** Which alert, for whom; 0 for none. */
export interface Asked {
  alertId: number
  userId: number
}

interface LoadError {
  message: string
  status: number
  detail: unknown
}

/**
 * Shared by all screens in the page, so that tickets drawn by different ones can be compared in
 * `storedTickets`.
 */
let lastTicket = 0
/** By alert, the newest request whose answer is in the cache. Answers overtake each other. */
const storedTickets = new Map<number, number>()

/** The case file of one alert at a time: first the phone's copy, then the server's. */
export function useCaseFile(alertId: Readonly<Ref<number>>) {
  const data = shallowRef<JsonObject | null>(null)
  const caseFile = computed(() => data.value && readCaseFile(data.value))
  const loading = ref(false)
  const loadingFresh = ref(false)
  const isStale = ref(false)
  /** The server gave nothing when it was last asked. */
  const hasFailed = ref(false)
  const cachedAt = ref<string | null>(null)
  const lastError = shallowRef<LoadError | null>(null)
  let shownTicket = 0
  let askedTicket = 0

  const isShowing = (asked: Asked) => asked.alertId === alertId.value

  function clear() {
    data.value = cachedAt.value = lastError.value = null
    loading.value = loadingFresh.value = isStale.value = hasFailed.value = false
    shownTicket = 0
  }
  // Sync, because `change` takes `data` for that of the current alert: with a later flush, the old
  // alert's data could be stored under the new id.
  watch(alertId, clear, { flush: 'sync' })

  function applyCaseFile(shown: JsonObject, storedAt: string, stale: boolean) {
    data.value = shown
    cachedAt.value = storedAt
    isStale.value = stale
  }

  function recordLastError(asked: Asked, answer: AlertAnswer, fallback: string) {
    const message = answer.message || fallback
    const { status, body } = answer
    if (isShowing(asked)) lastError.value = { message, status, detail: body?.error }
    return message
  }

  function change(asked: Asked, edit: (data: JsonObject) => JsonObject) {
    // What is shown serves where storage kept nothing.
    const shown = isShowing(asked) ? data.value : null
    const cached = readCaseFileCache(asked.alertId, asked.userId)
    const before = cached?.data ?? shown
    if (!before) return
    const changed = edit(before)
    // Noted from the copy before the edit, so that an own change shown ahead does not pass for
    // something the server held.
    const noted = cached?.noted ?? noteCaseFile(before)
    writeCaseFileCache(asked.alertId, asked.userId, changed, noted)
    if (isShowing(asked)) data.value = changed
  }

  function notedNow(asked: Asked): NotedAlert {
    const cached = readCaseFileCache(asked.alertId, asked.userId)
    const shown = isShowing(asked) ? data.value : null
    return cached?.noted ?? (shown ? noteCaseFile(shown) : NOTHING_NOTED)
  }

  async function fetchCaseFile(asked: Asked, ticket: number) {
    const { alertId: id, userId: uid } = asked
    const answer = await askCaseFile(id, uid)
    if (!answer.ok) return answer
    const fresh = answer.data
    // It would take the place of the phone's copy.
    if (!isRecord(fresh) || !isRecord(fresh.alert)) return { ...answer, ok: false, message: '' }
    // If tickets 4 and 5 are underway and 5 is answered first, 5 is stored and 4 then fails this
    // test.
    if (ticket > (storedTickets.get(id) ?? 0)) {
      storedTickets.set(id, ticket)
      writeCaseFileCache(id, uid, fresh, answer.noted)
    }
    if (isShowing(asked) && ticket > shownTicket) {
      shownTicket = ticket
      lastError.value = null
      applyCaseFile(fresh, new Date().toISOString(), false)
    }
    return answer
  }

  /** For an alert that is not shown any more, only the phone's copy is renewed. */
  async function load(asked: Asked, silent: boolean) {
    // Returns before a ticket is drawn, so a load already underway remains the newest.
    if (!asked.alertId || !asked.userId) return null
    lastTicket += 1
    const ticket = lastTicket
    const cached = readCaseFileCache(asked.alertId, asked.userId)
    if (isShowing(asked)) {
      askedTicket = ticket
      // A silent load leaves the indicator of a louder one on, and as the newest it also ends it.
      loading.value ||= !silent
      loadingFresh.value = !cached
      if (!silent) lastError.value = null
      // Read before the cached copy is applied, which overwrites both values. A silent reload of
      // fresh data while online does not mark it stale in between.
      const isFresh = data.value !== null && !isStale.value
      const staysFresh = silent && isFresh && isOnline.value
      if (cached) applyCaseFile(cached.data, cached.cached_at, !staysFresh)
    }
    const answer = isOnline.value ? await fetchCaseFile(asked, ticket) : null
    if (!isShowing(asked)) return null
    if (ticket === askedTicket) {
      // Offline there is no answer, and that does not count as a failure.
      hasFailed.value = answer?.ok === false
      if (answer?.ok === false && !cached) {
        recordLastError(asked, answer, t('Could not load case file.'))
      }
      loading.value = loadingFresh.value = false
    }
    return caseFile.value
  }

  const state = { caseFile, loading, loadingFresh, isStale, hasFailed, cachedAt, lastError }
  return { state, isShowing, load, change, notedNow, recordLastError }
}
