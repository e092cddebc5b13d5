import { ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { castrelError } from '@/shell/widgets/toasts'

const FRESH_MS = 60_000

interface PrintedReport {
  name: 'primary' | 'secondary'
  /** When its figures were last read. */
  readAt: () => number | null
  reload: () => Promise<unknown>
  /** Takes its figures before its first wait, since a load may bring others meanwhile. */
  build: () => Promise<unknown>
}

/**
 * Makes one PDF at a time, of figures that were read within the last minute. The download or the
 * share sheet tells of success, a toast of a failure.
 */
export function usePdfExport({ name, readAt, reload, build }: PrintedReport) {
  const exporting = ref(false)

  async function exportPdf() {
    if (exporting.value) return
    exporting.value = true
    try {
      if (Date.now() - (readAt() ?? 0) > FRESH_MS) await reload()
      await build()
    } catch (error) {
      console.error(`[report] ${name} screening PDF export failed:`, error)
      const message = errorText(error) || t('unexpected error')
      void castrelError(tf('Could not export the report: {message}', { message }))
    } finally {
      exporting.value = false
    }
  }

  return { exporting, exportPdf }
}
