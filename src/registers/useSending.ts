import { onScopeDispose, reactive, ref } from 'vue'
import { formatCount } from '@/records/numbers'
import type { SyncNowResult } from '@/records/sync'
import { countWaitingWork, waitingWork } from '@/records/waitingWork'
import { tf } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { fieldsAfterSend, isUnsent, type RegisterRow } from './rowSync'
import type { RegisterRows } from './useRegisterRows'

/** What a send control needs, wherever on the screen it stands. */
interface SendControls {
  isSending(row: RegisterRow): boolean
  sendRecordNow(row: RegisterRow): Promise<void>
}

const [provideSendControls, useSendControls] = defineScreenState((given: SendControls) => given)

export { useSendControls }

interface SendRules<Row extends RegisterRow> {
  list: RegisterRows<Row>
  /** The open record takes the outcome as its row does. */
  changeDetail(clientUuid: string, changes: RegisterRow): void
  /** False, having said why, when nothing can be sent. */
  maySend(): boolean
  send(clientUuid: string): Promise<SyncNowResult>
  tell(result: SyncNowResult): void
}

/** What to say when a register had nothing to send: this phone may still hold other work. */
export async function nothingToSend(
  allSent: string,
): Promise<[text: string, colour: 'success' | 'warning']> {
  await countWaitingWork()
  const total = waitingWork.value?.total ?? null
  if (total === 0) return [allSent, 'success']
  const n = formatCount(total)
  return [tf('Nothing to send here. Still waiting on this phone: {n}', { n }), 'warning']
}

/** Sends records because a person wants it, and gives the screen's send controls their state. */
export function useSending<Row extends RegisterRow>(rules: SendRules<Row>) {
  const { list } = rules
  const sendingIds = reactive(new Set<string>())
  const bulkSending = ref(false)
  let hasEnded = false
  onScopeDispose(() => (hasEnded = true))

  function applySendResult(clientUuid: string, { record }: SyncNowResult) {
    if (!record) return
    const changes = fieldsAfterSend(record)
    list.changeRow(clientUuid, changes)
    rules.changeDetail(clientUuid, changes)
  }

  async function send({ client_uuid }: RegisterRow) {
    sendingIds.add(client_uuid)
    const result = await rules.send(client_uuid)
    sendingIds.delete(client_uuid)
    applySendResult(client_uuid, result)
    return result
  }

  async function sendRecordNow(row: RegisterRow) {
    if (!rules.maySend()) return
    rules.tell(await send(row))
    await list.refreshIdbStats()
  }

  /** Sends every unsent record of the post, loaded or not, one after the other. */
  async function sendUnsent(tellEach?: (result: SyncNowResult) => void) {
    const results: SyncNowResult[] = []
    bulkSending.value = true
    for (const row of await list.refreshIdbStats()) {
      // What is left must not go out in the name of a user who has signed out.
      if (hasEnded) break
      if (!isUnsent(row)) continue
      const result = await send(row)
      results.push(result)
      tellEach?.(result)
    }
    await list.refreshIdbStats()
    bulkSending.value = false
    return results
  }

  provideSendControls({ isSending: row => sendingIds.has(row.client_uuid), sendRecordNow })
  return { bulkSending, sendUnsent }
}
