import { useAppEvent } from './useAppEvent'

/** Hears whenever the server has refused a record for good, or somebody has dealt with a refused one. */
export function useRefusalNews(listener: (record: unknown) => unknown) {
  useAppEvent('sync-engine:needs-attention', listener)
  useAppEvent('sync-engine:needs-attention-cleared', listener)
}
