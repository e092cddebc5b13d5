/*
 * Makes up the past that a server shows before real work reaches it. ordinaryDay works out the
 * counts of one post on one day from chance, which has no memory: asking again gives the same
 * figures, so nothing needs storing. OPEN_AT_START lists the referrals, cases and alerts to begin
 * with, their ages counted back from the start.
 */
import type { PoeRow } from '@/reference/poeBundle'

/** What one day brought. */
export interface DayCounts {
  /**
   * These may be fractions, as ordinaryDay does not round.
   */
  total: number
  symptomatic: number
  fever: number
  referrals: number
}

/** The same number from 0 to 1 for the same place, day and purpose. */
function chance(poe: PoeRow, day: number, purpose: number) {
  const place = [...poe.poe_code].reduce((sum, letter) => sum + letter.charCodeAt(0), 0)
  // Multiplying the sine by a large number and keeping what follows the decimal point scatters
  // neighbouring days. Math.abs keeps the result from going below 0, and 1 itself is not reached.
  // A different purpose gives the same day an independent-looking number.
  return Math.abs(Math.sin(place * 12.9898 + day * 78.233 + purpose) * 43758.5453) % 1
}

/** An ordinary day at a post, by days since 1970: weekends are quieter, no two days are the same. */
export function ordinaryDay(poe: PoeRow, day: number): DayCounts {
  // Day 0 was a Thursday, so a remainder of 2 is a Saturday and 3 a Sunday.
  const isWeekend = [2, 3].includes(day % 7)
  // A major entry expects 190 travellers on a weekday and 133 at the weekend, another post 45 and
  // 31.5.
  const usual = (poe.is_major_entry ? 190 : 45) * (isWeekend ? 0.7 : 1)
  // The factor runs from 0.85 to just under 1.15, so a weekday at a major entry lies between 161.5
  // and 218.5.
  const total = usual * (0.85 + 0.3 * chance(poe, day, 1))
  // Between 5 and 10 percent have symptoms. With a total of 200 and a chance of 0.5 that makes 15,
  // of whom 6 have fever and 4.5 are referred.
  const symptomatic = total * (0.05 + 0.05 * chance(poe, day, 2))
  return { total, symptomatic, fever: symptomatic * 0.4, referrals: symptomatic * 0.3 }
}

const NORTHGATE = 'Northgate Land Post'
const MILLSTREAM = 'Millstream Land Post'
const GREYWATER = 'Greywater Land Post'
const AIRPORT = 'Kavelia International Airport'

/** What was still open when this server started, with its age in minutes at that moment. */
export const OPEN_AT_START = {
  notifications: [
    { poe_code: NORTHGATE, age: 4, status: 'OPEN', priority: 'CRITICAL', temperature_value: 39.2 },
    { poe_code: AIRPORT, age: 9, status: 'OPEN', priority: 'HIGH', temperature_value: 38.2 },
    { poe_code: NORTHGATE, age: 17, status: 'OPEN', priority: 'HIGH', temperature_value: 37.9 },
    { poe_code: AIRPORT, age: 22, status: 'OPEN', priority: 'NORMAL', temperature_value: 37.2 },
    { poe_code: MILLSTREAM, age: 26, status: 'OPEN', priority: 'NORMAL', temperature_value: 37.1 },
    { poe_code: NORTHGATE, age: 32, status: 'OPEN', priority: 'NORMAL', temperature_value: 36.8 },
    { poe_code: GREYWATER, age: 41, status: 'OPEN', priority: 'HIGH', temperature_value: 38 },
    { poe_code: NORTHGATE, age: 58, status: 'OPEN', priority: 'HIGH', temperature_value: 38.1 },
    {
      poe_code: NORTHGATE,
      age: 81,
      status: 'IN_PROGRESS',
      priority: 'HIGH',
      temperature_value: 38.3,
    },
  ],
  secondary_screenings: [
    { poe_code: NORTHGATE, age: 74, risk_level: 'HIGH', syndrome: 'Fever with rash' },
    { poe_code: NORTHGATE, age: 190, risk_level: 'MEDIUM', syndrome: 'Respiratory illness' },
    {
      poe_code: GREYWATER,
      age: 95,
      risk_level: 'CRITICAL',
      triage_category: 'EMERGENCY',
      syndrome: 'Fever with bleeding',
    },
    { poe_code: AIRPORT, age: 130, risk_level: 'MEDIUM', syndrome: 'Watery diarrhoea' },
  ],
  alerts: [
    {
      poe_code: GREYWATER,
      age: 88,
      risk_level: 'CRITICAL',
      routed_to_level: 'NATIONAL',
      alert_title: 'Fever with bleeding after travel',
    },
    {
      poe_code: MILLSTREAM,
      age: 340,
      risk_level: 'HIGH',
      routed_to_level: 'DISTRICT',
      alert_title: 'Two travellers with a rash on one bus',
    },
    {
      poe_code: AIRPORT,
      age: 610,
      risk_level: 'HIGH',
      routed_to_level: 'PHEOC',
      alert_title: 'Watery diarrhoea on one flight',
    },
  ],
}
