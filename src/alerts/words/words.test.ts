/*
 * Pins the exact English texts that the functions of `words/` give. Headlines run through a table
 * of alerts, one row for each step or exception in the order of sources; the other tests group
 * labels, follow-up lines, places and durations. Most expectations compare a whole list at once,
 * so inputs and texts must stay in the same order. A changed wording or a reordered fallback shows
 * up here as a different string.
 */
import { describe, expect, it } from 'vitest'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { initCountries } from '@/reference/countries'
import {
  alertLevelLabel,
  alertRiskLabel,
  alertStatusLabel,
  closeCategoryLabel,
} from './alertLabels'
import { durationFromHours, formatHours } from './durations'
import {
  checkinSummary,
  followupReasonLabel,
  lastAnswerLine,
  messageDirectionLine,
  nonTechnicalText,
} from './followupLabels'
import { alertHeadline, syndromePlainName } from './headline'
import { alertPoeName, countryDisplayName, districtDisplayName } from './places'

describe('the words of alerts', () => {
  // Rows with both an alert code and a disease show which of them wins. "Malaria" under
  // IDSR_AHF_HIGH has no disease code, so nothing tells that it differs from the alert and the
  // name is used; with the code "malaria" under FEVER_AFTER_CONTACT the alert's own headline is
  // used.
  it.each<[ServerAlertRow, string]>([
    [{ top_disease_name: 'Cholera', alert_code: 'CRITICAL_VITALS' }, 'Suspected cholera'],
    [{ top_disease_name: 'Ebola virus disease' }, 'Suspected Ebola virus disease'],
    [{ top_disease_name: 'Hantavirus' }, 'Suspected hantavirus'],
    [{ top_disease_name: 'Confirmed mpox' }, 'Confirmed mpox'],
    [{ top_disease_name: 'COVID-19' }, 'Suspected COVID-19'],
    [
      { top_disease_name: 'VHF', alert_code: 'idsr_ahf_high' },
      'Suspected viral haemorrhagic fever',
    ],
    [
      {
        alert_code: 'FEVER_AFTER_CONTACT',
        top_disease_code: 'malaria',
        top_disease_name: 'Malaria',
      },
      'Fever or bleeding after contact with the sick or the dead',
    ],
    [
      {
        alert_code: 'BLEEDING_WITHOUT_FEVER',
        top_disease_code: 'ebola_virus_disease',
        top_disease_name: 'Ebola virus disease',
      },
      'Unexplained bleeding without a fever',
    ],
    [
      {
        alert_code: 'BLEEDING_WITHOUT_FEVER',
        top_disease_code: 'meningococcal_meningitis',
        top_disease_name: 'Meningococcal meningitis',
      },
      'Suspected meningococcal meningitis',
    ],
    [
      {
        alert_code: 'IDSR_AFP_POLIO',
        top_disease_code: 'brucellosis',
        top_disease_name: 'Brucellosis',
      },
      'Sudden limb weakness, possible polio',
    ],
    [
      {
        alert_code: 'IDSR_AHF_HIGH',
        top_disease_code: 'cchf',
        top_disease_name: 'Crimean-Congo fever',
      },
      'Suspected Crimean-Congo fever',
    ],
    [{ alert_code: 'IDSR_AHF_HIGH', top_disease_name: 'Malaria' }, 'Suspected malaria'],
    [{ syndrome: 'ACUTE_WATERY_DIARRHOEA' }, 'Suspected watery diarrhoea'],
    [{ alert_title: 'HIGH VHF alert' }, 'Suspected viral haemorrhagic fever'],
    [{ alert_code: 'CASE_HIGH', alert_title: 'Fever' }, 'Case referred by the screening officer'],
    [{ alert_title: 'Fever on the bus' }, 'Fever on the bus'],
    [{ alert_title: 'IDSR SARI HYPOXIA' }, 'Idsr sari hypoxia'],
    [{ alert_title: 'Fever at QV-ABC-001' }, 'Health alert'],
    [{}, 'Health alert'],
  ])('headlines %j as "%s"', (alert, headline) => {
    expect(alertHeadline(alert)).toBe(headline)
  })

  it('finds words for every code, known or not', () => {
    // The last code has no row, and its double underscore becomes a single space.
    const syndromes = ['NONE', 'acute watery diarrhoea', 'PLAGUE__PNEUMONIC']
    expect(syndromes.map(syndromePlainName)).toEqual(['', 'Watery diarrhoea', 'Plague pneumonic'])
    const categories = ['', ' other ', 'SPECIAL_CASE']
    expect(categories.map(closeCategoryLabel)).toEqual(['', 'Other reason', 'Special case'])
    // These three labels have a default for null, unlike the close category above, which stays
    // empty.
    const missing = [alertRiskLabel, alertStatusLabel, alertLevelLabel].map(label => label(null))
    expect(missing).toEqual(['Medium', 'Not yet acknowledged', 'District'])
    expect(followupReasonLabel('NEW_RULE', 'Came by boat')).toBe('Came by boat')
    // "BY_BOAT" looks like a code itself, so the reason code is put into words instead.
    expect(followupReasonLabel('NEW_RULE', 'BY_BOAT')).toBe('New rule')
    expect(nonTechnicalText('Sent by SMS_GATEWAY')).toBe('')
  })

  it('sums up check-ins and messages', () => {
    // The same channel goes with every streak, which shows that misses are told before the last
    // answer.
    const last_channel_ok = 'SMS'
    expect(
      [3, 1, 0].map(missed_streak => lastAnswerLine({ missed_streak, last_channel_ok })),
    ).toEqual([
      'Did not answer the last 3 check-ins',
      'Did not answer the last check-in',
      'Last answered by text message',
    ])
    // "ok" counts together with "OK", while DUE is in none of the counts.
    const days = ['OK', 'ok', 'MISSED', 'DUE'].map(state => ({ state }))
    expect(checkinSummary(days)).toBe('Well 2 days · No answer 1 day')
    expect(checkinSummary([])).toBe('No check-ins yet')
    expect(messageDirectionLine({ channel: 'WHATSAPP', direction: 'in' })).toBe('Reply by whatsapp')
    expect(messageDirectionLine({})).toBe('Message to the traveller')
  })

  it('names places and never shows their codes', () => {
    // Has to run before the country names at the end of this test are looked up.
    initCountries()
    // Both the name and the code of the point of entry are place codes, so neither may be shown.
    const coded = { poe_name: 'QV-ABC-001', district_code: 'QV-XP-TARVO_RIDGE' }
    // The default lookup hands the code back, which is refused as well. That leaves the district,
    // whose "QV-XP-" is cut off.
    expect(alertPoeName({ ...coded, poe_code: 'QV-ABC-001' })).toBe('Tarvo Ridge District')
    expect(alertPoeName({ ...coded, poe_code: 'QV-ABC-001' }, () => 'Lakeside')).toBe('Lakeside')
    expect(alertPoeName({})).toBe('Point of entry not named')
    // The word "district" is removed before "District" is added, so it does not appear twice.
    expect(districtDisplayName('Vemora district')).toBe('Vemora District')
    // "zz" is two letters without a country, and comes back as the upper-case code.
    expect(['ke', 'Kenya', 'zz'].map(countryDisplayName)).toEqual(['Kenya', 'Kenya', 'ZZ'])
  })

  it('rounds durations down', () => {
    // Zero still counts as one minute, and the sign is ignored. 47.9 is below the limit of 48 and
    // stays in hours; 80 / 24 is 3.33, which gives 3 days.
    expect([0, 0.2, -3.5, 47.9, 80, 'soon'].map(durationFromHours)).toEqual([
      '1 minute',
      '12 minutes',
      '3 hours',
      '47 hours',
      '3 days',
      '',
    ])
    // `formatHours` goes by whole minutes: 1.5 hours are 90 of them. Zero has a text of its own,
    // but null gives none.
    expect([null, 0, 1.5, 360].map(formatHours)).toEqual([
      '',
      'under a minute',
      '1 h 30 min',
      '15 days',
    ])
  })
})
