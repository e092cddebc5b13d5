/*
 * Builds the user's list of reports from the server's pages and the phone's own submissions, with
 * a note when the server's part is missing. `read` refreshes the phone's copies and then fetches
 * pages; it gives either the pages or a string, and `show` takes that string as the reason to fall
 * back on the phone. `lastPage` remembers how far the list reaches, so `reload` asks for that much
 * again and `loadOlder` for one page more. Both go through the same `useLatest`.
 */
import { ref, shallowRef } from 'vue'
import { readSession } from '@/records/access/session'
import type { AggregatedSubmission } from '@/records/kinds/others'
import { dedupeBy } from '@/records/lists'
import { askPatiently } from '@/records/server/askPatiently'
import type { JsonObject } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { type Reloading, useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import type { AggregatedTemplate } from '../model/template'
import { submissionsOfUser } from '../reportStore'
import { failureReason } from '../requests'
import { cachedTemplates } from '../templateCache'
import { useReportNews } from '../useReportNews'
import {
  fromPhone,
  fromServer,
  inDisplayOrder,
  type ListedReport,
  readReportPage,
} from './listedReports'

const PAGE_SIZE = 50

function failureNote(reason: string) {
  return tf(
    'Could not load reports from the server · {reason} · Showing the reports saved on this phone. Pull down to try again.',
    { reason },
  )
}

/** A page of the server's reports, or the note that says why there is none. */
async function fetchPage(page: number, signal: AbortSignal, goOn?: () => void) {
  const user = readSession()
  if (!user) return failureNote(t('Not signed in'))
  if (!isOnline.value) return t('Offline · Showing the reports saved on this phone.')
  const query = { per_page: PAGE_SIZE, page, user_id: user.id }
  const answer = await askPatiently('/aggregated', { query, signal }, goOn)
  // A refused answer and one that is no page of reports end the same way: status 200 with an empty
  // array as data gives the note, too.
  return (answer.accepted && readReportPage(answer.data)) || failureNote(failureReason(answer))
}

export function useReportHistory() {
  const user = useUser()
  const reports = shallowRef<ListedReport[]>([])
  const templates = shallowRef<AggregatedTemplate[]>([])
  const note = ref('')
  const hasMore = ref(false)
  const isLoadingMore = ref(false)
  const { run, loading } = useLatest()
  let lastPage = 1
  /** As last read, with the templates. */
  let onPhone: AggregatedSubmission[] = []

  async function read(first: number, last: number, signal: AbortSignal, goOn?: () => void) {
    // Read before the first request, so `showPhone` has current copies if the server is late or
    // fails.
    const phone = await Promise.all([cachedTemplates(), submissionsOfUser(user)])
    ;[templates.value, onPhone] = phone
    const items: JsonObject[] = []
    for (let page = first; ; page += 1) {
      const answer = await fetchPage(page, signal, goOn)
      // A failure on a later page gives up the pages already fetched, so the list is not cut short
      // without a note.
      if (typeof answer === 'string') return answer
      items.push(...answer.items)
      // Ends early when the server has fewer pages than asked for: with `last` at 3 and two pages
      // there, `page` comes back as 2 and becomes `lastPage`.
      if (page === last || !answer.hasMore) return { first, page, answer, items }
    }
  }

  function showPhone(why: string) {
    note.value = why
    // The phone's list has no further pages, so loading older ones is switched off until the
    // server answers again.
    hasMore.value = false
    reports.value = inDisplayOrder(onPhone.map(fromPhone))
  }

  function show(result: Awaited<ReturnType<typeof read>>) {
    if (typeof result === 'string') return showPhone(result)
    const received = result.items.map(item => fromServer(item, onPhone))
    // Synced copies are left out, as the server's pages tell of those; adding them would show
    // reports from pages not loaded yet.
    const unsent = onPhone.filter(report => report.sync_status !== 'SYNCED').map(fromPhone)
    const eachOnce = (...lists: ListedReport[][]) => dedupeBy(lists.flat(), report => report.key)
    lastPage = result.page
    note.value = ''
    hasMore.value = result.answer.hasMore
    // An older page goes to the end unsorted. Rows that slid onto it because a new report came in
    // between share a key with those shown, and are kept once.
    reports.value =
      result.first === 1
        ? inDisplayOrder(eachOnce(received, unsent))
        : eachOnce(reports.value, received)
  }

  const load = (page: number) => run(signal => read(page, page, signal), show)

  /** Asks anew for all that is shown; what follows by itself leaves it alone without an answer. */
  function reload(how?: Reloading) {
    // Taken before the run, so it describes the list that the user had when the reload began.
    const isWhole = reports.value.length > 0 && !note.value
    return run(
      (signal, goOn) => read(1, lastPage, signal, goOn),
      result => (how?.silent && isWhole && typeof result === 'string') || show(result),
      {
        ...how,
        onLate: () => isWhole || showPhone(failureNote(t('The server did not answer'))),
      },
    )
  }

  async function loadOlder() {
    // Turns away a second tap, which would otherwise ask for the same page again.
    if (isLoadingMore.value || !hasMore.value) return
    isLoadingMore.value = true
    await load(lastPage + 1).finally(() => (isLoadingMore.value = false))
  }

  function templateOf({ template_id }: ListedReport) {
    return templates.value.find(({ id }) => id === template_id)
  }

  /** Somebody waits for the older ones, which a reload would break off. */
  const follow = (how?: Reloading) => isLoadingMore.value || reload(how)
  useFollowing(follow)
  useReportNews(() => follow({ silent: true }))
  return { reports, note, hasMore, loading, isLoadingMore, reload, loadOlder, templateOf }
}
