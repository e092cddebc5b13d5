/*
 * Keeps the detail of one self-screening in step with the reference it is given: the saved summary
 * is shown first, the server's record replaces it, and later rereads refresh it. Loads and rereads
 * each have their own `useLatest`, so one can be cancelled without the other. An action posts,
 * reads the record again, updates the saved summary and calls `onChanged`, in that order. `visit`
 * tells whether the record that some work began with is still the one on screen, and `busy` keeps
 * a second action or a reread from starting meanwhile.
 */
import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { isRecord } from '@/records/guards'
import { askPatiently } from '@/records/server/askPatiently'
import { type JsonAnswer, type RequestOptions, requestJson } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { castrelToast } from '@/shell/widgets/toasts'
import { cachedSummary, cacheSummaries } from '../summaryCache'
import {
  partialRecord,
  readRecord,
  type SelfScreeningRecord,
  summaryOf,
} from './selfScreeningRecord'

const TOAST = { duration: 3000 }

type Action =
  | { path: '/alert'; body: { action: 'acknowledge' } | { action: 'close'; note: string } }
  | { path: '/pass'; body: { action: 'revoke' } }

const noAnswerText = (showsRecord: boolean) =>
  showsRecord
    ? t('Showing cached summary — reconnect for full record.')
    : t('Offline — full record unavailable. Reconnect to view details.')

/**
 * Used when no full record could be read. That includes an accepted answer whose data is not a
 * record, so the last text can name a status of 200.
 */
function noticeOf({ failure, status }: JsonAnswer, showsRecord: boolean) {
  if (failure) return noAnswerText(showsRecord)
  if (status === 404) {
    return showsRecord
      ? t('Showing the saved summary — full record record not found.')
      : t('Record not found.')
  }
  return showsRecord
    ? tf('Showing the saved summary — full record could not load ({status}).', { status })
    : tf('Could not load ({status}).', { status })
}

function refusalOf({ failure, message, status }: JsonAnswer) {
  if (failure) return t('Network error — try again when online.')
  return message || tf('Action failed ({status}).', { status })
}

