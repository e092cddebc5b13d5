import { ref, shallowRef } from 'vue'
import { useLatest } from '@/shell/screen/useLatest'
import type { RegisterRow } from './rowSync'

/** The record in a register's sheet: its row at once, then the phone's copy, then the server's. */
export function useOpenRecord<Detail extends RegisterRow>() {
  const detail = shallowRef<Detail | null>(null)
  /** The phone's own copy is being read. */
  const detailLoading = ref(false)
  const loads = useLatest()

  function changeDetail(clientUuid: string, changes: Partial<Detail> | RegisterRow) {
    if (detail.value?.client_uuid === clientUuid) detail.value = { ...detail.value, ...changes }
  }

  async function open(
    first: Detail,
    readStored: () => Promise<Partial<Detail>>,
    askServer: (signal: AbortSignal) => Promise<void>,
  ) {
    detail.value = first
    detailLoading.value = true
    await loads.run(async signal => {
      const stored = await readStored()
      if (signal.aborted) return
      changeDetail(first.client_uuid, stored)
      detailLoading.value = false
      await askServer(signal)
    })
  }

  /** An answer that comes after this is dropped. */
  function clearDetail() {
    loads.cancel()
    detail.value = null
    detailLoading.value = false
  }

  return { detail, detailLoading, open, changeDetail, clearDetail }
}
