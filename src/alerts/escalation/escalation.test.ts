/*
 * Checks an alert's time targets, Annex 2 tier, place on the ladder and summed figures against one
 * fixed moment. Rows come from aged, which creates an alert some hours before NOW and lays the
 * case's own fields over it. Where hours matter the same NOW is passed in, so they come out exact
 * and the very edge of a target can be hit.
 */
import { mount } from '@vue/test-utils'
import { describe, expect, it } from 'vitest'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { sqlTimestamp } from '@/records/time/timestamps'
import { computeAlertKpis } from './alertKpis'
import EscalationLadder from './EscalationLadder.vue'
import { annex2Assessment, classifyIhrTier } from './ihrTier'
import { alertRoleScope, canActAtLevel, ESCALATION_LEVELS, nextEscalationStep } from './ladder'
import { computeTimeliness, slaChip } from './timeliness'

/**
 * Months count from 0 in Date.UTC, so this is noon on 20 May.
 */
const NOW = Date.UTC(2026, 4, 20, 12)
const ago = (hours: number) => sqlTimestamp(NOW - hours * 3_600_000)

/**
 * The fields are spread last and so can replace the defaults. High risk brings targets of 24, 48
 * and 360 hours.
 */
function aged(hours: number, fields: ServerAlertRow = {}): ServerAlertRow {
  return { status: 'OPEN', risk_level: 'HIGH', created_at: ago(hours), ...fields }
}

const acknowledged = (hoursAgo: number) =>
  ({ status: 'ACKNOWLEDGED', acknowledged_at: ago(hoursAgo) }) as const

describe('timeliness', () => {
  const critical = { risk_level: 'CRITICAL' } as const
  const own = (detect: number) => ({ sla_hours: { detect, notify: 6, respond: 48 } })

  // With own(6), 5 hours are within both 6-hour targets but past 0.75 × 6 = 4.5, hence at risk.
  // With own(8), 7 hours meet detect and miss notify. With own(0) the whole set is dropped for
  // that of high risk. The late close came 400 − 1 = 399 hours after creation, beyond 360.
  it.each<[string, ServerAlertRow, string, string | null]>([
    ['at exactly its target', aged(4, critical), 'ON_TARGET', null],
    ['left for five hours', aged(5, critical), 'BREACH', 'DETECT'],
    ['near its own target', aged(5, own(6)), 'AT_RISK', null],
    ['past its own latest time', aged(7, own(8)), 'BREACH', 'NOTIFY'],
    ['with unsound targets', aged(5, own(0)), 'ON_TARGET', null],
    ['taken up and still open', aged(400, acknowledged(399)), 'ON_TARGET', null],
    ['closed late', aged(400, { ...acknowledged(399), closed_at: ago(1) }), 'BREACH', 'RESPOND'],
    ['without a time', { status: 'OPEN' }, 'BREACH', 'DETECT'],
  ])('judges an alert %s', (_, alert, overall, bottleneck) => {
    expect(computeTimeliness(alert, NOW)).toMatchObject({ overall, bottleneck })
  })

  it('reads the times of the phone and of the server each on their own clock', () => {
    // Half an hour is read as 2.5 hours once server_received_at is there, so the two clocks lie
    // two hours apart here.
    const onServer = aged(0.5, { ...critical, server_received_at: ago(0.5) })
    expect(computeTimeliness(aged(2.5, critical), NOW).detect.hrs).toBe(2.5)
    expect(computeTimeliness(onServer, NOW)).toMatchObject({
      detect: { hrs: 2.5, label: '4 h · detect' },
      respond: { on_target: null, label: '15 days · respond' },
    })
  })

  // Three quarters of 48 is 36, so that age is already a risk, and at 48 nothing remains, which
  // counts as overdue. Low risk gives 720 hours to respond: 800 − 720 = 80 hours, told as 3 days.
  it.each<[ServerAlertRow, string, string]>([
    [aged(2.5), 'ok', 'Acknowledge within 45 hours'],
    [aged(36), 'risk', 'Acknowledge within 12 hours'],
    [aged(48), 'breach', 'Acknowledge overdue by 1 minute'],
    [aged(800, { risk_level: 'LOW', ...acknowledged(700) }), 'breach', 'Respond overdue by 3 days'],
    [aged(48, { status: 'CLOSED' }), 'none', ''],
    [{ status: 'OPEN' }, 'none', ''],
  ])('counts down to the next target (%#)', (alert, state, label) => {
    expect(slaChip(alert, NOW)).toMatchObject({ state, label })
  })

  it('sums up a list', () => {
    // Acknowledgement took 10 hours in the second alert and 90 in the third, against a target of
    // 48. The unreadable time of the fourth counts as a breach too and the first is pending, so 1
    // of 3 is 33 %. By phase the third alone is a breach: the fourth is just 9 hours old, within
    // its 24.
    const alerts = [
      aged(1, { top_disease_name: 'Cholera' }),
      aged(400, { ...acknowledged(390), ihr_tier: 'TIER_1' }),
      aged(100, { ...acknowledged(10), status: 'CLOSED', closed_at: ago(5) }),
      aged(9, { ...acknowledged(8), acknowledged_at: 'unreadable' }),
    ]
    expect(computeAlertKpis(alerts, NOW)).toMatchObject({
      counts: { total: 4, open: 1, acked: 2, closed: 1 },
      notify: { on_target: 1, breach: 2, pending: 1, rate_pct: 33 },
      respond: { on_target: 1, breach: 0, open_overdue: 1, rate_pct: 100 },
      ihr: { tier1: 1, tier2: 1, annex2_threshold_hits: 1 },
      breaches: { total: 1, by_phase: { DETECT: 1 } },
    })
    expect(computeAlertKpis().notify.rate_pct).toBeNull()
  })
})

