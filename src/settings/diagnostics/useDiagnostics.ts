/*
 * Runs the diagnostics and holds the state that their screen shows. `start` clears the last
 * results, and `runAllDiagnostics` hands over suites through `addSuite`, so the list can grow
 * during the run. The complete run is stored only at the end, and the report is copied from that.
 * Counts and the filtered list are derived from the suites.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { copyText } from '@/shell/plugins/copyText'
import { useView } from '@/shell/screen/useView'
import { toaster } from '@/shell/widgets/toaster'
import type { ProbeStatus } from './probe'
import {
  countByStatus,
  type DiagnosticsRun,
  type ProbeSuiteResult,
  reportText,
  runAllDiagnostics,
} from './runDiagnostics'

const toast = toaster(2000)

/** One run at a time, and a new one at every entry. */
export function useDiagnostics() {
  // Shallow, so only a new array is noticed: `addSuite` replaces it, where a push would change
  // nothing on screen.
  const suites = shallowRef<ProbeSuiteResult[]>([])
  /** Null during a run, and after one that broke down. */
  const finishedRun = shallowRef<DiagnosticsRun | null>(null)
  const isRunning = ref(false)
  const filter = ref<ProbeStatus | 'all'>('all')
  const isOpen = reactive<Record<string, boolean>>({})

  const counts = computed(() => countByStatus(suites.value.flatMap(({ tests }) => tests)))
  // Under the filter 'fail', a suite with three passes and one failure keeps one test, and a suite
  // without failures disappears. `overall` is copied along and still speaks for the whole suite.
  const shownSuites = computed(() => {
    if (filter.value === 'all') return suites.value
    return suites.value
      .map(suite => ({ ...suite, tests: suite.tests.filter(test => test.status === filter.value) }))
      .filter(({ tests }) => tests.length > 0)
  })

  function addSuite(suite: ProbeSuiteResult) {
    suites.value = [...suites.value, suite]
    // Set afresh in each run, so suites with trouble open and the others close, whatever was
    // toggled before.
    isOpen[suite.id] = suite.overall === 'fail' || suite.overall === 'partial'
  }

  async function start() {
    // The flag is set before the first `await`, so a second call during a run returns here and
    // cannot mix its suites in.
    if (isRunning.value) return
    isRunning.value = true
    suites.value = []
    finishedRun.value = null
    try {
      finishedRun.value = await runAllDiagnostics(addSuite)
    } catch (error) {
      // Suites that arrived before the crash stay listed, but with `finishedRun` still null there
      // is no report to copy.
      toast(tf('Diagnostics crashed: {message}', { message: errorText(error) }), 'danger')
    } finally {
      isRunning.value = false
    }
  }

  async function copyReport() {
    if (!finishedRun.value) return
    const { way, failure } = await copyText(reportText(finishedRun.value))
    if (way === 'clipboard') toast(t('Report copied to clipboard.'))
    else if (way === 'field') toast(t('Report copied (legacy fallback).'))
    else toast(tf('Copy failed: {message}', { message: failure }), 'danger')
  }

  useView({ enter: start })
  return { suites, shownSuites, counts, finishedRun, isRunning, filter, isOpen, start, copyReport }
}
