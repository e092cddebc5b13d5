/*
 * Loads the provinces and districts of the country from the server and keeps them for the form's
 * choices and checks. A failed load is only logged, and the lists from before stay in use.
 */
import { type Ref, shallowRef } from 'vue'
import { logger } from '@/records/logger/logger'
import { row, texts } from '@/records/rowReader'
import { useLatest } from '@/shell/screen/useLatest'
import { listCollection } from './geoRequests'

const readProvince = row(texts('id', 'name'))
const readDistrict = row(texts('id', 'name', 'province_id'))

type GeoProvince = ReturnType<typeof readProvince>
export type GeoDistrict = ReturnType<typeof readDistrict>

/**
 * The order matters: `loadDirectories` takes the provinces from place 0 and the districts from
 * place 1.
 */
function requestDirectories(country: string) {
  return Promise.all([
    listCollection('provinces', country),
    listCollection('districts', country),
    listCollection('hospitals', country),
  ])
}

/** The provinces and districts under the server's own ids, which the bundle does not carry. */
export function useDirectories(country: Readonly<Ref<string>>) {
  // Shallow, so a list has to be replaced whole for the screen to notice.
  const provinces = shallowRef<GeoProvince[]>([])
  const districts = shallowRef<GeoDistrict[]>([])
  const { run } = useLatest()

  /** They are taken together or not at all, so that no district lacks its province. */
  async function loadDirectories() {
    if (!globalThis.SERVER_URL) return
    await run(
      () => requestDirectories(country.value),
      lists => {
        // Leaves before either list is assigned, whichever request failed.
        const failure = lists.find(list => list.failure)?.failure
        if (failure)
          return logger.warn('[POEs] loadDirectories', { extra: { error: failure.message } })
        provinces.value = lists[0].rows.map(readProvince)
        districts.value = lists[1].rows.map(readDistrict)
      },
    )
  }

  async function ensureDirectories() {
    // Asks the server only while one of the lists is empty; otherwise the form opens without
    // waiting for them.
    if (!provinces.value.length || !districts.value.length) await loadDirectories()
  }

  return { provinces, districts, loadDirectories, ensureDirectories }
}
