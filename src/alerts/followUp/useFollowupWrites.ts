import { readonly, ref } from 'vue'
import type { JsonObject } from '@/records/server/requestJson'
import { t } from '@/shell/language/translate'
import { hapticError } from '@/shell/plugins/haptics'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { currentUser } from '@/shell/signIn/currentUser'
import { castrelToast } from '@/shell/widgets/toasts'
import {
  connectionNeededText,
  type FollowupAnswer,
  type FollowupFailure,
  followupActionErrorText,
  followupApiRequest,
} from './followupApi'
import { type OfficersAnswer, sendAnswer } from './sendAnswer'

const NOTICE_MS = 2_600

export type FollowupWrites = ReturnType<typeof useFollowupWrites>

interface Outcome {
  /** Gets the `data` of the server's answer. */
  saved(data: JsonObject): unknown
  failed?(): unknown
}

interface Write extends Outcome {
  path: readonly string[]
  body?: JsonObject
}

interface Recording extends Outcome {
  answer: OfficersAnswer
  /** Gets the traveller's detail, where it was read first. */
  looked?(data: JsonObject): unknown
}

/** What the list and the sheet ask of the server: one thing at a time, and never without a network. */
export function useFollowupWrites() {
  const user = useUser()
  const busy = ref(false)
  let notice: AbortController | undefined

  function tell(text: string, colour: 'success' | 'warning' | 'danger') {
    // A late answer may name a traveller, whom the next user is not to read of.
    if (currentUser.value?.id !== user.id) return
    notice = new AbortController()
    const { signal } = notice
    void castrelToast(text, colour, {
      duration: NOTICE_MS,
      position: 'bottom',
      replace: true,
      signal,
    })
  }

  /** Before choices are offered: the notice would lie over their buttons. */
  function endNotice() {
    notice?.abort()
  }

  function tellFailure(failure: FollowupFailure) {
    hapticError()
    tell(followupActionErrorText(failure), 'danger')
  }

  /** Says why not. */
  function mayStart() {
    if (isOnline.value && !busy.value) return true
    const waitText = t('Not started — the last action is still being saved. Try again.')
    hapticError()
    tell(busy.value ? waitText : connectionNeededText(), 'warning')
    return false
  }

  async function run(send: () => Promise<FollowupAnswer>, { saved, failed }: Outcome) {
    if (!mayStart()) return
    busy.value = true
    try {
      const answer = await send()
      if (answer.failure) tellFailure(answer.failure)
      await (answer.failure ? failed?.() : saved(answer.data))
    } finally {
      busy.value = false
    }
  }

  const write = ({ path, body = {}, ...outcome }: Write) =>
    run(() => followupApiRequest(path, { body }), outcome)

  const record = (id: string, { answer, looked, ...outcome }: Recording) =>
    run(() => sendAnswer(id, answer, looked), outcome)

  return { busy: readonly(busy), tell, endNotice, tellFailure, mayStart, write, record }
}
