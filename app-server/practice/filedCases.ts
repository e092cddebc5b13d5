/*
 * Seeds cases whose course is already known: alerts at different stages, decided cases, a family
 * who arrived together, and one case closed without a screening. A table entry becomes a visit
 * through `visitOf`, and `seeThrough` takes that visit to its outcome and returns the case. Only
 * afterwards is the returned case adjusted, with an older closing status or a laboratory sample.
 * Ages in the tables count back from `now`, so the world looks equally fresh whenever it is made.
 */
import { DAY_MS } from '@/records/time/calendar'
import { nextId, type ServerState } from '../state'
import { HOUR_MS, MINUTE_MS, serverDay, serverTime, startOfDay } from '../time'
import { type Outcome, seeThrough } from './arrivals'
import { beginCase, closeUnscreened } from './cases'
import { ILLNESSES } from './data/illnesses'
import { type NamedTraveller, visitOf } from './namedTravellers'
import { AIRPORT, GREYWATER, MILLSTREAM } from './posts'
import { inFahrenheit, screen } from './screenings'

/**
 * Entries that need another disposition spread one of these into a new object, so the shared
 * illness is not changed for other travellers.
 */
const { cold, influenza, malaria, typhoid, measles, cholera, pneumonia } = ILLNESSES
const { haemorrhagicFever } = ILLNESSES

const minutes = (count: number) => count * MINUTE_MS
const hours = (count: number) => count * HOUR_MS
const days = (count: number) => count * DAY_MS

/**
 * The outcome fields are optional here: a missing `decidedAfterMs` becomes 25 minutes when the
 * case is seeded. Anything in `screening` overrides what `visitOf` fills in, which is how one
 * traveller's temperature is given in Fahrenheit.
 */
interface FiledTraveller extends NamedTraveller, Partial<Outcome> {
  /**
   * At most one sample per traveller; without it the case is left as `seeThrough` returned it.
   */
  sample?: { type: string; status: string; notes?: string }
  /** The end that older releases gave a case. */
  isDispositioned?: boolean
}

/** Nobody has taken the alert up yet. */
const UNANSWERED = {}

/** The alerts that the war room is practised with, all at Northgate: one for each status. */
const WAR_ROOM: FiledTraveller[] = [
  {
    name: 'Bernard Chomba',
    sex: 'MALE',
    from: 'TZ',
    illness: pneumonia,
    celsius: 39.6,
    agoMs: minutes(170),
    course: UNANSWERED,
    sample: { type: 'Nasopharyngeal swab', status: 'IN_TRANSIT' },
  },
  {
    name: 'Marceline Tshibanda',
    sex: 'FEMALE',
    from: 'CD',
    illness: cholera,
    celsius: 37.2,
    agoMs: days(3) + hours(2),
    course: { acknowledgedAfterMs: minutes(40) },
    sample: { type: 'Stool', status: 'POSITIVE', notes: 'Vibrio cholerae O1 grown in culture.' },
  },
  {
    name: 'Augustin Mbuyi',
    sex: 'MALE',
    from: 'CD',
    illness: haemorrhagicFever,
    celsius: 39.4,
    agoMs: days(12),
    course: {
      acknowledgedAfterMs: hours(27),
      closedAfterMs: days(8),
      ending: ['FALSE_POSITIVE', 'Two tests negative. Severe malaria, treated and discharged.'],
    },
    sample: { type: 'Blood', status: 'NEGATIVE', notes: 'Tested twice, 72 hours apart.' },
  },
]

