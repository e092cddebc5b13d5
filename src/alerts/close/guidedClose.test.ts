/*
 * Checks how a guided close proposes, keeps and sends an outcome. The first suite feeds partial
 * case files to inferCaseOutcome and compares the fields that matter. The second drives the wizard
 * through an alert lifecycle against a test server, then looks at the writes that arrived, the
 * rows they left or the form itself. The world is set up anew before each test of that suite, and
 * wizardOn points the shared id at the alert in question.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { markRaw, reactive, ref } from 'vue'
import { whileSending } from '@/records/sync/testing'
import { setOnline } from '@/shell/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import { addTask, recordOutcome, rowsOfAlert } from '../../../app-server/rows/alertWork'
import { blankOutcome } from '../caseOutcome'
import { readCaseFile } from '../lifecycle/caseFile/caseFile'
import { flushAlertOutbox } from '../lifecycle/outbox/flush'
import { alertWrites, startWithAlerts } from '../lifecycle/testing'
import { useAlertLifecycle } from '../lifecycle/useAlertLifecycle'
import { type CloseIntent, inferCaseOutcome } from './closeIntents'
import { useGuidedClose } from './useGuidedClose'

// Vitest hoists both mocks above the imports, so the wizard loads with them in place and the toast
// can be checked as a call.
vi.mock('@/shell/widgets/toasts')
vi.mock('../notices/alertNotifier')

describe('the proposed outcome', () => {
  // Cholera and dengue tie at 40, so the first of them has to win. Typhoid leads the list with a
  // confidence given as text, which must not put it on top.
  const suspected_diseases = [
    { disease_code: 'typhoid', confidence: '12' },
    { disease_code: 'cholera', confidence: 40 },
    { disease_code: 'dengue', confidence: 40 },
  ]
  // The positive sample comes second and says so only in its status, so neither the order nor the
  // missing result may hide it.
  const samples = [{ result: 'Negative' }, { sample_status: 'POSITIVE' }]
  // The tier is in lower case, as matching must not depend on that.
  const alert = { ihr_tier: 'tier_1', risk_level: 'HIGH' }

  it.each<[CloseIntent, object, object]>([
    [
      'RESOLVED_RECOVERED',
      { samples },
      { case_classification: 'CONFIRMED', lab_status: 'POSITIVE' },
    ],
    [
      'RESOLVED_RECOVERED',
      { samples: [{}] },
      { case_classification: 'SUSPECTED', lab_status: 'PENDING' },
    ],
    [
      'DECEASED',
      { suspected_diseases },
      { case_classification: 'PROBABLE', lab_disease_code: 'cholera' },
    ],
    [
      'TRANSFERRED',
      { suspected_diseases },
      { case_classification: 'SUSPECTED', lab_status: 'NOT_TESTED' },
    ],
    ['LOST_TO_FOLLOWUP', { alert }, { ph_action: 'IHR_NOTIFIED', ihr_notified: true }],
    ['FALSE_POSITIVE', { alert }, { ph_action: 'STANDARD_SURVEILLANCE', ihr_notified: true }],
    ['DUPLICATE', { alert: { risk_level: 'HIGH' } }, { ph_action: 'ENHANCED_SURVEILLANCE' }],
  ])('for %s follows the case file (%#)', (intent, caseFile, outcome) => {
    // Each row gives only part of a case file, and toMatchObject compares only the fields that the
    // row names.
    expect(inferCaseOutcome(intent, readCaseFile(caseFile))).toMatchObject(outcome)
  })

  // The 0 is a recorded "no": it has to come out as false even for a tier 1 alert, where the
  // proposal would otherwise be true.
  const confirmed = { case_classification: 'CONFIRMED', lab_status: 'POSITIVE', ihr_notified: 0 }
  const discarded = { case_classification: 'DISCARDED', case_classification_reason: 'Not a case' }

  // There are no samples here. A confirmed case with an empty result must not be called untested,
  // but a recorded NOT_TESTED stands. A false positive gives up the confirmation, so its status
  // falls back to NOT_TESTED.
  it.each<[CloseIntent, string, string]>([
    ['DECEASED', '', ''],
    ['DECEASED', 'NOT_TESTED', 'NOT_TESTED'],
    ['FALSE_POSITIVE', '', 'NOT_TESTED'],
  ])('for %s of a confirmed case with the result "%s" says "%s"', (intent, lab_status, said) => {
    const case_outcome = { case_classification: 'CONFIRMED', lab_status }
    expect(inferCaseOutcome(intent, readCaseFile({ case_outcome })).lab_status).toBe(said)
  })

  // Outcomes without a source count as an officer's and keep their classification, unless it is
  // SUSPECTED or the intent is a false positive. Of those from WIZARD only CONFIRMED is kept.
  it.each<[CloseIntent, object, object]>([
    [
      'TRANSFERRED',
      { ...confirmed, ph_action: 'OUTBREAK_RESPONSE', outbreak_status: 'CLUSTER' },
      {
        ...confirmed,
        case_classification_reason: '',
        clinical_outcome: 'TRANSFERRED',
        ph_action: 'OUTBREAK_RESPONSE',
        outbreak_status: 'CLUSTER',
        ihr_notified: false,
      },
    ],
    ['DECEASED', { ...confirmed, source: 'WIZARD' }, { case_classification: 'CONFIRMED' }],
    ['FALSE_POSITIVE', confirmed, { case_classification: 'DISCARDED', lab_status: 'POSITIVE' }],
    ['DECEASED', discarded, { ...discarded, ph_action: 'OUTBREAK_INVESTIGATION' }],
    ['DECEASED', { ...discarded, source: 'WIZARD' }, { case_classification: 'PROBABLE' }],
    ['CUSTOM', { ...discarded, source: 'WIZARD' }, { case_classification: 'SUSPECTED' }],
    [
      'RESOLVED_RECOVERED',
      { case_classification: 'SUSPECTED', lab_status: 'POSITIVE', lab_disease_code: 'A98.4' },
      { case_classification: 'CONFIRMED', lab_disease_code: 'A98.4' },
    ],
    ['DECEASED', { lab_status: 'PENDING' }, { lab_status: 'NEGATIVE' }],
    ['DECEASED', { lab_status: 'INCONCLUSIVE' }, { lab_status: 'INCONCLUSIVE' }],
  ])('for %s keeps what was recorded: %j', (intent, case_outcome, outcome) => {
    // The sample is negative in every row, so a POSITIVE or INCONCLUSIVE in the result can only
    // come from the record.
    const caseFile = { alert, suspected_diseases, samples: [{ result: 'neg.' }], case_outcome }
    expect(inferCaseOutcome(intent, readCaseFile(caseFile))).toMatchObject(outcome)
  })
})

describe('the guided close', () => {
  let world: ReturnType<typeof startWithAlerts>
  // Handed to the lifecycle as a ref, so that a test can move the screen to another alert halfway.
  const id = ref(0)

  beforeEach(() => {
    world = startWithAlerts('national')
  })

  // The case file is loaded before the wizard starts, because the blockers and the proposal are
  // read from it. The host is a plain object, so its case file stays the one loaded here.
  async function wizardOn(alertId: number, intent: CloseIntent) {
    id.value = alertId
    const lifecycle = useAlertLifecycle(id)
    const wizard = useGuidedClose({ lifecycle, caseFile: await lifecycle.loadCaseFile() })
    wizard.pickIntent(intent)
    return wizard
  }

  it('closes the alert that was confirmed, though its screen has moved on', async () => {
    const wizard = await wizardOn(world.open.id, 'FALSE_POSITIVE')
    // Switches to the other alert during the sending; both writes must still go to the one that
    // was open at submission.
    whileSending(async () => (id.value = world.blocked.id))
    // The first call gives the function that does the writing, or null while blockers hold; the
    // second call runs it.
    await wizard.submitGuidedClose()?.()
    // The order counts too: the outcome goes out before the close.
    expect(alertWrites(world.server).map(({ path }) => path)).toEqual([
      `/alerts/${world.open.id}/case-outcome`,
      `/alerts/${world.open.id}/close`,
    ])
    expect(world.open).toMatchObject({ status: 'CLOSED', close_category: 'FALSE_POSITIVE' })
  })

  it.each([true, false])('keeps the outcome that was recorded before, online: %s', async online => {
    const lifecycle = useAlertLifecycle(world.open.id)
    await lifecycle.loadCaseFile()
    // Offline, the outcome cannot have reached the server when the wizard starts, so the proposal
    // has to take it from what the lifecycle holds.
    setOnline(online)
    const recorded = { lab_status: 'POSITIVE', lab_disease_code: 'A98.4' } as const
    const cluster = { case_classification: 'CONFIRMED', outbreak_status: 'CLUSTER' } as const
    await lifecycle.recordOutcome({ ...blankOutcome(), ...recorded, ...cluster })
    const wizard = useGuidedClose({ lifecycle, caseFile: lifecycle.caseFile.value })
    wizard.pickIntent('RESOLVED_RECOVERED')
    await wizard.submitGuidedClose()?.()
    setOnline(true)
    // The offline run needs this before the server's rows can be checked.
    await flushAlertOutbox()
    // The last row is the wizard's own: it adds RECOVERED and must repeat the result and the
    // cluster recorded earlier.
    expect(rowsOfAlert(world.server.state, 'alert_outcomes', world.open).at(-1)).toMatchObject({
      ...recorded,
      ...cluster,
      clinical_outcome: 'RECOVERED',
    })
    expect(world.open.status).toBe('CLOSED')
  })

  it.each(['refused', 'held back'])('begins with no outcome that was %s', async end => {
    const lifecycle = useAlertLifecycle(world.open.id)
    await lifecycle.loadCaseFile()
    setOnline(false)
    await lifecycle.recordOutcome({ ...blankOutcome(), case_classification: 'DISCARDED' })
    setOnline(true)
    const deed = { state: world.server.state, alert: world.open }
    // Two ways for a waiting outcome to fail: a colleague's is already on the server, or the
    // server answers with 422.
    if (end === 'held back') recordOutcome(deed, { case_classification: 'CONFIRMED' })
    else world.server.fail(`/alerts/${world.open.id}/case-outcome`, { status: 422 })
    await flushAlertOutbox()
    await lifecycle.loadCaseFile()
    world.server.fail('/alerts', { status: 503 }, 2)
    await flushAlertOutbox()
    // DISCARDED must not come back either way: the colleague's CONFIRMED counts, or nothing at all
    // after a refusal.
    const recorded = end === 'held back' ? 'CONFIRMED' : undefined
    expect(lifecycle.recordedOutcome.value?.case_classification).toBe(recorded)
  })

  it('takes over what a colleague has recorded since, but for the fields that were edited', async () => {
    const lifecycle = useAlertLifecycle(world.open.id)
    await lifecycle.loadCaseFile()
    // The reactive host unwraps the caseFile ref, so a reload reaches the wizard. markRaw keeps
    // the lifecycle out of that, since the wizard reads its refs through .value.
    const host = reactive({ lifecycle: markRaw(lifecycle), caseFile: lifecycle.caseFile })
    const { form, pickIntent } = useGuidedClose(host)
    pickIntent('RESOLVED_RECOVERED')
    form.outcome.notes = 'Went home'
    const theirs = { case_classification: 'CONFIRMED', notes: 'From the laboratory' }
    // Written straight to the server, so that only the reload below can bring it in.
    recordOutcome({ state: world.server.state, alert: world.open }, theirs)
    await lifecycle.loadCaseFile({ silent: true })
    expect(form.outcome).toMatchObject({ case_classification: 'CONFIRMED', notes: 'Went home' })
  })

  it('records the outcome of a custom close only where the officer has filled it in', async () => {
    const { form, submitGuidedClose } = await wizardOn(world.open.id, 'CUSTOM')
    // One field that differs from the proposal is enough for a custom close to record an outcome.
    form.outcome.clinical_outcome = 'DECEASED'
    await submitGuidedClose()?.()
    expect(alertWrites(world.server)).toMatchObject([
      { path: `/alerts/${world.open.id}/case-outcome`, body: { clinical_outcome: 'DECEASED' } },
      { path: `/alerts/${world.open.id}/close` },
    ])
  })

  it('overrides blockers only with a reason, and closes alone when custom and untouched', async () => {
    const { form, submitGuidedClose } = await wizardOn(world.blocked.id, 'CUSTOM')
    // "Short" is padded with blanks to 30 characters, which must not pass for a reason.
    Object.assign(form, { step: 'confirm', useOverride: true, overrideReason: 'Short'.padEnd(30) })
    expect(submitGuidedClose()).toBeNull()
    expect(form.step).toBe('blockers')

    // Exactly 30 characters, so the limit itself has to be enough.
    form.overrideReason = 'The ministry has taken it over'
    form.closeArguments.close_note = 'See the ministry'
    await submitGuidedClose()?.()
    const close_note = 'See the ministry'
    const body = { close_category: 'OTHER', close_note, override_blocking_followups: 1 }
    // A single write: no outcome field was touched, and toMatchObject also compares the length of
    // a list.
    expect(alertWrites(world.server)).toMatchObject([{ body }])
    expect(world.blocked.status).toBe('CLOSED')
  })

  it('tells of a blocker that only the server knew', async () => {
    const wizard = await wizardOn(world.open.id, 'DECEASED')
    const task = { action_code: 'BURIAL', action_label: null, due_at: null }
    const deed = { state: world.server.state, alert: world.open }
    // Added after the case file was loaded, so only the server's answer to the close can tell of
    // it.
    addTask(deed, { ...task, status: 'PENDING', blocks_closure: 1 })
    await wizard.submitGuidedClose()?.()
    expect(castrelToast).toHaveBeenLastCalledWith(expect.stringMatching(/^1 blocking/), 'warning')
  })

  it('marks all blockers not applicable once the reason has ten characters', async () => {
    const { form, markAllNotApplicable } = await wizardOn(world.blocked.id, 'TRANSFERRED')
    // The first reason has 11 characters with its blanks but 9 without them; the full stop brings
    // the second to 10.
    for (const [reason, step] of [
      [' Went home ', 'blockers'],
      ['Went home.', 'confirm'],
    ]) {
      Object.assign(form, { bulkReason: reason })
      await markAllNotApplicable()
      expect(form.step).toBe(step)
    }
    // Both come from the second round, as the first returns before anything is sent.
    expect(alertWrites(world.server)).toHaveLength(2)
  })
})
