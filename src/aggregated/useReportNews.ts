import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import { useAppEvent } from '@/shell/screen/useAppEvent'

/** Hears whenever the server has taken or refused a report, or a refused one was dealt with. */
export function useReportNews(listener: () => unknown) {
  useAppEvent('sync-engine:aggregated-synced', listener)
  for (const name of ['needs-attention', 'needs-attention-cleared']) {
    useAppEvent(`sync-engine:${name}`, detail => {
      if (isRecord(detail) && detail.store === STORES.AGGREGATED_SUBMISSIONS) void listener()
    })
  }
}
