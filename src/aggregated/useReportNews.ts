import { STORES } from '@/records/database/stores'
import { isRecord } from '@/records/guards'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useRefusalNews } from '@/shell/screen/useRefusalNews'

/** Hears whenever the server has taken or refused a report, or a refused one was dealt with. */
export function useReportNews(listener: () => unknown) {
  useAppEvent('sync-engine:aggregated-synced', listener)
  useRefusalNews(record => {
    if (isRecord(record) && record.store === STORES.AGGREGATED_SUBMISSIONS) void listener()
  })
}
