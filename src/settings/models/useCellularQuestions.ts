/*
 * Links the download gates to a confirmation sheet by events alone. A request opens a sheet for
 * the model, and the user's choice goes back as a response with the same id. Leaving the view or a
 * change in the model's state withdraws the sheet.
 */
import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { t, tf } from '@/shell/language/translate'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useView } from '@/shell/screen/useView'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { type CellularAnswer, CONFIRM_NEEDED_EVENT, CONFIRM_RESPONSE_EVENT } from './downloadGates'
import { MODEL_STATE_EVENT } from './modelStates'

/** Puts the manager's question about cellular data to the user, for as long as it is open. */
export function useCellularQuestions() {
  // By model id. The state change that follows an answer also removes the entry.
  const open = new Map<unknown, AbortController>()

  // Does nothing for an id without a question, as state events arrive for other models too.
  function withdraw(id: unknown) {
    open.get(id)?.abort()
    open.delete(id)
  }

  async function ask(id: unknown, sizeMb: unknown) {
    const question = new AbortController()
    open.set(id, question)
    const answer = (response: CellularAnswer) =>
      emitAppEvent(CONFIRM_RESPONSE_EVENT, { id, response })
    const isAgreed = await confirmSheet({
      title: t('Download over cellular?'),
      message: tf('This model is {sizeMb} MB. Downloading now will use cellular data.', {
        sizeMb: Number(sizeMb) || '—',
      }),
      cancelText: t('Wait for Wi-Fi'),
      confirmText: t('Download now'),
      // Tells the manager at once, which would otherwise wait for its timeout of 30 seconds.
      onDecline: () => answer('wifi-only'),
      signal: question.signal,
    })
    if (isAgreed) answer('cellular-ok')
  }

  const { isShown } = useView({ leave: () => [...open.keys()].forEach(withdraw) })
  useAppEvent(CONFIRM_NEEDED_EVENT, detail => {
    if (isShown.value && isRecord(detail) && detail.id) void ask(detail.id, detail.sizeMb)
  })
  // The manager has gone on without an answer: a late one would change nothing.
  useAppEvent(MODEL_STATE_EVENT, detail => isRecord(detail) && withdraw(detail.id))
}
