/*
 * Holds the texts for testing an update by hand: an introduction, ten numbered steps, the database
 * rows to expect and the two verdicts. They are constants, except that the introduction takes the
 * application id from the build settings and the query is built for one device. The steps are
 * meant to be done in order, as the later ones rely on the bundle that step 5 applied.
 */
import { buildSettings } from '@/buildSettings'

// Texts here are marked up for `MarkedText`: **bold**, *emphasis* and `code`.

export interface OtaQaStep {
  /**
   * Other texts refer to steps by this number: step 2 sends the tester on to step 7, and the pass
   * verdict names steps 1 to 10. Renumbering means changing those as well.
   */
  n: number
  title: string
  detail: string
  expected: string
  /**
   * Left out where nothing seen in the step counts as a failure, as in step 2.
   */
  failCriteria?: string
}

/**
 * The escaped backticks are markup for `code`, not the end of the template.
 */
export const QA_INTRODUCTION =
  `Do every step on a **physical Android device** with the training build (\`${buildSettings.appId}.training\`). ` +
  'Emulators and the web preview do *not* trigger real downloads. For each step record pass or fail, with a screenshot and the exported diagnostics.'

/**
 * Step 10 must agree with `SUITE_TESTS`: it speaks of ten tests and says that test 8 is skipped on
 * a native device.
 */
export const QA_STEPS: readonly OtaQaStep[] = [
  {
    n: 1,
    title: 'Confirm server has a bundle',
    detail: 'Tap **Force poll now** once, then read **Server latest** in the status summary.',
    expected: '**Server latest** shows a version.',
    failCriteria: 'It shows none: the bundle was never published. *Stop here.*',
  },
  {
    n: 2,
    title: 'Confirm starting state',
    detail: 'Read **Active bundle**. If it shows the new version already, go to step 7.',
    expected: '`builtin` on a fresh install.',
  },
  {
    n: 3,
    title: 'Force a server poll',
    detail: 'Tap **Force poll now** and watch the live event log.',
    expected:
      '`isChecking → true`, then `lastResult` changes to `available` or `no_new` within 5 s.',
    failCriteria: 'The result is `failed`, the app crashes, or the poll takes over 15 s.',
  },
  {
    n: 4,
    title: 'Watch the update banner',
    detail: 'Keep the app open while the bundle downloads.',
    expected:
      'The banner shows, the percentage climbs to 100, and the banner turns to **Update ready**.',
    failCriteria: 'The banner never shows, or the download stalls.',
  },
  {
    n: 5,
    title: 'Apply the update',
    detail: 'Tap **Apply update** in this panel, *or* apply it from the banner.',
    expected: 'The app relaunches onto the new bundle in about a second.',
    failCriteria: 'A crash, a freeze or a blank screen.',
  },
  {
    n: 6,
    title: 'Verify new version is active',
    detail: 'Open the settings again and read **Active bundle** under **Software updates**.',
    expected: 'It shows the new version, and the banner is gone.',
    failCriteria: 'It still reads `builtin`.',
  },
  {
    n: 7,
    title: 'DB event verification',
    detail: 'Ask the release engineer to run the verification query below for this device id.',
    expected: 'At least one `get` and one `set` event.',
    failCriteria: 'Any `set_fail` or `revert` event.',
  },
  {
    n: 8,
    title: 'Kill-and-relaunch test',
    detail: 'Force the app to close, then start it *cold*.',
    expected:
      'It stays on the new bundle: the updater confirmed the app as ready within its 10 s window.',
    failCriteria: 'It falls back to `builtin`. **This is a blocker.**',
  },
  {
    n: 9,
    title: 'Offline resilience test',
    detail: 'Switch flight mode on and force a poll. Go back online and force another.',
    expected: 'First `failed` with a transport error, then `no_new`.',
    failCriteria: 'The app crashes, or the poll still fails once online.',
  },
  {
    n: 10,
    title: 'Run the automated test suite',
    detail: 'Tap **Run full test suite** and wait for it to end.',
    expected:
      'All ten tests complete and all that apply pass. Test 8 is skipped on a native device.',
    failCriteria: 'Any ✗ on a physical device.',
  },
]

/**
 * Describes the result of `verificationQuery`, so the two change together.
 */
export const QA_EXPECTED_ROWS =
  'Expect at least one `get` (the poll) and one `set` (the apply), and no `set_fail` or `revert`. A `revert` means that the bundle crashed the app and was rolled back: **a blocker**.'

/**
 * `as const` keeps each tone a literal type instead of a plain string.
 */
export const QA_VERDICTS = [
  {
    tone: 'success',
    title: 'Pass',
    text: 'Steps 1 to 10 are complete, the new bundle is active and survives a relaunch, the database shows `set` and no `set_fail` or `revert`, and the suite is green.',
  },
  {
    tone: 'danger',
    title: 'Fail (blocker)',
    text: 'A crash at apply, a revert at relaunch, a `revert` event, no banner after a clean poll, or any red test on a native device.',
  },
] as const

/** For the update service's database. Somebody will paste it there, so the id is quoted as SQL. */
export function verificationQuery(deviceId: string | null) {
  // A quote in the id is doubled, which is how SQL writes one inside a string: `a'b` becomes
  // `'a''b'`. Without an id a placeholder takes its place, to be filled in by hand. The rows come
  // newest first, so an event over a day old, or with 20 newer ones before it, does not show.
  return [
    'SELECT action, bundle_version, created_at',
    'FROM events',
    `WHERE device_id = '${(deviceId ?? '<device-id>').replaceAll("'", "''")}'`,
    "  AND created_at > NOW() - INTERVAL '1' DAY",
    'ORDER BY created_at DESC',
    'LIMIT 20;',
  ].join('\n')
}
