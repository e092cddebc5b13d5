/*
 * Loads the local notification wrapper, then tries its permission query, its list of pending
 * notices and a schedule for a time gone by. No permission is requested: without it the first
 * probe warns and the last one skips. The only notice made here has a fixed id and is cancelled
 * afterwards.
 */
import { answered } from '../probe'
import { runtimePlatform } from '../runtimePlatform'
import { wrapperSuite } from './wrapperSuite'

/**
 * Shared by `schedule` and `cancel`, so the cancel meets the notice that the probe made.
 */
const NOTICE_ID = 987_654_321

export const probeNotifications = wrapperSuite(
  {
    load: () => import('@/shell/plugins/localNotifications'),
    needs: ['hasPermission'],
    found: 'hasPermission / requestPermission / schedule exported.',
  },
  () => [
    {
      id: 'has-permission',
      name: 'hasPermission() resolves',
      threw: 'hasPermission() threw.',
      async check({ pass, warn, fail }, { hasPermission }) {
        const isGranted = await answered('hasPermission', hasPermission())
        // The type comes first, since a truthy non-boolean would otherwise pass as granted on the
        // next line.
        if (typeof isGranted !== 'boolean') return fail('Returned non-boolean.')
        if (isGranted) return pass('Permission is granted.')
        const hint = runtimePlatform().isNative
          ? 'Tap "Capabilities & help" → toggle reminders, then accept the OS prompt.'
          : 'On web this is expected.'
        return warn('Permission not granted.', hint)
      },
    },
    {
      id: 'list-pending',
      name: 'listPending() returns an array',
      threw: 'listPending() threw.',
      async check({ pass, fail }, { listPending }) {
        const pending = await answered('listPending', listPending())
        return Array.isArray(pending)
          ? pass(`Pending count: ${pending.length}`)
          : fail('listPending() did not return an array.')
      },
    },
    {
      id: 'refuses-past',
      name: 'schedule() shows a past date at once',
      threw: 'schedule(past) threw.',
      async check({ pass, fail, skip }, { hasPermission, schedule, cancel }) {
        // `schedule` would ask for it, and a diagnosis asks for nothing.
        if (!(await answered('hasPermission', hasPermission())))
          return skip('Permission not granted.')
        try {
          // One minute back. The wrapper is expected to accept such a time and answer true.
          const aMinuteAgo = Date.now() - 60_000
          return (await answered('schedule', schedule(NOTICE_ID, 'diag', 'past', aMinuteAgo)))
            ? pass('schedule(past) showed the notice at once.')
            : fail('schedule(past) returned false.')
        } finally {
          // Runs after a pass, a failure and a throw alike. The `await` inside the return holds it
          // back until `schedule` has answered or failed, and the verdict does not wait for the
          // cancel.
          void cancel(NOTICE_ID)
        }
      },
    },
  ],
)
