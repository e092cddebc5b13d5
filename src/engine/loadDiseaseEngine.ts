import type { DiseaseEngine } from './diseaseEngine'

let loading: Promise<DiseaseEngine> | undefined

/**
 * Loads the disease engine once and publishes it as `DISEASES`. Whoever needs it awaits this, so
 * that its tables never delay the first screen. After a failure the next call tries again.
 */
export function loadDiseaseEngine(): Promise<DiseaseEngine> {
  loading ??= start().catch(error => {
    loading = undefined
    throw error
  })
  return loading
}

async function start() {
  const { startDiseaseEngine } = await import('./diseaseEngine')
  return startDiseaseEngine()
}
