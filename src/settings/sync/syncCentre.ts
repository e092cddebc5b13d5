/*
 * Joins figures, engine panel and sending into one shared screen state; the figures come first
 * because the other two reload them.
 */
import { defineScreenState } from '@/shell/screen/screenState'
import { useEnginePanel } from './engine/useEnginePanel'
import { useSending } from './useSending'
import { useSyncStats } from './useSyncStats'

export const [provideSyncCentre, useSyncCentre] = defineScreenState(() => {
  const stats = useSyncStats()
  const engine = useEnginePanel(stats.loadStats)
  return { stats, engine, sending: useSending(stats, engine.reloadAfterNextFlush) }
})