// biome-ignore format: a traveller a line
const OTHERS: FiledTraveller[] = [
  { name: 'Daudi Ndunguru', sex: 'MALE', from: 'TZ', illness: haemorrhagicFever, celsius: 39.5, agoMs: minutes(122), post: GREYWATER, course: UNANSWERED },
  { name: 'Rosine Kapinga', sex: 'FEMALE', from: 'CD', illness: measles, celsius: 38.6, agoMs: minutes(374), post: MILLSTREAM, course: UNANSWERED },
  { name: 'Farida Rahmani', sex: 'FEMALE', from: 'IN', illness: cholera, celsius: 37, agoMs: minutes(644), post: AIRPORT, course: UNANSWERED },
  { name: 'Carl Hendricks', sex: 'MALE', from: 'US', illness: typhoid, celsius: 39, agoMs: hours(31), screening: inFahrenheit(39), course: UNANSWERED },
  { name: 'Alice Mwandila', sex: 'FEMALE', from: 'QY', illness: cold, celsius: 36.9, agoMs: minutes(240), decidedAfterMs: minutes(4) },
  { name: 'Patrick Sinyangwe', sex: 'MALE', from: 'TZ', illness: malaria, celsius: 38.8, agoMs: days(2), decidedAfterMs: hours(2), isDispositioned: true },
  { name: 'Judith Namukonda', sex: 'FEMALE', from: 'TZ', illness: influenza, celsius: 38.1, agoMs: days(5), decidedAfterMs: hours(7) },
  { name: 'Simão Cassoma', sex: 'MALE', from: 'AO', illness: { ...influenza, disposition: 'DENIED_BOARDING' }, celsius: 38.4, agoMs: days(16), decidedAfterMs: hours(15) },
  { name: 'Annie Chewe', sex: 'FEMALE', from: 'MZ', illness: { ...malaria, disposition: 'QUARANTINED' }, celsius: 38.6, agoMs: days(22), decidedAfterMs: hours(28) },
]

/** Three of one family on one bus, nine days ago: a day with three cases of high risk. */
function familyWithMeasles(now: number): FiledTraveller[] {
  // Measures how long ago 08:00 was on the day nine days back, because `visitOf` subtracts the
  // result from `now` again. The arrival is therefore at 08:00 whatever the hour of seeding, and
  // the family cannot be split over two days.
  const morningAgoMs = now - startOfDay(serverDay(now) - 9) - hours(8)
  // Taking minutes off the age makes the arrival later: the three are screened at 08:00, 08:03 and
  // 08:06.
  return ['Céline', 'Gloire', 'Merveille'].map((given, index) => ({
    name: `${given} Lukusa`,
    sex: 'FEMALE',
    from: 'CD',
    illness: measles,
    celsius: 38.5,
    agoMs: morningAgoMs - minutes(3 * index),
    screening: { conveyance_type: 'LAND', conveyance_identifier: 'BAC 2290' },
  }))
}

// biome-ignore format: a traveller a line
const UNSCREENED: NamedTraveller =
  { name: 'Oscar Kalunga', sex: 'MALE', from: 'ZW', illness: cold, celsius: 37, agoMs: days(4) }

/** The closed cases that everyday travellers would not be sure to bring. */
export function seedFiledCases(state: ServerState, now: number) {
  for (const traveller of [...WAR_ROOM, ...OTHERS, ...familyWithMeasles(now)]) {
    // `course` has no default, so a traveller without one passes undefined, which is a different
    // value from the empty object of UNANSWERED.
    const { decidedAfterMs = minutes(25), course, sample, isDispositioned } = traveller
    const visit = visitOf(traveller, now)
    const filed = seeThrough(state, visit, { decidedAfterMs, course }, now)
    // Done after `seeThrough`, so that it replaces the status and the closing time which the
    // normal course has left on the case.
    if (isDispositioned) Object.assign(filed, { case_status: 'DISPOSITIONED', closed_at: null })
    if (!sample) continue
    // The same number serves as the row's id and in the sample's label, so an id of 812 gives
    // `NG-812`. Collection is set 30 minutes after the screening: for the traveller of 170 minutes
    // ago, that is 140 minutes ago.
    const id = nextId(state)
    filed.samples = [
      {
        id,
        sample_collected: 1,
        sample_type: sample.type,
        sample_identifier: `NG-${id}`,
        lab_destination: 'National Public Health Laboratory',
        collected_at: serverTime(visit.at + minutes(30)),
        sample_status: sample.status,
        notes: sample.notes ?? null,
      },
    ]
  }

  const visit = visitOf(UNSCREENED, now)
  // The screening is made first, as an argument, because the case is opened on it. The case begins
  // 50 minutes after the arrival and is closed as a duplicate one minute later.
  const held = beginCase(state, visit, screen(state, visit), visit.at + minutes(50))
  closeUnscreened(state, held, 'Duplicate', visit.at + minutes(51))
}
