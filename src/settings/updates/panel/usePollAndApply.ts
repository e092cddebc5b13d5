/*
 * Runs a forced update check or the installation of a downloaded bundle, one at a time, and
 * reports the outcome both to the event log and as a message to the person at the screen. The two
 * actions share a pair of busy flags, which are tested and set before the first await, so a second
 * press cannot slip in between. A check also consults the circuit breaker and tells it how the
 * check ended; applying leaves the breaker alone.
 */
import { promiseTimeout } from '@vueuse/core'
import { ref } from 'vue'
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { settleWithin } from '../../settleWithin'
import { updater } from '../updater'
import type { Breaker } from './circuitBreaker'
import type { LogEvent } from './eventLog'
import type { ShowFeedback } from './feedback'

const POLL_LIMIT_MS = 15_000
const POLL_ATTEMPTS = 2
const POLL_RETRY_MS = 1200
const APPLY_LIMIT_MS = 12_000

/** The two things that a tester asks of the updater itself. They exclude each other. */
export function usePollAndApply(logEvent: LogEvent, showFeedback: ShowFeedback, breaker: Breaker) {
  const isPolling = ref(false)
  const isApplying = ref(false)

  /** Only a call that throws is tried again, each time after twice the wait. */
  async function retryWithBackoff<T>(
    call: () => Promise<T>,
    attempts: number,
    baseMs: number,
    label: string,
  ) {
    // No end condition is needed: the loop is left by the return, or by the throw on the last
    // attempt.
    for (let attempt = 1; ; attempt += 1) {
      try {
        return await call()
      } catch (error) {
        logEvent(
          'warn',
          'retry',
          `${label} attempt ${attempt}/${attempts} failed: ${errorText(error)}`,
        )
        if (attempt >= attempts) throw error
        // A base of 1200 ms gives waits of 1200, 2400 and 4800 ms. A poll has two attempts, so
        // only the first of these occurs.
        await promiseTimeout(baseMs * 2 ** (attempt - 1))
      }
    }
  }

  function isBlocked(source: 'poll' | 'apply') {
    const isBusy = isPolling.value || isApplying.value
    if (isBusy) logEvent('warn', source, 'Blocked — another operation in progress')
    return isBusy
  }

  function tellPollSucceeded() {
    const succeeded = (outcome: string, shown: string) => {
      logEvent('ok', 'poll', `Poll succeeded. ${outcome}`)
      showFeedback(shown, 'success')
    }
    if (updater.lastResult === 'no_new') {
      return succeeded(
        'Server: no new version (up to date)',
        t('Server: no new version (up to date)'),
      )
    }
    const outcome = `${updater.lastResult} — ${updater.latestKnown?.version ?? 'version unknown'}`
    succeeded(`Server: ${outcome}`, tf('Server: {outcome}', { outcome }))
  }

  async function forcePoll() {
    if (isBlocked('poll')) return
    if (breaker.circuit.open) return logEvent('warn', 'poll', 'Blocked — circuit breaker is open')
    isPolling.value = true
    logEvent('info', 'poll', 'Force poll initiated (timeout=15s, max_retries=2)')
    try {
      // An answer with ok false is a normal return for retryWithBackoff, so it is not tried again.
      const attempts = retryWithBackoff(updater.checkNow, POLL_ATTEMPTS, POLL_RETRY_MS, 'poll')
      // The 15 seconds cover both attempts and the wait between them, not each attempt.
      const result = await settleWithin(attempts, POLL_LIMIT_MS, 'poll')
      if (result.ok) {
        breaker.closeCircuit()
        tellPollSucceeded()
      } else {
        breaker.recordFailure()
        const error = result.error || updater.lastError || '—'
        logEvent('error', 'poll', `Poll failed. reason=${result.reason} error=${error}`)
        showFeedback(
          tf('Poll failed: {reason}', { reason: updater.lastError || result.reason }),
          'danger',
        )
      }
    } catch (error) {
      // However many attempts were made, a poll that throws adds a single failure to the breaker.
      breaker.recordFailure()
      logEvent('error', 'poll', `Poll threw: ${errorText(error)}`)
      showFeedback(errorText(error), 'danger')
    }
    // Reached after success, failure and throw alike; the early returns above come before the flag
    // is set.
    isPolling.value = false
  }

  async function applyUpdate() {
    if (isBlocked('apply')) return
    if (!updater.downloaded) {
      logEvent('warn', 'apply', 'Blocked — no downloaded bundle to apply')
      return showFeedback(t('No downloaded bundle to apply.'), 'danger')
    }
    isApplying.value = true
    logEvent(
      'info',
      'apply',
      `Applying bundle ${updater.latestKnown?.version ?? 'unknown'} — app will reload`,
    )
    try {
      const result = await settleWithin(updater.applyDownloadedNow(), APPLY_LIMIT_MS, 'apply')
      if (result.ok) logEvent('ok', 'apply', 'Apply call returned ok — app should reload now')
      else {
        // These defaults stand in for undefined only. The message below prefers the updater's own
        // last error to the reason.
        const { reason = '—', error = updater.lastError } = result
        logEvent('error', 'apply', `Apply failed: reason=${reason} error=${error}`)
        showFeedback(
          tf('Apply failed: {reason}', { reason: updater.lastError || reason }),
          'danger',
        )
      }
    } catch (error) {
      logEvent('error', 'apply', `Apply threw: ${errorText(error)}`)
      showFeedback(errorText(error), 'danger')
    }
    isApplying.value = false
  }

  return { isPolling, isApplying, forcePoll, applyUpdate }
}
