import { beforeEach, describe, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { whileSending } from '@/records/sync/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import { addTask } from '../../../app-server/rows/alertWork'
import { readCaseFile } from '../lifecycle/caseFile/caseFile'
import { alertWrites, startWithAlerts } from '../lifecycle/testing'
import { useAlertLifecycle } from '../lifecycle/useAlertLifecycle'
import { type CloseIntent, inferCaseOutcome } from './closeIntents'
import { useGuidedClose } from './useGuidedClose'

vi.mock('@/shell/widgets/toasts')
vi.mock('../notices/alertNotifier')

describe('the proposed outcome', () => {
  const suspected_diseases = [
    { disease_code: 'typhoid', confidence: '12' },
    { disease_code: 'cholera', confidence: 40 },
    { disease_code: 'dengue', confidence: 40 },
  ]
  const samples = [{ result: 'Negative' }, { sample_status: 'POSITIVE' }]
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
    expect(inferCaseOutcome(intent, readCaseFile(caseFile))).toMatchObject(outcome)
  })
})

describe('the guided close', () => {
  let world: ReturnType<typeof startWithAlerts>
  const id = ref(0)

  beforeEach(() => {
    world = startWithAlerts('national')
  })

  async function wizardOn(alertId: number, intent: CloseIntent) {
    id.value = alertId
    const lifecycle = useAlertLifecycle(id)
    const wizard = useGuidedClose({ lifecycle, caseFile: await lifecycle.loadCaseFile() })
    wizard.pickIntent(intent)
    return wizard
  }

  it('closes the alert that was confirmed, though its screen has moved on', async () => {
    const wizard = await wizardOn(world.open.id, 'FALSE_POSITIVE')
    whileSending(async () => (id.value = world.blocked.id))
    await wizard.submitGuidedClose()?.()
    expect(alertWrites(world.server).map(({ path }) => path)).toEqual([
      `/alerts/${world.open.id}/case-outcome`,
      `/alerts/${world.open.id}/close`,
    ])
    expect(world.open).toMatchObject({ status: 'CLOSED', close_category: 'FALSE_POSITIVE' })
  })

  it('overrides blockers only with a reason, and records no outcome for a custom close', async () => {
    const { form, submitGuidedClose } = await wizardOn(world.blocked.id, 'CUSTOM')
    Object.assign(form, { step: 'confirm', useOverride: true, overrideReason: 'Short'.padEnd(30) })
    expect(submitGuidedClose()).toBeNull()
    expect(form.step).toBe('blockers')

    form.overrideReason = 'The ministry has taken it over'
    await submitGuidedClose()?.()
    const body = { close_category: 'OTHER', close_note: null, override_blocking_followups: 1 }
    expect(alertWrites(world.server)).toMatchObject([{ body }])
    expect(world.blocked.status).toBe('CLOSED')
  })

  it('tells of a blocker that only the server knew', async () => {
    const wizard = await wizardOn(world.open.id, 'DECEASED')
    const task = { action_code: 'BURIAL', action_label: null, due_at: null }
    const deed = { state: world.server.state, alert: world.open }
    addTask(deed, { ...task, status: 'PENDING', blocks_closure: 1 })
    await wizard.submitGuidedClose()?.()
    expect(castrelToast).toHaveBeenLastCalledWith(expect.stringMatching(/^1 blocking/), 'warning')
  })

  it('marks all blockers not applicable once the reason has ten characters', async () => {
    const { form, markAllNotApplicable } = await wizardOn(world.blocked.id, 'TRANSFERRED')
    for (const [reason, step] of [
      [' Went home ', 'blockers'],
      ['Went home.', 'confirm'],
    ]) {
      Object.assign(form, { bulkReason: reason })
      await markAllNotApplicable()
      expect(form.step).toBe(step)
    }
    expect(alertWrites(world.server)).toHaveLength(2)
  })
})
