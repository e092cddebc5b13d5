/*
 * Offers a country's published report templates from the phone's cache and replaces them with the
 * server's when a pull succeeds. Both sources end in `show`, so the list is filtered and sorted
 * alike. A pull that fails or finds the phone offline leaves the list as it is and records the
 * trouble, from which the note, the error and the offline flag are derived.
 */
import { computed, ref, shallowRef } from 'vue'
import { deviceStorage } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { askPatiently } from '@/records/server/askPatiently'
import { formatTime } from '@/records/time/timeText'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { type AggregatedTemplate, readTemplate, templateRows } from '../model/template'
import { countryOf, failureReason } from '../requests'
import { cachedTemplates, cacheTemplates } from '../templateCache'

const LAST_PULL_KEY = 'agg_hub_last_sync'

/** What kept the last pull from its end. */
type Trouble = 'offline' | { reason: string }

function errorOf(trouble: Trouble) {
  if (trouble !== 'offline') return tf('{reason} · Check the connection, then try again.', trouble)
  return t(
    'This phone is offline and has not downloaded the report form yet · Connect to the internet once, then try again.',
  )
}

function noteOf(trouble: Trouble) {
  if (trouble === 'offline') return t('Offline — using the form saved on this phone.')
  // Without a time the shorter sentence is chosen, so the note does not break off after "at".
  const time = formatTime(deviceStorage.get(LAST_PULL_KEY))
  return tf(
    time
      ? 'Could not refresh the report form · {reason} · Using the copy saved on this phone at {time}.'
      : 'Could not refresh the report form · {reason} · Using the copy saved on this phone.',
    { ...trouble, time },
  )
}

/** The country's published templates: those on this phone, until the server has told its own. */
export function usePublishedTemplates() {
  const user = useUser()
  const country = countryOf(user)
  const templates = shallowRef<AggregatedTemplate[]>([])
  const trouble = ref<Trouble | null>(null)
  const { run } = useLatest()

  function show(all: AggregatedTemplate[]) {
    // `filter` returns a new array, so the sort does not reorder the caller's.
    templates.value = all
      .filter(template => template.status === 'PUBLISHED')
      .sort((a, b) => a.template_name.localeCompare(b.template_name))
  }

  async function download(signal: AbortSignal) {
    const answer = await askPatiently('/aggregated-templates/published', {
      query: { user_id: user.id, country_code: country },
      signal,
    })
    // Leaves before the answer is judged or cached; a request that was called off would otherwise
    // raise an error or overwrite the cache.
    if (signal.aborted) return []
    const rows = answer.accepted ? templateRows(answer.data) : null
    // A refused answer and an accepted one without usable rows both end here, and
    // `pullPublishedTemplates` turns the error into trouble.
    if (!rows) throw new Error(failureReason(answer))
    // Caches the rows as received, before they are read. If this rejects, the pull counts as
    // failed and the list in view stays.
    await cacheTemplates(rows, country)
    return rows.map(readTemplate)
  }

  async function pullPublishedTemplates() {
    if (!isOnline.value) {
      trouble.value = 'offline'
      return
    }
    try {
      await run(download, published => {
        show(published)
        // Set only after a pull that went through, so the time in the note is that of the last
        // success.
        deviceStorage.set(LAST_PULL_KEY, new Date().toISOString())
        trouble.value = null
      })
    } catch (error) {
      // Caught here and not passed on, so a caller that awaits the pull can go on with the
      // templates it has.
      trouble.value = { reason: errorText(error) }
    }
  }

  return {
    templates,
    isOffline: computed(() => trouble.value === 'offline'),
    /** Said above the form, while there is one to go on with. */
    loadNote: computed(() =>
      trouble.value && templates.value.length ? noteOf(trouble.value) : '',
    ),
    loadError: computed(() => (trouble.value ? errorOf(trouble.value) : '')),
    readCache: async () => show(await cachedTemplates(country)),
    pullPublishedTemplates,
  }
}
