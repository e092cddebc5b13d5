/*
 * Plays out the staff's response to two travellers' alerts, as a script of deeds with fixed hours.
 * For each alert a helper finds the row once and returns a function that turns a username and a
 * number of hours into a deed, which is then passed to the functions that add tasks, comments,
 * evidence and outcomes. The steps are written in order of time, and the alerts must already be in
 * the state.
 */
import { DAY_MS } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import {
  addBreachReport,
  addComment,
  addEvidence,
  addTask,
  type Deed,
  moveTask,
  recordOutcome,
} from '../rows/alertWork'
import type { ServerState } from '../state'
import { HOUR_MS, serverTime } from '../time'
import { travellerNamed } from './namedTravellers'

/** Gives the deed of an account, some hours after a traveller's alert was raised. */
function workOn(state: ServerState, traveller: string) {
  const { alert } = travellerNamed(state, traveller)
  // Stops the seeding when the traveller's alert has not been made yet, instead of leaving a
  // response with nothing to respond to.
  if (!alert) throw new Error(`${traveller} raised no alert`)
  const raisedAt = parseTimestamp(alert.created_at, 'server')
  // Hours count from the creation of the alert and may be fractions: 1.1 is 66 minutes after it.
  // The actor is undefined if no account has the username.
  return (username: string, hours: number) => ({
    state,
    alert,
    actor: state.accounts.find(account => account.username === username),
    at: raisedAt + hours * HOUR_MS,
  })
}

function handOut(
  deed: Deed & { at: number },
  code: string,
  label: string,
  { days = 1, blocks = false } = {},
) {
  // The due time counts from the deed, not from the alert. A task handed out at 1.1 hours with
  // four days to go is due 97.1 hours after the alert was raised.
  return addTask(deed, {
    action_code: code,
    action_label: label,
    status: 'PENDING',
    due_at: serverTime(deed.at + days * DAY_MS),
    blocks_closure: blocks ? 1 : 0,
    created_by_user_id: deed.actor?.id,
  })
}

/** Three days into the response: the sample is positive, and two tasks hold the alert open. */
function cholera(state: ServerState) {
  const by = workOn(state, 'Marceline Tshibanda')
  const stool = handOut(by('pheoc', 1), 'LAB_SPECIMEN', 'Send the stool sample to the laboratory')
  const tracing = handOut(by('pheoc', 1.1), 'CONTACT_TRACING', 'Trace the passengers of the bus', {
    days: 4,
    blocks: true,
  })
  tracing.notes = '31 on the list of the carrier, 24 reached so far.'
  // The row returned by handOut is kept so that a later deed can move the same task on.
  moveTask(by('secondary', 3), stool, 'COMPLETED')
  addComment(by('secondary', 4), 'Drinking again after two litres. Moved to the district hospital.')
  moveTask(by('district', 22), tracing, 'IN_PROGRESS')
  addComment(by('district', 27), 'Two fellow passengers have loose stools. Both are sampled.')
  addEvidence(by('district', 49), {
    category: 'LAB_RESULT',
    title: 'Stool culture',
    description: 'Vibrio cholerae O1, sensitive to doxycycline.',
    file_mime: 'text/url',
    external_url: 'https://laboratory.example/reports/stool-culture',
  })
  handOut(by('pheoc', 50), 'IHR_ASSESSMENT', 'Answer the four questions of Annex 2', {
    days: 2,
    blocks: true,
  })
  handOut(by('pheoc', 50.2), 'WATER_SAFETY', 'Test the water at the bus station', { days: 3 })
  addComment(by('pheoc', 51), 'The culture is positive. The assessment is due before we close.')
}

/** Taken up late, ruled out by the laboratory and closed. */
function haemorrhagicFever(state: ServerState) {
  const by = workOn(state, 'Augustin Mbuyi')
  // Handed out at 28 hours with three days to go, the retest is due at 100 hours. It is completed
  // at 98, before the outcome is recorded at 191, so this blocking task is no longer pending by
  // then.
  const retest = handOut(
    by('national', 28),
    'LAB_SPECIMEN',
    'Test the blood again after 72 hours',
    {
      days: 3,
      blocks: true,
    },
  )
  // The figures belong together: 27 hours elapsed against a target of 24 makes the notification
  // three hours late.
  addBreachReport(by('national', 30), {
    phase: 'NOTIFY',
    target_hours: 24,
    elapsed_hours: 27,
    root_cause_category: 'COMMS',
    root_cause_text: 'The duty phone had no signal over the weekend.',
    mitigation_plan: 'A second duty phone, on another network.',
    owner_level: 'DISTRICT',
    status: 'RESOLVED',
  })
  moveTask(by('secondary', 98), retest, 'COMPLETED')
  addComment(by('national', 101), 'The second test is negative too. Isolation can end.')
  recordOutcome(by('national', 191), {
    case_classification: 'DISCARDED',
    lab_status: 'NEGATIVE',
    clinical_outcome: 'RECOVERED',
    ph_action: 'IHR_NOTIFIED',
    outbreak_status: 'NONE',
    ihr_notified: true,
    notes: 'Severe malaria, treated and discharged.',
  })
}

export function seedWarRoom(state: ServerState) {
  cholera(state)
  haemorrhagicFever(state)
}
