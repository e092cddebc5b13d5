import { ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { castrelError } from '@/shell/widgets/toasts'

/**
 * Makes one PDF at a time. The download or the share sheet tells of success, a toast of a failure.
 * `build` takes its figures before its first wait, since a load may bring others meanwhile.
 */
export function usePdfExport(report: 'primary' | 'secondary', build: () => Promise<unknown>) {
  const exporting = ref(false)

  async function exportPdf() {
    if (exporting.value) return
    exporting.value = true
    try {
      await build()
    } catch (error) {
      console.error(`[report] ${report} screening PDF export failed:`, error)
      const message = errorText(error) || t('unexpected error')
      void castrelError(tf('Could not export the report: {message}', { message }))
    } finally {
      exporting.value = false
    }
  }

  return { exporting, exportPdf }
}