describe('the IHR tier', () => {
  // Polio wins over the cholera named before it because tier 1 is searched first. In the last two
  // rows the written tier decides, and as the event belongs to the other list, the general name is
  // shown.
  it.each([
    ['variola', null, 1, 'Smallpox'],
    ['cholera or wild_polio', null, 1, 'Poliomyelitis (wild)'],
    ['SARS suspected', null, 1, 'SARS'],
    ['SARS-CoV-2 positive', null, 2, 'SARS-CoV-2 / COVID-19'],
    ['contact of a MERS_CoV case', null, 2, 'MERS-CoV'],
    ['merscov', null, 2, 'MERS-CoV'],
    ['met farmers and swimmers in Mersin', null, null, null],
    ['playful, denguelike', null, null, null],
    ['cholera', 'TIER_1_ALWAYS', 1, 'Tier 1'],
    ['smallpox', 'TIER_2', 2, 'Tier 2 event'],
  ])('of "%s" marked %s is %s', (alert_title, ihr_tier, tier, name) => {
    expect(classifyIhrTier({ alert_title, ihr_tier })).toMatchObject({ tier, name })
  })

  it("does not come from the officer's notes, which also name what was ruled out", () => {
    const alert_details = 'No contact with Ebola or cholera, no cluster. Vaccinated against polio.'
    const about = (alert: ServerAlertRow) => classifyIhrTier({ alert_details, ...alert }).name
    expect(
      [{}, { alert_title: 'Meningitis' }, { top_disease_code: 'yellow_fever' }].map(about),
    ).toEqual([null, 'Meningococcal disease', 'Yellow fever'])
    // The word "cluster" in the notes would make a second yes if they were read.
    expect(annex2Assessment({ alert_details }).yes).toBe(1)
  })

  it('is assessed by four questions, of which spread is always a yes', () => {
    expect(annex2Assessment({})).toEqual({ yes: 1, total: 4, meetsThreshold: false })
    expect(annex2Assessment({ generated_from: 'OFFICER' }).meetsThreshold).toBe(true)
    expect(annex2Assessment({ ihr_tier: 'TIER_1' }).yes).toBe(4)
  })
})

describe('the ladder', () => {
  const atEachLevel = (fields: ServerAlertRow = {}) =>
    ESCALATION_LEVELS.map(routed_to_level => aged(1, { routed_to_level, ...fields }))
  // Rests on target and within_hrs being the first two properties of the result, in that order.
  const step = (alert: ServerAlertRow) =>
    Object.values(nextEscalationStep(alert)).slice(0, 2).join()

  it('names the next step', () => {
    expect(atEachLevel().map(step)).toEqual(['PHEOC,24', 'PHEOC,24', 'NATIONAL,24', 'WHO,24'])
    // An acknowledged alert at the province has its 360 hours to close, while one at national
    // level keeps the step to the WHO.
    expect(atEachLevel(acknowledged(0)).map(step).slice(2)).toEqual(['CLOSE,360', 'WHO,24'])
    expect(nextEscalationStep(aged(1))).toEqual({ target: null, within_hrs: null, note: '' })
  })

  it('knows who acts at which level, and whose area is what', () => {
    const officer = { role_key: 'PHEOC_OFFICER', pheoc_code: 'North' }
    const mayAct = atEachLevel().map(alert => canActAtLevel(officer, alert))
    expect(mayAct).toEqual([false, true, true, false])
    expect(alertRoleScope(officer)).toMatchObject({ kind: 'PHEOC', code: 'North' })
    expect(alertRoleScope({ role_key: 'POE_OFFICER' }).label).toBe('Limited scope')
  })

  it('is read out as one picture', () => {
    const ladder = mount(EscalationLadder, { props: { alert: { routed_to_level: 'PHEOC' } } })
    expect(ladder.attributes('aria-label')).toBe(
      'Escalation: Sent to the province — Point of entry → District → Province',
    )
    // The province is third on the ladder, and the two levels below it are filled as well.
    expect(ladder.findAll('.filled')).toHaveLength(3)
  })
})
