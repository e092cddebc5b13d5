/*
 * Follows the updater's fields and turns their changes into log lines from one source. The
 * progress flags are logged both when they rise and when they fall; the fields under `whenever`
 * only when they take a truthy value, so clearing an error leaves no line. It has to be called
 * during a component's setup, so that the watchers stop with that component.
 */
import { whenever } from '@vueuse/core'
import { watch } from 'vue'
import { isBadResult } from '../updateFacts'
import { updater } from '../updater'
import type { LogEvent, LogLevel } from './eventLog'

/** Writes a line for each change of the updater's state; none for the state that it finds. */
export function logUpdaterChanges(logEvent: LogEvent) {
  const log = (level: LogLevel, text: string) => logEvent(level, 'composable', text)

  watch(
    () => updater.isChecking,
    now => log('info', `isChecking → ${now}`),
  )
  watch(
    () => updater.isDownloading,
    now => log('info', `isDownloading → ${now || 'false (ended)'}`),
  )
  watch(
    () => updater.isApplying,
    now => log('info', `isApplying → ${now}`),
  )
  watch(
    () => updater.downloadPct,
    percent => {
      // The ends are left out, as the lines for `isDownloading` and `downloaded` mark them.
      if (updater.isDownloading && percent > 0 && percent < 100) log('info', `download ${percent}%`)
    },
  )
  // Only a change counts, so a second `no_new` straight after the first adds no line.
  whenever(
    () => updater.lastResult,
    (now, before) =>
      log(isBadResult(now) ? 'error' : 'ok', `lastResult: ${before ?? null} → ${now}`),
  )
  whenever(
    () => updater.lastError,
    text => log('error', `lastError: ${text}`),
  )
  whenever(
    () => updater.currentBundle?.version,
    (now, before) => log('ok', `bundle: ${before ?? null} → ${now}`),
  )
  whenever(
    () => updater.updateAvailable,
    () => log('ok', 'updateAvailable → true'),
  )
  whenever(
    () => updater.downloaded,
    () => log('ok', 'downloaded → true (ready to apply)'),
  )
  whenever(
    () => updater.pluginReady,
    () => log('info', 'pluginReady → true'),
  )
}
