import { shallowRef } from 'vue'
import type { SessionUser } from '@/records/access/session'
import { storeServerRows } from '@/records/database/serverCopies'
import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { useLatest } from '@/shell/screen/useLatest'
import { type ListedAlert, listAlert } from './listedAlert'
import { scopeTestFor } from './scope'

/** A case made on this phone is named by its `client_uuid`, and by that it finds its alert again. */
const isCaseUuid = (key: unknown) => typeof key === 'string' && /\D/.test(key)

function serverCopy(
  row: ServerAlertRow,
  stored: ServerAlertRow | null | undefined,
  user: SessionUser,
) {
  const caseKey = stored?.secondary_screening_id
  return {
    ...row,
    secondary_screening_id: isCaseUuid(caseKey)
      ? caseKey
      : row.secondary_case_client_uuid || row.secondary_screening_id,
    secondary_screening_server_id: Number(row.secondary_screening_id) || null,
    cached_for_user_id: user.id,
    sync_status: 'SYNCED',
    server_id: Number(row.id) || null,
  } as const
}

/** The alerts on this phone that the user may see. */
export function useStoredAlerts(user: SessionUser) {
  const isAlertInUserScope = scopeTestFor(user)
  const byUuid = new Map<unknown, ListedAlert>()
  const rows = shallowRef<readonly ListedAlert[]>([])
  const { run, loading } = useLatest()

  function hold(alert: ServerAlertRow) {
    if (alert.deleted_at || !isAlertInUserScope(alert)) byUuid.delete(alert.client_uuid)
    else byUuid.set(alert.client_uuid, listAlert(alert))
  }

  function show() {
    rows.value = [...byUuid.values()]
  }

  /** A full store takes seconds, so it is shown on the way, each time the rows have doubled. */
  async function readStore(signal: AbortSignal) {
    const gone = new Set(byUuid.keys())
    for await (const slice of allRecords(STORES.ALERTS)) {
      if (signal.aborted) return
      for (const alert of slice) {
        gone.delete(alert.client_uuid)
        hold(alert)
      }
      if (byUuid.size > 2 * rows.value.length) show()
    }
    for (const uuid of gone) byUuid.delete(uuid)
  }

  async function loadLocalAlerts() {
    // Without a readable store the list stands on what it holds and on the server.
    await run(readStore, show).catch(() => {})
  }

  /** The server's row takes the place of the stored one, whatever state that is in. */
  async function mergeServerAlerts(sent: readonly ServerAlertRow[]) {
    await storeServerRows(STORES.ALERTS, sent, (stored, row) => serverCopy(row, stored, user), {
      ignore: ['hours_since_creation'],
    }).catch(() => {}) // The rows are shown all the same, and the next pull stores them.
    for (const row of sent) {
      if (row.client_uuid) hold(serverCopy(row, byUuid.get(row.client_uuid)?.alert, user))
    }
    show()
  }

  return { rows, reading: loading, loadLocalAlerts, mergeServerAlerts }
}
