/*
 * Sends the register's unsent screenings and turns each result into a toast. `useSending` runs the
 * sending and gets its network check, its send call and its way of telling from here. `sendAllNow`
 * adds a summary after the single results. Both ways of telling go through `outcomeOf`, so one
 * result reads the same in either.
 */
import { type SyncNowResult, syncPrimaryNow } from '@/records/sync'
import { t, tf } from '@/shell/language/translate'
import { explainServerRefusal } from '@/shell/refusals'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import type { RegisterRow } from '../rowSync'
import type { RegisterRows } from '../useRegisterRows'
import { nothingToSend, useSending } from '../useSending'
import type { PrimaryRegisterRow } from './rows'
import { showToast } from './showToast'

/**
 * Gives the arguments of `showToast` as a tuple to be spread. Any state other than parked or
 * missing falls through to the last line, which promises another try.
 */
function outcomeOf({ ok, state, error }: SyncNowResult): Parameters<typeof showToast> {
  if (ok) return [t('Record sent.'), 'success']
  if (state === 'parked') {
    return [tf('Needs attention: {what}', { what: explainServerRefusal(error).what }), 'danger']
  }
  if (state === 'missing') return [t('This record is not on this phone.'), 'warning']
  return [t('Not sent yet. The phone will try again by itself.'), 'warning']
}

function maySend() {
  // The user is told here, so a caller that gets false only has to stop.
  if (!isOnline.value) showToast(t('Device is offline.'), 'warning')
  return isOnline.value
}

/** Sends screenings in the name of the signed-in user, parked ones too. */
export function useScreeningSending(
  list: RegisterRows<PrimaryRegisterRow>,
  changeDetail: (clientUuid: string, changes: RegisterRow) => void,
) {
  const { id } = useUser()
  const options = {
    actingUserId: id,
    fallbackUserId: id,
    retryParked: true,
    isAwaited: true,
    reason: 'register',
  }
  const { bulkSending, sendUnsent } = useSending({
    list,
    changeDetail,
    maySend,
    send: clientUuid => syncPrimaryNow(clientUuid, options),
    tell: result => showToast(...outcomeOf(result)),
  })

  async function sendAllNow() {
    if (!maySend()) return
    let lastTold = ''
    const results = await sendUnsent(result => {
      const [message, colour] = outcomeOf(result)
      // Only a repeat of the message just before is held back: sent, sent, parked, sent gives
      // three toasts.
      if (message !== lastTold) showToast(message, colour)
      lastTold = message
    })
    const sent = results.filter(({ ok }) => ok).length
    const waiting = results.length - sent
    // No results must be tested first, since `waiting` is 0 then too and the toast would say "0
    // sent". With 5 results of which 3 are ok, the last branch tells of 3 sent and 2 waiting.
    if (results.length === 0) {
      showToast(...(await nothingToSend(t('All records are already synced.'))))
    } else if (waiting === 0) showToast(tf('{sent} sent', { sent }))
    else showToast(tf('{sent} sent, {waiting} not sent yet', { sent, waiting }), 'warning')
  }

  return { bulkSending, sendAllNow }
}
