import { readSession } from '@/records/access/session'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { errorText } from '@/records/logger/errorText'
import { kick, syncAllPrimaryNow, syncPrimaryNow } from '@/records/sync'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import type { CaptureState } from '../captureState'
import type { Counters } from './todayCounters'

export type Sending = ReturnType<typeof sendingOperations>

export function sendingOperations(state: CaptureState, { loadStats }: Counters) {
  /** The last trouble told here. That a save failed is for others to take back. */
  let ownError = ''

  function showError(text: string) {
    const isSaveFailureShown = state.viewError !== '' && state.viewError !== ownError
    if (isSaveFailureShown || !state.session) return
    ownError = text
    state.viewError = text
  }

  /** Sends a screening right after its save; nobody waits for it. */
  async function syncAfterCapture(clientUuid: string) {
    const fallbackUserId = readSession()?.id
    const result = await syncPrimaryNow(clientUuid, { reason: 'after-capture', fallbackUserId })
    const { serverId, label, detail } = result
    if (serverId && state.lastSaved?.client_uuid === clientUuid) {
      Object.assign(state.lastSaved, { id: serverId, sync_status: 'SYNCED' })
    }
    if (result.state === 'parked') {
      showError([t(label || 'Needs attention'), detail].filter(Boolean).join(' — '))
    }
    // Offline nothing is sent, and the counts of the save still hold.
    if (isOnline.value) await loadStats()
    return result
  }

  /** A save without network is sent later, and by others. */
  async function followLastSaved() {
    const { lastSaved } = state
    if (!lastSaved) return
    const uuid = lastSaved.client_uuid
    const stored = await dbGet(STORES.PRIMARY_SCREENINGS, uuid).catch(() => null)
    if (stored) Object.assign(lastSaved, { id: stored.id, sync_status: stored.sync_status })
  }

  const followUnsent = () => Promise.all([loadStats(), followLastSaved()])

  /** Sends every screening of the point of entry that the server lacks. */
  async function sendUnsent() {
    const user = readSession()
    if (state.syncing || !user?.poe_code) return
    state.syncing = true
    if (state.viewError === ownError) state.viewError = ''
    try {
      const { parked } = await syncAllPrimaryNow({
        reason: 'manual',
        fallbackUserId: user.id,
        filter: record => 'poe_code' in record && record.poe_code === user.poe_code,
      })
      if (parked > 0) showError(tf('{n} Needs attention', { n: parked }))
      kick('primary-manual')
      await followUnsent()
    } catch (error) {
      showError(tf('Sync error: {reason}', { reason: errorText(error) }))
    } finally {
      state.syncing = false
    }
  }

  /** The same at the officer's own wish, who has then read what the screen said. */
  function syncCaptureView() {
    if (!state.syncing) state.viewError = ''
    return sendUnsent()
  }

  return { syncAfterCapture, followUnsent, sendUnsent, syncCaptureView }
}
