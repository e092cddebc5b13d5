// @vitest-environment node
import { expect, test } from 'vitest'
import { readDatasets } from '../figures/datasets'
import { assess } from './assess'

/**
 * The phone's counts stand apart from the other answers because assess takes them as its own
 * argument, not by way of readDatasets.
 */
type Answers = Record<string, object> & { phone?: { unsent: number; failed: number } }

/** Each signal as "level: title. explanation". */
function signalsOf({ phone = { unsent: 0, failed: 0 }, ...answers }: Answers) {
  // The empty summary comes first so that a case's own `sum` replaces it. Without any summary
  // assess returns null, and a case about weeks or syndromes would raise nothing.
  const signals = assess(readDatasets({ sum: {}, ...answers }), phone)?.signals ?? []
  return signals.map(({ level, title, desc }) => `${level}: ${title}. ${desc}`)
}

/**
 * Fever counts go in the second argument: assess overwrites those of `sum.today` with the ones
 * from `todaySum`.
 */
const today = (figures: object, todaySum = {}) => ({ sum: { today: figures }, todaySum })
const queue = (referral_queue: object) => ({ sum: { referral_queue } })
const week = (vs_previous_week: number) => ({ weekly: { report: { vs_previous_week } } })
const syndromes = (counts: Record<string, number>) => ({
  epi: { syndromes: Object.entries(counts).map(([syndrome, count]) => ({ syndrome, count })) },
})
/**
 * Women are passed first but listed second, so a rule that went by position instead of by gender
 * would fail here.
 */
const sexes = (FEMALE: number, MALE: number) => ({
  epi: {
    by_gender: Object.entries({ MALE, FEMALE }).map(([gender, total]) => ({ gender, total })),
  },
})

// Many cases sit right on a threshold, such as 8 of 40 for 20%, 3 fevers of 20 for 15% and 5 open
// referrals. The first gives its figures as strings, which must still count as numbers: 13 of 40
// is 32.5%, shown as 33%.
test.each<[Answers, RegExp]>([
  [today({ total: '40', symptomatic: '13' }), /^critical: Critical Symptomatic Rate. 33% of 40 /],
  [today({ total: 40, symptomatic: 8 }), /^high: High Symptomatic Rate. 20% .* \(8 of 40\)/],
  [today({ total: 40, symptomatic: 4 }), /^medium: Elevated Symptomatic Rate/],
  [today({ total: 20 }, { fever_count: 3 }), /^high: Febrile Illness Cluster. 3 fever cases \(15%/],
  [
    today({ total: 20 }, { fever_count: 3, high_fever_count: 1 }),
    /^critical: 1 High Fever Case \(≥38.5°C\). 1 traveler with .* temperature: —°C/,
  ],
  [
    queue({ critical_open: 2, oldest_open_minutes: 95 }),
    /^critical: 2 Critical Referrals Pending. CRITICAL priority referrals .* 95 minutes \(1.6 hours\)/,
  ],
  [queue({ critical_open: 1, oldest_open_minutes: 30 }), /referral awaiting .* Within SLA/],
  [queue({ open: 5, high_open: 2 }), /^high: Referral Queue Backlog.* 2 HIGH priority. Consider/],
  [queue({ open: 3 }), /^medium: Growing Referral Queue/],
  [{ sum: { alerts: { open: 3, critical_open: 1 } } }, /^critical: 1 Critical IHR Alert\. /],
  [{ sum: { alerts: { open: 2 } } }, /^high: 2 Active IHR Alerts. IHR alerts .* attention. Review/],
  [
    { fun: { secondary_cases: { risk_critical: 1, isolated: 2 } } },
    /^critical: 1 Critical-Risk Secondary Case\. Secondary screening case opened in this period at .* notification. 2 isolated.$/,
  ],
  [today({ total: 10, vs_yesterday: 9 }), /Volume Surge.* 900% higher than yesterday \(1\)/],
  [today({ total: 10, vs_yesterday: 10 }), /Volume Surge.* 100% higher than yesterday \(0\)/],
  [today({ total: 10, vs_yesterday: -5 }), /^medium: Volume Drop.* below yesterday \(15\)/],
  [{ phone: { unsent: 23, failed: 3 } }, /^high: 3 Sync Failures/],
  [{ phone: { unsent: 11, failed: 0 } }, /^medium: 11 Records Pending Sync/],
  [week(-21), /Decline.* 21 fewer than last week/],
  [week(51), /Surge.* \+51 vs last week/],
  [syndromes({ ACUTE_HAEMORRHAGIC_FEVER: 1 }), /^critical: VHF Syndrome Detected \(1 case\)/],
  [
    syndromes({ MENINGITIS: 1, MENINGITIS_ENCEPHALITIS: 1 }),
    /^high: Meningitis Cluster \(2 cases\)/,
  ],
  [sexes(4, 17), /^medium: Gender Screening Gap. Only 19%/],
])('%j raises one signal', (answers, signal) => {
  // The list must hold exactly one signal, so a case also fails when a second rule speaks up.
  expect(signalsOf(answers)).toEqual([expect.stringMatching(signal)])
})

// The near misses: 2 open referrals where 3 are needed, 10 unsent where 11 are, and weekly changes
// of exactly -20 and 50. The second case has its fevers only in the summary, where they do not
// count.
test.each<Answers>([
  today({ total: 0, vs_yesterday: -9 }, { fever_count: 3, high_fever_count: 1 }),
  { sum: { today: { total: 20, fever_count: 9, high_fever_count: 9 } } },
  today({ total: 5, vs_yesterday: 5 }),
  today({ total: 10, vs_yesterday: -4 }),
  queue({ open: 2 }),
  { phone: { unsent: 10, failed: 0 } },
  week(-20),
  week(50),
  syndromes({ MENINGITIS: 1 }),
  sexes(0, 20),
])('%j raises none', answers => {
  expect(signalsOf(answers)).toEqual([])
})

test('signals keep the order of their rules, whatever their level', () => {
  // The weekly change is listed before the haemorrhagic fever although it is spread in last: the
  // order of RULES decides, not that of the answers. The three parts can be spread together
  // because their top keys differ.
  const signals = signalsOf({ ...queue({ open: 3 }), ...syndromes({ VHF: 1 }), ...week(60) })
  expect(signals.map(signal => signal.split(':')[0])).toEqual(['medium', 'medium', 'critical'])
})
