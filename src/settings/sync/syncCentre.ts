import { createInjectionState } from '@vueuse/core'
import { useEnginePanel } from './engine/useEnginePanel'
import { useSending } from './useSending'
import { useSyncStats } from './useSyncStats'

const [provideSyncCentre, injectSyncCentre] = createInjectionState(() => {
  const stats = useSyncStats()
  const engine = useEnginePanel(stats.loadStats)
  return { stats, engine, sending: useSending(stats, engine.reloadAfterNextFlush) }
})

export { provideSyncCentre }

export function useSyncCentre() {
  const centre = injectSyncCentre()
  if (!centre) throw new Error('This belongs inside the sync centre')
  return centre
}
