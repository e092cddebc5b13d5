/*
 * Offers what can be done for one row of the queue and carries out the choice. A call, an answer
 * without symptoms and a check-in message are handled here, while symptoms and the full history
 * pass to the traveller's sheet. After a saved answer or message, the bucket from the server
 * decides where the row is filed, and the lists and counts follow from that.
 */
import { looseText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { dialLink } from '@/shell/links'
import { isOnline } from '@/shell/screen/isOnline'
import { choiceSheet } from '@/shell/widgets/sheets/choiceSheet'
import { dotted } from '@/shell/wording'
import { channelLabel } from '../../words/followupLabels'
import { followupApiRequest } from '../followupApi'
import { dayOfText, dueText } from '../followupWords'
import type { TravellerSheet } from '../sheet/useTravellerSheet'
import type { TravellerFollowup } from '../travellerFollowup'
import type { FollowupWrites } from '../useFollowupWrites'
import type { PhoneNumbers } from '../usePhoneNumbers'
import type { FollowupGroups } from './useFollowupGroups'

interface Parts {
  groups: FollowupGroups
  writes: FollowupWrites
  phones: PhoneNumbers
  sheet: TravellerSheet
}

/** What an officer can do for a traveller straight from the list. */
export function useRowActions({ groups, writes, phones, sheet }: Parts) {
  const { tell, tellFailure, write } = writes

  async function offer(row: TravellerFollowup) {
    // Asked for before the choice is made and not awaited, so the menu does not wait for the
    // number.
    phones.prefetchFollowupPhone(row.id)
    writes.endNotice()
    const chosen = await choiceSheet(
      row.name,
      [
        { label: t('Call'), icon: 'phone', value: () => call(row) },
        { label: t('Record: Well'), icon: 'done', value: () => record(row, 'OK') },
        {
          label: t('Record: Has symptoms…'),
          icon: 'thermometer',
          value: () => sheet.open(row, 'SYMPTOMATIC'),
        },
        {
          label: t('Record: Unreachable'),
          icon: 'blocked',
          value: () => record(row, 'UNREACHABLE'),
        },
        { label: t('Send check-in now'), icon: 'send', value: () => sendCheckin(row) },
        { label: t('Full history'), icon: 'history', value: () => sheet.open(row) },
      ],
      { subtitle: dotted(dayOfText(row), dueText(row)) },
    )
    // The values are functions, so nothing is done until one is picked; closing the menu without a
    // choice runs none.
    await chosen?.()
  }

  async function call({ id }: TravellerFollowup) {
    const { phone, failure } = await phones.numberOf(id)
    if (!phone) {
      const notYet = t('This phone has not loaded the number yet. Try again when online.')
      // Being offline is checked before the failure, so the officer reads that the number is not
      // loaded yet instead of a request's error. Only online and without a failure does a missing
      // number mean that none is on file.
      if (!isOnline.value) return tell(notYet, 'warning')
      return failure ? tellFailure(failure) : tell(t('No phone number on file'), 'warning')
    }
    window.open(dialLink(phone), '_self')
    // The call goes ahead whether or not the server hears of it.
    if (isOnline.value) await followupApiRequest([id, 'call'], { body: {} })
  }

  // The type leaves out 'SYMPTOMATIC', which needs the codes and temperature of the sheet's form.
  function record(row: TravellerFollowup, outcome: 'OK' | 'UNREACHABLE') {
    const { id, name } = row
    return writes.record(id, {
      answer: { outcome },
      async saved({ bucket }) {
        const text =
          outcome === 'OK'
            ? tf('Saved: {name} is well', { name })
            : tf('Saved: {name} could not be reached', { name })
        tell(text, 'success')
        await groups.moveFollowupRow(row, bucket)
      },
    })
  }

  function sendCheckin(row: TravellerFollowup) {
    return write({
      path: [row.id, 'send'],
      async saved({ status, channel, error, bucket }) {
        const reason = looseText(error) || t('Delivery was not confirmed')
        // The request can succeed while the message was not delivered, so the status in the answer
        // decides the words.
        if (status !== 'SENT') tell(tf('Not sent: {reason}', { reason }), 'warning')
        else tell(tf('Sent by {channel}', { channel: channelLabel(channel) }), 'success')
        // Without a bucket from the server, the row keeps its own if the sheet shows it, or else
        // the group on screen. Passing nothing on would take the row out of the lists that hold
        // it.
        const known = bucket || (sheet.isShowing(row) && row.bucket)
        await sheet.afterAction(row, known || groups.current.value)
      },
      // The message may have been logged although it failed.
      failed: () => sheet.refreshDetail(row),
    })
  }

  return { offer, sendCheckin }
}
