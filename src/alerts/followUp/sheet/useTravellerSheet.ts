/*
 * Keeps one traveller's sheet: who is shown, the detail from the server and the form for an
 * answer. Showing somebody resets all three and loads the detail, which the actions then rely on.
 * After an action the detail is read again and, where the traveller's place may have changed, the
 * row is moved in the queue. Answers are matched by traveller id, since the sheet may have passed
 * to another person while a request was under way.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { choiceSheet } from '@/shell/widgets/sheets/choiceSheet'
import { followupApiRequest, reportFailedLoad } from '../followupApi'
import type { FollowupGroups } from '../list/useFollowupGroups'
import {
  type FollowupContact,
  type FollowupDetail,
  type FollowupOutcome,
  isDetail,
  readDetail,
  type TravellerFollowup,
} from '../travellerFollowup'
import type { FollowupWrites } from '../useFollowupWrites'
import type { PhoneNumbers } from '../usePhoneNumbers'

export type TravellerSheet = ReturnType<typeof useTravellerSheet>

interface Parts {
  groups: FollowupGroups
  writes: FollowupWrites
  phones: PhoneNumbers
}

interface AnswerForm {
  isOpen: boolean
  kind: FollowupOutcome | null
  /** In the order in which they were chosen. */
  codes: string[]
  /** As typed. */
  temp: string
}

/**
 * With a preset outcome the form starts open on it, otherwise closed. It sets each field, so
 * assigning it over the form leaves nothing of the traveller before.
 */
const blankForm = (kind: FollowupOutcome | null = null): AnswerForm => ({
  isOpen: kind !== null,
  kind,
  codes: [],
  temp: '',
})

/** The form keeps symptoms while another outcome hides them, but they do not go with that one. */
function answerOf(outcome: FollowupOutcome, { codes, temp }: AnswerForm) {
  // For 'SYMPTOMATIC' the text 38,5 becomes 38.5 and an empty text null; for another outcome both
  // symptoms and temperature are left out. The codes are copied, so later taps in the form do not
  // change an answer under way.
  const isIll = outcome === 'SYMPTOMATIC'
  const temperature = (isIll && temp.replace(',', '.')) || null
  return { outcome, symptom_codes: isIll ? [...codes] : [], temperature }
}

/**
 * One traveller's history and what is done from there. Each action keeps the traveller that it began
 * with: by the time of its answer the sheet may show somebody else.
 */
