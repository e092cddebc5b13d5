/*
 * Claims a waiting referral for the user or releases it, and settles the case where somebody else
 * holds it. One toggle decides the direction from the row, sends it, and copies the holder named
 * in the server's answer into the store and the list. A 409 that names a holder leads to a
 * question, and a yes repeats the call with force. A single claimingUuid is shared by all rows, so
 * one request runs at a time.
 */
import { ref } from 'vue'
import { isRecord } from '@/records/guards'
import { type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { looseText, readCount } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { readUserId } from '../pull/serverPage'
import type { QueueContext } from '../queueList'
import { isHeldBy, type QueueRow } from '../queueRow'
import { noteOnReferral } from '../store/storedReferrals'
import { refusalText, toast } from './toast'

/**
 * Data that is no record gives a holder with both fields null, which the callers read as held by
 * nobody.
 */
function holderIn(data: unknown) {
  const fields = isRecord(data) ? data : {}
  return {
    assigned_user_id: readUserId(fields.assigned_user_id),
    assigned_user_name: looseText(fields.assigned_user_name) || null,
  }
}

function askToTakeOver(name: string | null) {
  return confirmSheet({
    title: t('Take over this referral?'),
    message: tf('{name} has claimed it. Taking over tells them you have it.', {
      name: name ?? t('another officer'),
    }),
    confirmText: t('Take over'),
    cancelText: t('Leave it'),
  })
}

function tellRefusal(answer: JsonAnswer, claim: boolean) {
  const reason = refusalText(answer)
  if (answer.failure) console.warn('[NQ] claim failed', answer.failureText || answer.failure)
  toast(
    claim || answer.failure
      ? tf('Could not claim this referral · {reason} · Try again', { reason })
      : tf('Could not release this referral · {reason} · Try again', { reason }),
    'danger',
  )
}

/** A claim tells the other officers who has the traveller; the referral goes on waiting. */
export function createClaiming({ user, list, ended }: QueueContext) {
  const claimingUuid = ref<string | null>(null)

  async function keepHolder(uuid: string, data: unknown) {
    const holder = holderIn(data)
    // A missing or zero version counts as 1, and the larger number wins below, so the stored
    // version cannot fall: stored 5 with answer 3 stays 5, stored 2 with answer 4 becomes 4.
    const version = (isRecord(data) && readCount(data.record_version)) || 1
    await noteOnReferral(uuid, stored => ({
      ...holder,
      record_version: Math.max(stored.record_version || 1, version),
    }))
    list.change(uuid, holder)
    // The wording follows the holder in the answer, not what was asked for.
    const isClaimed = holder.assigned_user_id !== null
    toast(isClaimed ? t('Claimed — other officers see your name on it.') : t('Released.'))
  }

  /** Claims the referral, or hands it back when the user holds it. `force` always claims. */
  async function toggleClaim(row: QueueRow, force = false): Promise<void> {
    const { notification_id: id, notification_uuid: uuid } = row
    if (!id) {
      return toast(
        t('This referral has not reached the server yet — claim it after sync.'),
        'warning',
      )
    }
    if (!isOnline.value) return toast(t('Claiming needs a connection.'), 'warning')
    if (claimingUuid.value) return

    claimingUuid.value = uuid
    // Without force, a row the user already holds yields false, which asks for a release.
    const claim = force || !isHeldBy(row, user)
    const answer = await requestJson(`/referral-queue/${encodeURIComponent(id)}/claim`, {
      method: 'PATCH',
      query: { user_id: user.id },
      body: { user_id: user.id, claim, force },
    })
    if (answer.accepted) await keepHolder(uuid, answer.data)
    // Must be cleared before the question below: the repeated call would otherwise return at its
    // own check of claimingUuid.
    claimingUuid.value = null
    // An accepted claim has been stored by now even if the queue has ended; only the question and
    // the refusal toast are dropped.
    if (answer.accepted || ended.aborted) return

    const rival = holderIn(answer.body?.data ?? answer.body?.error)
    // A forced attempt that meets another 409 ends here as a refusal, so the question cannot come
    // round again and again.
    if (answer.status !== 409 || !rival.assigned_user_id || force) return tellRefusal(answer, claim)
    if (await askToTakeOver(rival.assigned_user_name)) await toggleClaim(row, true)
  }

  return { claimingUuid, toggleClaim }
}
