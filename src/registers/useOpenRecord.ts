import { type Ref, ref, shallowRef, watch } from 'vue'
import { useLatest } from '@/shell/screen/useLatest'
import type { RegisterRow } from './rowSync'

/**
 * The record in a register's sheet: its row at once, then the phone's copy, then the server's. The
 * sheet follows what colleagues do as the list hears of it.
 */
export function useOpenRecord<Row extends RegisterRow, Detail extends Row>(
  rows: Readonly<Ref<Row[]>>,
  askServer: (row: Row, signal: AbortSignal) => Promise<void>,
) {
  const detail = shallowRef<Detail | null>(null)
  /** The phone's own copy is being read. */
  const detailLoading = ref(false)
  const loads = useLatest()

  function changeDetail(clientUuid: string, changes: Partial<Detail> | RegisterRow) {
    if (detail.value?.client_uuid === clientUuid) detail.value = { ...detail.value, ...changes }
  }

  async function open(first: Detail, readStored: () => Promise<Partial<Detail>>) {
    detail.value = first
    detailLoading.value = true
    await loads.run(async signal => {
      const stored = await readStored()
      if (signal.aborted) return
      changeDetail(first.client_uuid, stored)
      detailLoading.value = false
      await askServer(first, signal)
    })
  }

  watch(rows, () => {
    if (detailLoading.value) return
    const { client_uuid, record_version = 0 } = detail.value ?? {}
    const row = rows.value.find(listed => listed.client_uuid === client_uuid)
    if (!row || row.record_version <= record_version) return
    changeDetail(row.client_uuid, row)
    void loads.run(signal => askServer(row, signal))
  })

  /** An answer that comes after this is dropped. */
  function clearDetail() {
    loads.cancel()
    detail.value = null
    detailLoading.value = false
  }

  return { detail, detailLoading, open, changeDetail, clearDetail }
}
