import { deviceStorage } from '@/records/keyValueStorage'
import { initCountries } from '@/reference/countries'
import { initPoeMain } from '@/reference/pointsOfEntry'

export interface ReferenceFigures {
  setMs: number
}

export default async function measure(): Promise<ReferenceFigures> {
  // The start-up has read other settings by then, so the browser has opened its storage.
  deviceStorage.keys()
  const start = performance.now()
  initCountries()
  initPoeMain()
  return { setMs: performance.now() - start }
}
