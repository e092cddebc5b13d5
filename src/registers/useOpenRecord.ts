import { type Ref, ref, shallowRef, watch } from 'vue'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { type RegisterRow, type RowSync, syncFieldsOf } from './rowSync'

interface OpenRecordRules<Row, Detail> {
  /** True once the server has told all of the record. */
  askServer(row: Row, signal: AbortSignal): Promise<boolean>
  /** What holds of the sheet while the list tells a newer version than it has read. */
  outdated?: Partial<Detail>
}

/** All by which the list tells that a record has gone on: its version, its referral and its case. */
const newsOf = (row: RegisterRow) =>
  [
    row.record_version,
    row.notification_status,
    row.secondary_case_status,
    row.secondary_risk_level,
  ].join()

/**
 * The record in a register's sheet: its row at once, then the phone's copy, then the server's. The
 * sheet follows what colleagues do as the list hears of it, and asks until the server has answered.
 */
export function useOpenRecord<Row extends RegisterRow, Detail extends Row>(
  rows: Readonly<Ref<Row[]>>,
  { askServer, outdated }: OpenRecordRules<Row, Detail>,
) {
  const detail = shallowRef<Detail | null>(null)
  /** The phone's own copy is being read. */
  const detailLoading = ref(false)
  const loads = useLatest()
  /** The open record as the list told it last. */
  let listed: Row | null = null
  /** The news for which the server was last asked; none when it has not answered. */
  let askedFor = ''

  function changeDetail(clientUuid: string, changes: Partial<Detail> | RowSync) {
    if (detail.value?.client_uuid === clientUuid) detail.value = { ...detail.value, ...changes }
  }

  function read(row: Row, load: (signal: AbortSignal) => Promise<boolean>) {
    listed = row
    askedFor = newsOf(row)
    return loads.run(load, isAnswered => {
      if (!isAnswered) askedFor = ''
    })
  }

  async function open(first: Detail, readStored: () => Promise<Partial<Detail>>) {
    detail.value = first
    detailLoading.value = true
    await read(first, async signal => {
      const stored = await readStored()
      if (signal.aborted) return false
      changeDetail(first.client_uuid, stored)
      detailLoading.value = false
      return askServer(first, signal)
    })
  }

  function follow() {
    const shown = detail.value
    if (!shown || detailLoading.value) return
    const row = rows.value.find(({ client_uuid }) => client_uuid === shown.client_uuid)
    if (row) {
      const isNewer = row.record_version > shown.record_version
      changeDetail(row.client_uuid, isNewer ? { ...row, ...outdated } : syncFieldsOf(row))
    }
    const latest = row ?? listed
    if (!latest || newsOf(latest) === askedFor) return
    void read(latest, signal => askServer(latest, signal))
  }
  watch(rows, follow)
  useFollowing(follow)

  /** An answer that comes after this is dropped. */
  function clearDetail() {
    loads.cancel()
    detail.value = null
    detailLoading.value = false
  }

  return { detail, detailLoading, open, changeDetail, clearDetail }
}
