import { caseLog } from './caseLog'

type Notifier = typeof import('@/alerts/notices/alertNotifier')

/** Raises a notice on the phone. The form never waits for it, and works on without it. */
export function notify(raise: (notifier: Notifier) => unknown) {
  import('@/alerts/notices/alertNotifier')
    .then(raise)
    .catch(error => caseLog.warn('alertNotifier failed', error))
}
