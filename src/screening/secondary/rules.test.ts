/*
 * Checks the words that officers read, the rules that a case goes by, and two operations: closing
 * a case together with its referral, and merging a list of cases. The tests give plain values to
 * functions and compare what comes back, except for the closing, which works on stored records.
 * There `startPhone` has to come before `keepRecord`, and the outcome is read back from the store
 * with `dbGet`. The expected texts are the English ones, so a change of wording fails here too.
 */
import { describe, expect, test } from 'vitest'
import { dbGet } from '@/records/database/operations'
import { keepRecord, startPhone } from '@/records/sync/testing'
import {
  analysisFingerprint,
  firstDecisionBlocker,
  isAnalysisStale,
  readinessBlockers,
  resumeStep,
} from './caseRules'
import { closeCaseAndReferral, closeWithoutScreening } from './closeWithoutScreening'
import { dedupeSecondaryCases } from './dedupeSecondaryCases'
import {
  dispositionLabel,
  poeDisplayName,
  queueStatusLabel,
  referralSexLabel,
  riskLevelLabel,
  temperatureText,
} from './labels'
import { referralReasonLine, referralSummary, travellerDirection } from './referralReason'

describe('words', () => {
  test('a code outside its table, and what is no temperature', () => {
    // An unknown disposition is still made readable, as `REFERRED_TO_CLINIC` shows, while an
    // unknown risk gives an empty text and an unknown queue status counts as waiting.
    expect(dispositionLabel(' isolated ')).toBe('Isolated')
    expect(dispositionLabel('REFERRED_TO_CLINIC')).toBe('Referred to clinic')
    expect([dispositionLabel(null), riskLevelLabel('SEVERE')]).toEqual(['', ''])
    expect(queueStatusLabel('DISPOSITIONED')).toBe('Waiting')
    expect(referralSexLabel('OTHER')).toBe('Sex not recorded')
    // One decimal is shown, so 37 gains a zero and 38.25 is rounded up to 38.3. A word and a blank
    // both give an empty text; a blank must not pass for 0.
    expect([37, '38.25', 'warm', ' '].map(value => temperatureText(value))).toEqual([
      '37.0 °C',
      '38.3 °C',
      '',
      '',
    ])
  })

  // The account's code is in small letters here, and still has to match the post's.
  test('a post is called by the name of the account, else of the list, else by its code', () => {
    const user = { poe_code: 'qv-n-001', poe_name: 'Northgate' }
    expect(poeDisplayName('QV-N-001', user, () => 'Listed')).toBe('Northgate')
    // A name that merely repeats the code counts as no name, so the list is asked next.
    expect(poeDisplayName('QV-N-001', { ...user, poe_name: 'QV-N-001' }, () => 'Listed')).toBe(
      'Listed',
    )
    // The account belongs to another post, so its name must not be used; a dash from the list is
    // no name either.
    expect(poeDisplayName('QV-S-002', user, () => '—')).toBe('QV-S-002')
  })

  // `Traveller:` with two l's is not one of the machine labels, so it stays as a person's
  // sentence, while `Traveler:` gives way to the reason code. The 81 letters are one more than a
  // line may hold, and 37.9 is no fever, so neither is shown. 100.4 °F is 38 °C, a fever, and is
  // shown in the unit it was taken in.
  test.each([
    [{ reason_text: 'Traveller: looks ill' }, 'Traveller: looks ill'],
    [{ reason_text: 'Traveler: Moyo', reason_code: 'FEVER' }, 'Fever at primary screening'],
    [{ reason_text: 'x'.repeat(81), temperature_value: 37.9 }, 'Referred for secondary screening'],
    [{ reason_text: 'Hot', temperature_value: 100.4, temperature_unit: 'F' }, 'Hot · 100.4 °F'],
  ])('the reason line of %j', (referral, line) => {
    expect(referralReasonLine(referral)).toBe(line)
  })

  // `CODE` has four letters, so the pattern for two or three finds no word end and no origin. The
  // label in small letters names no origin either, because that pattern heeds case; yet the text
  // is hidden as a machine line, since that test ignores case. `Coughs!` already ends a sentence
  // and gets no full stop.
  test.each([
    [
      'ORIGIN: cd',
      'Arrived from DR Congo, a designated country. Referred for secondary screening.',
    ],
    ['ORIGIN:FR', 'Arrived from France, a designated country. Referred for secondary screening.'],
    ['ORIGIN: CODE', 'Referred for secondary screening.'],
    ['origin: cd', 'Referred for secondary screening.'],
    ['Coughs!', 'Coughs!'],
  ])('the summary of %s', (reason_text, summary) => {
    // France is not among the designated countries in the module's own table, so its name has to
    // come from this function.
    const countryName = (code: string) => (code === 'FR' ? 'France' : '')
    expect(referralSummary({ reason_text }, countryName)).toBe(`${summary} Temperature not taken.`)
  })

  test('the direction is read from the reason text when the row has none', () => {
    // Label and value are both in small letters, and a full stop follows; the code is still read
    // as `EXIT`. A direction in the row itself goes before the text.
    const reason_text = 'Symptoms present. direction: exit.'
    expect(travellerDirection({ reason_text })).toBe('Leaving')
    expect(travellerDirection({ reason_text, traveler_direction: 'ENTRY' })).toBe('Arriving')
  })
})

