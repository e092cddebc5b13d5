/*
 * Lists the application's screens, each with the account that works on it and the address that
 * opens it, so that one check can run over all of them. Fixed addresses are plain strings. Those
 * of the case form, the war room and the report form are functions, which addressOf calls with the
 * server's state, so that their ids come from the running practice world and not from this list.
 */
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { rowsOf, type ServerState } from '../app-server/state'

/**
 * The account matters as much as the address, because a role that may not open a screen is led
 * home: `/Users` is listed for `national`, and a screener would never see it.
 */
export interface Screen {
  name: string
  /** The practice account whose daily work it is. */
  username: string
  /** Its address; a screen that shows one record finds that in the practice world. */
  address: string | ((state: ServerState) => string)
}

/**
 * The address carries the referral's `client_uuid`, not the id of a case, so this traveller must
 * keep a referral in the practice data.
 */
const caseForm = (state: ServerState) =>
  `/secondary-screening/${travellerNamed(state, 'Wanjiku Gathoni').referral.client_uuid}`

/**
 * Without an alert for this traveller no error is raised here; the address would become
 * `/alerts/undefined/war-room`. The practice data must therefore keep one.
 */
const warRoom = (state: ServerState) =>
  `/alerts/${travellerNamed(state, 'Marceline Tshibanda').alert?.id}/war-room`

/**
 * Takes whichever template comes first. With no templates at all, the address would end in
 * `undefined`.
 */
const reportForm = (state: ServerState) =>
  `/aggregated-data/new/${rowsOf(state, 'aggregated_templates')[0]?.id}`

/** Every screen of the application, for whatever must hold on all of them. */
export const SCREENS: readonly Screen[] = [
  { name: 'home', username: 'post', address: '/home' },
  { name: 'welcome', username: 'post', address: '/welcome' },
  { name: 'primary screening', username: 'screener', address: '/PrimaryScreening' },
  { name: 'pass scanner', username: 'post', address: '/self-screening/scan' },
  { name: 'self-screenings', username: 'post', address: '/self-screening' },
  { name: 'referral queue', username: 'secondary', address: '/NotificationsCenter' },
  { name: 'case form', username: 'secondary', address: caseForm },
  { name: 'follow-up queue', username: 'post', address: '/FollowUpQueue' },
  { name: 'alerts', username: 'pheoc', address: '/alerts' },
  { name: 'my cases', username: 'pheoc', address: '/my-cases' },
  { name: 'war room', username: 'pheoc', address: warRoom },
  { name: 'IHR reference', username: 'pheoc', address: '/alerts/matrix' },
  { name: 'case register', username: 'post', address: '/primary-screening/records' },
  { name: 'screening register', username: 'post', address: '/secondary-screening/records' },
  { name: 'dashboard', username: 'post', address: '/screening-dashboard' },
  { name: 'primary report', username: 'post', address: '/primary-screening/report' },
  { name: 'secondary report', username: 'post', address: '/secondary-screening/report' },
  { name: 'aggregated reports', username: 'data', address: '/aggregated-data' },
  { name: 'aggregated form', username: 'data', address: reportForm },
  { name: 'submission history', username: 'data', address: '/aggregated-data/history' },
  { name: 'report templates', username: 'national', address: '/admin/aggregated-templates' },
  { name: 'template wizard', username: 'national', address: '/admin/aggregated-wizard' },
  { name: 'diseases', username: 'national', address: '/DiseaseInteligence' },
  { name: 'users', username: 'national', address: '/Users' },
  { name: 'alert contacts', username: 'national', address: '/admin/poe-contacts' },
  { name: 'points of entry', username: 'national', address: '/POEs' },
  { name: 'directory', username: 'post', address: '/directory' },
  { name: 'profile', username: 'post', address: '/profile' },
  { name: 'sync centre', username: 'post', address: '/sync' },
  { name: 'settings', username: 'national', address: '/settings' },
  { name: 'diagnostics', username: 'national', address: '/settings/diagnostics' },
  { name: 'models', username: 'national', address: '/settings/castrel-models' },
  { name: 'help', username: 'post', address: '/capabilities-help' },
]

/**
 * A string is returned as it is, and the state is not looked at: `/home` stays `/home`. A function
 * needs a state that already holds the practice travellers and templates.
 */
export const addressOf = ({ address }: Screen, state: ServerState) =>
  typeof address === 'string' ? address : address(state)
