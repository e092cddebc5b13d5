import { initCountries } from '@/reference/countries'
import { initPoeMain } from '@/reference/pointsOfEntry'

export interface ReferenceFigures {
  setMs: number
}

export default async function measure(): Promise<ReferenceFigures> {
  const start = performance.now()
  initCountries()
  initPoeMain()
  return { setMs: performance.now() - start }
}