describe('a case', () => {
  test('its fingerprint changes with the answers, not with their order or unit', () => {
    const fever = { is_present: 1 }
    const cough = { is_present: 0 }
    const before = analysisFingerprint({ symptoms: { fever, cough }, temperature: 37 })
    // The same answers in another order: the unanswered rash is left out, and 98.6 °F equals the
    // 37 °C above once the unit is given. Without the unit, 98.6 is another reading and makes the
    // analysis stale.
    const same = { symptoms: { cough, rash: { is_present: null }, fever }, temperature: '98.6' }
    expect(analysisFingerprint()).toBe('[[],[],null,[],""]')
    expect(before).toBe('[["cough=0","fever=1"],[],37,[],""]')
    expect(isAnalysisStale(before, analysisFingerprint({ ...same, temperatureUnit: 'f' }))).toBe(
      false,
    )
    expect(isAnalysisStale(before, analysisFingerprint(same))).toBe(true)
    // Without a stored fingerprint there is nothing that could be out of date.
    expect(isAnalysisStale('', before)).toBe(false)
  })

  test('what blocks its filing', () => {
    // Joins the keys in the order in which they are returned, so the expectations fix that order
    // as well.
    const keys = (state: Parameters<typeof readinessBlockers>[0]) =>
      readinessBlockers(state)
        .map(({ key }) => key)
        .join(' ')
    const identity = { name: 'Jo', gender: 'MALE', age: 30, nationality: 'CD' }
    const decided = { syndrome: 'VHF', risk: 'CRITICAL', disposition: 'ISOLATED', identity }
    const ready = { ...decided, actionsDone: ['REFERRED_HOSPITAL'] }
    expect(keys({})).toBe('analysis disposition action name gender age nationality')
    expect(keys(ready)).toBe('')
    // A mask is an action, so `action` is gone, but a critical risk asks for more than that.
    expect(keys({ ...decided, actionsDone: ['MASK'] })).toBe('high_risk_action')

    // Trimmed, the name is a single letter, and an age of 0 does not count as given. These gaps
    // and the stale analysis block the filing, but not the decision.
    const unsure = { ...ready, analysisStale: true, identity: { ...identity, name: ' J ', age: 0 } }
    expect(keys(unsure)).toBe('analysis_stale name age')
    expect(firstDecisionBlocker(unsure)).toBe('')
    expect(firstDecisionBlocker(decided)).toBe('Mark at least one action taken')
  })

  // Exposures lead to step 3, and to step 4 once analysed; an analysed case with symptoms alone
  // resumes on 3. Rows that are null or lack a code count as no symptoms, so the saved identity
  // decides for 2.
  test.each([
    [{ exposures: [{ exposure_code: 'BATS' }], analysed: true }, 4],
    [{ exposures: [{ exposure_code: 'BATS' }] }, 3],
    [{ symptoms: [{ symptom_code: 'fever' }], analysed: true }, 3],
    [{ symptoms: [null, { symptom_code: '' }], identitySaved: true }, 2],
    [{}, 1],
  ])('with %j it resumes on step %i', (saved, step) => {
    expect(resumeStep(saved)).toBe(step)
  })

  test('it closes together with its referral, and only once', async () => {
    startPhone()
    await keepRecord('secondary_screenings', 'case', {
      record_version: '3',
      dispositioned_at: 'then',
    })
    await keepRecord('notifications', 'referral', { status: 'IN_PROGRESS', sync_status: 'SYNCED' })
    const closing = {
      caseUuid: 'case',
      referralUuid: 'referral',
      reason: 'DUPLICATE',
      now: 'now',
    } as const

    // The stored version is the text `3` and becomes the number 4. For the referral the version
    // handed in counts, so 6 becomes 7. The earlier `dispositioned_at` outlives the closing.
    const { caseRecord } = await closeCaseAndReferral({ ...closing, heldVersions: { referral: 6 } })
    await expect(closeCaseAndReferral(closing)).rejects.toThrow('Only a case still in progress')

    expect(await dbGet('secondary_screenings', 'case')).toMatchObject({
      case_status: 'CLOSED',
      final_disposition: 'OTHER',
      disposition_details: 'Closed without screening: Duplicate',
      dispositioned_at: 'then',
      record_version: 4,
    })
    expect(await dbGet('notifications', 'referral')).toMatchObject({
      status: 'CLOSED',
      sync_status: 'UNSYNCED',
      record_version: 7,
    })
    // Reason codes heed case: `DUPLICATE` was accepted above, `duplicate` is refused.
    expect(() => closeWithoutScreening(caseRecord, 'duplicate', 'now')).toThrow('reason: duplicate')
  })

  test('a list holds it once: as the server has it, unless it is unsent or parked', () => {
    // `sent` and `served` have different uuids but one server id, once as text and once as a
    // number, so they are the same case. `other` has 0 for a server id and is matched by its own
    // uuid.
    const sent = { client_uuid: 'a', server_id: '17', sync_status: 'SYNCED', _fromCache: true }
    const other = { client_uuid: 'b', server_id: 0, sync_status: 'SYNCED' }
    const served = { client_uuid: 'c', id: 17, sync_status: 'SYNCED', _fromCache: false }
    const diagnosed = { ...sent, top_disease: {} }
    const parked = { ...sent, needs_attention: true }
    // The server's row takes the place of the copy that came first, so the order of the list
    // holds.
    expect(dedupeSecondaryCases([sent, other, served, sent, other])).toEqual([served, other])
    expect(dedupeSecondaryCases([served, diagnosed])).toEqual([diagnosed])
    // A parked case stays beside the server's, so that neither hides the other.
    expect(dedupeSecondaryCases([parked, served])).toEqual([parked, served])
  })
})