/** One self-screening: its saved summary at once, then the server's record, and what can be done. */
export function useSelfScreeningDetail(reference: () => string | null, onChanged: () => void) {
  const user = useUser()
  const record = shallowRef<SelfScreeningRecord | null>(null)
  const notice = ref('')
  const busy = ref(false)
  const isClosingAlert = ref(false)
  const closeError = ref('')
  const { run, cancel, loading } = useLatest()
  const rereads = useLatest()
  /** Ends when the detail turns to another record, or to none. */
  let visit = new AbortController()
  // Kept apart from `visit`, which also aborts when another record is opened: the work after an
  // action then goes on, but it stops once the scope is gone.
  let hasEnded = false

  const addressOf = (publicRef: string) => `/self-screenings/${encodeURIComponent(publicRef)}`
  const asked = (options: RequestOptions) => ({ query: { user_id: user.id }, ...options })

  const readAnswer = (answer: JsonAnswer) => ({
    answer,
    full: isRecord(answer.data) ? readRecord(answer.data) : null,
  })

  const fetchRecord = async (publicRef: string, signal: AbortSignal, goOn?: () => void) =>
    readAnswer(await askPatiently(addressOf(publicRef), asked({ signal }), goOn))

  // Without a full record, what is on screen stays and only the notice changes.
  function show({ answer, full }: ReturnType<typeof readAnswer>) {
    if (full) record.value = full
    notice.value = full ? '' : noticeOf(answer, record.value !== null)
  }

  async function load() {
    const publicRef = reference()
    if (!publicRef) return
    notice.value = ''
    await run(
      async (signal, goOn) => {
        const summary = await cachedSummary(publicRef, user)
        // The cache may answer after the detail has moved on, hence the check. On a retry, `??=`
        // keeps the record already shown, which may be fuller than the summary.
        if (summary && !signal.aborted) record.value ??= partialRecord(summary)
        return fetchRecord(publicRef, signal, goOn)
      },
      show,
      { onLate: () => (notice.value = noAnswerText(record.value !== null)) },
    )
  }

  /** What an action does is read after it; what could not be read leaves the record as it stands. */
  async function follow() {
    const publicRef = reference()
    // A load or an action under way brings its own answer, so no reread starts beside it.
    if (!publicRef || loading.value || busy.value) return
    await rereads.run(
      signal => fetchRecord(publicRef, signal),
      reread => {
        if (!reread.full) return
        cancel() // An older answer may still be on its way.
        show(reread)
      },
    )
  }
  useFollowing(follow)

  function open(publicRef: string | null) {
    rereads.cancel()
    visit.abort()
    visit = new AbortController()
    isClosingAlert.value = false
    if (!publicRef) return cancel()
    // Must come before `load`, whose `??=` would otherwise keep the previous traveller's record.
    // When the reference turns to null, the last record is left in place.
    record.value = null
    void load()
  }

  watch(reference, open, { immediate: true })
  onScopeDispose(() => {
    hasEnded = true
    visit.abort()
  })

  /** All that follows belongs to the record that it began with, whichever is shown by then. */
  async function act({ path, body }: Action, done: string, onRefused: (text: string) => unknown) {
    const publicRef = reference()
    if (!publicRef || busy.value) return
    // Taken before the first wait, because `open` replaces `visit` and a later look would find the
    // next record's signal.
    const visited = visit.signal
    // A reread sent before the action could come back after it with the old state.
    rereads.cancel()
    busy.value = true
    try {
      const answer = await requestJson(addressOf(publicRef) + path, asked({ body }))
      if (hasEnded) return
      if (!answer.accepted) return void onRefused(refusalOf(answer))
      void castrelToast(done, 'success', TOAST)
      await reloadAfterAction(publicRef, visited)
    } finally {
      busy.value = false
    }
  }

  async function reloadAfterAction(publicRef: string, visited: AbortSignal) {
    if (!visited.aborted) {
      isClosingAlert.value = false
      // What was asked before the action would show the record without it.
      cancel()
    }
    // No signal is passed: the action was accepted, so its result is still read and saved after
    // the user has turned to another record. Only the display depends on the visit.
    const reloaded = readAnswer(await requestJson(addressOf(publicRef), asked({})))
    if (hasEnded) return
    if (!visited.aborted) show(reloaded)
    if (reloaded.full) await cacheSummaries([summaryOf(publicRef, reloaded.full)], user)
    // Reached even when the record could not be read again, since the server has already accepted
    // the action.
    onChanged()
  }

  const toastRefusal = (text: string) => castrelToast(text, 'danger', TOAST)

  async function acknowledgeAlert() {
    // The signal ties the question to this record. `act` looks up the reference only after the
    // answer, so a question that outlived its visit would acknowledge the alert of another record.
    const isConfirmed = await confirmSheet({
      title: t('Acknowledge alert'),
      message: t('Mark this flagged-traveller alert as seen by you.'),
      confirmText: t('Acknowledge'),
      signal: visit.signal,
    })
    const action = { path: '/alert', body: { action: 'acknowledge' } } as const
    if (isConfirmed) await act(action, t('Alert acknowledged'), toastRefusal)
  }

  async function revokePass() {
    const isConfirmed = await confirmSheet({
      title: t('Revoke this pass'),
      message: t('The traveller will need to be re-screened before entry.'),
      confirmText: t('Revoke'),
      destructive: true,
      signal: visit.signal,
    })
    const action = { path: '/pass', body: { action: 'revoke' } } as const
    if (isConfirmed) await act(action, t('Pass revoked'), toastRefusal)
  }

  async function closeAlert(typed: string) {
    // A note of blanks counts as empty and sends nothing.
    const note = typed.trim()
    closeError.value = note ? '' : t('A note is required to close the alert.')
    if (!note) return
    await act({ path: '/alert', body: { action: 'close', note } }, t('Alert closed'), text => {
      // The sheet may have been closed, or the detail turned to another record, before the refusal
      // comes. A toast then carries the text, as the field is no longer there to show it.
      if (isClosingAlert.value) closeError.value = text
      else void toastRefusal(text)
    })
  }

  function openCloseSheet() {
    closeError.value = ''
    isClosingAlert.value = true
  }

  return {
    record,
    notice,
    loading,
    busy,
    isClosingAlert,
    closeError,
    load,
    acknowledgeAlert,
    revokePass,
    openCloseSheet,
    closeAlert,
  }
}