export function useTravellerSheet({ groups, writes, phones }: Parts) {
  const { tell, tellFailure, write } = writes
  const traveller = shallowRef<TravellerFollowup | null>(null)
  const detail = shallowRef<FollowupDetail | null>(null)
  const detailError = ref('')
  const form = reactive(blankForm())
  const detailLoad = useLatest()
  /** The id of the traveller whose answer is being sent. */
  const answering = ref('')
  // With nobody shown the id is undefined, which does not equal the empty string that means no
  // answer is being sent.
  const isAnswerOnItsWay = computed(() => answering.value === traveller.value?.id)

  // Compared by id, because row objects are replaced whenever the list or the detail is read
  // again.
  const isShowing = ({ id }: TravellerFollowup) => traveller.value?.id === id

  function show(row: TravellerFollowup | null, preset?: FollowupOutcome) {
    detailLoad.cancel()
    traveller.value = row
    // Emptied before the new load, so that no action can work with the detail of the traveller
    // shown before.
    detail.value = null
    Object.assign(form, blankForm(preset))
    return loadDetail()
  }

  async function loadDetail() {
    detailError.value = ''
    if (!traveller.value) return
    const { id } = traveller.value
    await detailLoad.run(
      (signal, goOn) => followupApiRequest([id], { signal, goOn, isWhole: isDetail }),
      answer => {
        detailError.value = ''
        if (answer.failure) detailError.value = reportFailedLoad('detail', answer.failure, { id })
        else takeDetail(id, answer.data)
      },
      { onLate: () => (detailError.value = t('The server did not answer')) },
    )
  }

  function takeDetail(id: string, data: unknown) {
    detail.value = readDetail(data)
    // Passed on under the traveller's id, the key by which the list's call action asks for a
    // number.
    phones.remember(id, detail.value.phone_e164)
    return detail.value
  }

  function showDetail(row: TravellerFollowup, data: unknown) {
    // A late answer for somebody else is dropped whole. For the traveller shown, the status of the
    // detail replaces the row's older one.
    if (isShowing(row)) traveller.value = { ...row, status: takeDetail(row.id, data).status }
  }

  /** Gives the failure, if there is one, and leaves the detail as it was. */
  async function refreshDetail(row: TravellerFollowup) {
    // Null also means that there was nothing to refresh, so callers give no warning for a sheet
    // that is closed or shows another traveller.
    if (!isShowing(row) || !detail.value) return null
    const answer = await followupApiRequest([row.id], { isWhole: isDetail })
    if (!answer.failure) showDetail(row, answer.data)
    return answer.failure
  }

  // While an action is on its way, an answer may still be older than it.
  useFollowing(async () => {
    if (traveller.value && isOnline.value && !writes.busy.value)
      await refreshDetail(traveller.value)
  })

  async function afterAction(row: TravellerFollowup, bucket: unknown) {
    // The row is moved even when the sheet shows somebody else by now; only the refresh of the
    // detail can give the failure told below.
    const [failure] = await Promise.all([refreshDetail(row), groups.moveFollowupRow(row, bucket)])
    if (failure) tell(t('Action saved, but the screen could not refresh. Try again.'), 'warning')
  }

  async function mayClose() {
    // An outcome alone does not count as started; symptoms or a typed temperature do, even while
    // "Well" hides them.
    const isStarted = form.isOpen && (form.codes.length > 0 || form.temp.trim() !== '')
    if (!isStarted) return true
    writes.endNotice()
    const discard = { value: true, label: t('Discard answer'), destructive: true }
    const options = { cancelText: t('Keep editing') }
    // Dismissing the question gives no value and counts as no, so the sheet stays open.
    return (await choiceSheet(t('Discard the answer you started?'), [discard], options)) ?? false
  }

  /** The link opens the dialler by itself, unless it is stopped here. */
  async function callNow(click: Event) {
    const row = traveller.value
    const hasNumber = Boolean(detail.value?.phone_e164)
    if (!detail.value) tell(detailError.value || t('Loading…'), 'warning')
    else if (!hasNumber) tell(t('No phone number on file'), 'warning')
    // This must come before the first await: once the click has been handled, the link can no
    // longer be stopped. The number is therefore read from the detail already loaded and not
    // fetched here.
    if (!row || !hasNumber || !writes.mayStart()) return click.preventDefault()
    await write({
      path: [row.id, 'call'],
      async saved() {
        tell(t('Call attempt logged'), 'success')
        const failure = await refreshDetail(row)
        if (failure) tellFailure(failure)
      },
    })
  }

  async function saveAnswer() {
    const row = traveller.value
    if (!row || !detail.value || !form.kind) return
    // Holds the id and not just a flag, so the form of a traveller opened meanwhile is not shown
    // as being sent. It is cleared whether the save succeeds or fails.
    answering.value = row.id
    await writes
      .record(row.id, {
        answer: answerOf(form.kind, form),
        // Runs when the server's record is read before sending again, so the officer sees another
        // answer in the history before deciding to replace it.
        looked: data => showDetail(row, data),
        async saved({ alert_id, bucket }) {
          const text = alert_id
            ? t('Saved. An alert was raised for the district team.')
            : t('Answer saved')
          tell(text, 'success')
          // Empties the symptoms and closes the form but keeps the outcome. If another traveller
          // is shown by now, their form is left alone.
          if (isShowing(row)) Object.assign(form, blankForm(form.kind), { isOpen: false })
          await afterAction(row, bucket)
        },
      })
      .finally(() => (answering.value = ''))
  }

  async function decideOn(contact: FollowupContact, decision: 'ENROL' | 'DISMISS') {
    const row = traveller.value
    if (!row || !detail.value) return
    await write({
      path: [row.id, 'contacts', contact.id],
      body: { decision },
      async saved({ triage }) {
        // The words follow the state that the server gives back, not the decision that was sent.
        const isEnrolled = triage === 'ENROLLED'
        tell(isEnrolled ? t('Contact added to follow-up') : t('Contact dismissed'), 'success')
        // The counts are loaded again only after a good refresh, because an enrolled contact adds
        // somebody to the queue.
        const failure = await refreshDetail(row)
        if (failure) tellFailure(failure)
        else await groups.loadSummary()
      },
    })
  }

  return {
    traveller,
    detail,
    detailError,
    form,
    isAnswerOnItsWay,
    isShowing,
    open: (row: TravellerFollowup, preset?: FollowupOutcome) => show(row, preset),
    // Showing nobody cancels a load under way and blanks the form without asking, so mayClose has
    // to be consulted first.
    close: () => show(null),
    mayClose,
    loadDetail,
    refreshDetail,
    afterAction,
    callNow,
    saveAnswer,
    decideOn,
  }
}
