/*
 * Fills the practice state with staff accounts, alert contacts and hospitals. seedAdministration
 * runs the steps in an order that matters: staff are added first, then every account without a
 * phone gets one, and only then are contacts made, which take over the phone and email of an
 * account with the same name. Staff go straight into the accounts, while contacts and hospitals
 * are inserted as rows. One Chance is handed through the steps for names, numbers and times.
 */
import type { Role } from '@/records/access/roles'
import { CONTACT_SUBSCRIPTIONS } from '@/records/kinds/others'
import type { PoeRow } from '@/reference/poeBundle'
import { newAccount } from '../accounts'
import { ensureGeography } from '../rows/geography'
import { insertRow, rowsOf, type ServerState } from '../state'
import { HOUR_MS, serverTime } from '../time'
import { Chance } from './chance'
import { AT_HOME } from './data/people'
import { AIRPORT, GREYWATER, MILLSTREAM, NORTHGATE } from './posts'

const FIRST_STAFF_ID = 101
const STAFF_COUNT = 60

/** Dealt out in turn over the points of entry. */
const STAFF_ROLES: Role[] = [
  'SCREENER',
  'POE_ADMIN',
  'SCREENER',
  'DISTRICT_SUPERVISOR',
  'SCREENER',
  'POE_DATA_OFFICER',
  'SCREENER',
  'PHEOC_OFFICER',
]

/** Name, position, level, point of entry, priority, and whom they escalate to: somebody above. */
const CONTACTS = [
  ['Dr Helen Okoro', 'IHR Contact Point', 'WHO', AIRPORT, 1, null],
  ['Martha Chanda', 'National IHR Focal Point', 'NATIONAL', AIRPORT, 1, 'Dr Helen Okoro'],
  ['Dr Isaac Kalaba', 'Director of Surveillance', 'NATIONAL', AIRPORT, 2, 'Dr Helen Okoro'],
  ['Esther Tembo', 'PHEOC Manager', 'PHEOC', NORTHGATE, 1, 'Martha Chanda'],
  ['Daniel Soko', 'District Health Officer', 'DISTRICT', NORTHGATE, 1, 'Esther Tembo'],
  ['Joyce Malama', 'Surveillance Officer', 'DISTRICT', NORTHGATE, 2, 'Esther Tembo'],
  ['Grace Phiri', 'Port Health In-charge', 'POE', NORTHGATE, 1, 'Daniel Soko'],
  ['Obed Siwale', 'Night Shift Lead', 'POE', NORTHGATE, 2, 'Daniel Soko'],
  ['Faith Daka', 'Port Health In-charge', 'POE', MILLSTREAM, 1, 'Daniel Soko'],
  ['Kelvin Ngoma', 'District Health Officer', 'DISTRICT', GREYWATER, 1, 'Esther Tembo'],
  ['Violet Miti', 'Port Health In-charge', 'POE', GREYWATER, 1, 'Kelvin Ngoma'],
  ['Nathan Zimba', 'Airport Medical Officer', 'POE', AIRPORT, 1, 'Martha Chanda'],
] as const
/**
 * Must match a name in CONTACTS exactly; that contact is entered as inactive.
 */
const CONTACT_ON_LEAVE = 'Obed Siwale'

const HOSPITALS = [
  ['Northgate General Hospital', 'GENERAL', 'Northgate District'],
  ['Greywater District Hospital', 'DISTRICT', 'Greywater District'],
  ['Kavelia Teaching Hospital', 'TEACHING', 'Capital District'],
] as const

const phoneNumber = (chance: Chance) => `+21097${chance.digits(7)}`

/** The staff of the whole country, the roster of alert contacts and a few hospitals. */
export function seedAdministration(state: ServerState, now: number) {
  const chance = new Chance('administration')
  seedStaff(state, chance, now)
  // Covers the accounts that were there before as well as the new staff, and leaves a phone that
  // is already set.
  for (const account of state.accounts) account.phone ??= phoneNumber(chance)
  seedContacts(state, chance, now)
  seedHospitals(state)
}

/**
 * The wider the role, the less of the place it gets: a PHEOC officer has only the province, a
 * district supervisor also the district, and the others the post as well.
 */
function areaOf(role: Role, { province, district, poe_code }: PoeRow) {
  if (role === 'PHEOC_OFFICER') return { province }
  return { province, district, post: role === 'DISTRICT_SUPERVISOR' ? undefined : poe_code }
}

function seedStaff(state: ServerState, chance: Chance, now: number) {
  const { poes } = state.poeBundle
  for (let index = 0; index < STAFF_COUNT; index++) {
    // Posts and roles go round at their own pace. Index 9 gets the second role, POE_ADMIN, the id
    // 110 and a username that ends in 10.
    const post = poes[index % poes.length]
    const role_key = STAFF_ROLES[index % STAFF_ROLES.length]
    // Without any posts the remainder is NaN and finds nothing, so no staff are added.
    if (!post || !role_key) return
    const id = FIRST_STAFF_ID + index
    const given = chance.pick([...AT_HOME.FEMALE, ...AT_HOME.MALE])
    const family = chance.pick(AT_HOME.families)
    // The number keeps apart two people who share an initial and a family name.
    const username = `${given.charAt(0)}${family}${index + 1}`.toLowerCase()
    const person = { username, role_key, full_name: `${given} ${family}` }
    state.accounts.push({
      ...newAccount(id, { ...person, ...areaOf(role_key, post) }),
      is_active: index % 13 !== 6,
      last_login_at: serverTime(now - chance.between(1, 200) * HOUR_MS),
    })
  }
}

function seedContacts(state: ServerState, chance: Chance, now: number) {
  // Filled as the contacts are entered, so CONTACTS must list a person after the one they escalate
  // to. In the wrong order the lookup finds nothing and the link silently becomes null.
  const ids = new Map<string | null, number>()
  for (const [full_name, position, level, poe_code, priority_order, next] of CONTACTS) {
    const account = state.accounts.find(account => account.full_name === full_name)
    // WHO gets tier 1 notices only. The others get every subscription except those whose key
    // contains "medium" or "report" or ends in "low".
    const isWanted = (notice: string) =>
      level === 'WHO' ? notice === 'receives_tier1' : !/medium|low$|report/.test(notice)
    // The weekly report is set after the subscriptions are spread in and so overrides them: 1 for
    // PHEOC and NATIONAL, 0 for the other levels.
    const contact = {
      full_name,
      position,
      organisation: level === 'WHO' ? 'WHO Country Office' : 'Ministry of Health',
      level,
      poe_code,
      priority_order,
      email: account?.email ?? `${full_name.toLowerCase().replaceAll(' ', '.')}@health.example`,
      phone: account?.phone ?? phoneNumber(chance),
      preferred_channel: 'EMAIL',
      escalates_to_contact_id: ids.get(next) ?? null,
      ...Object.fromEntries(CONTACT_SUBSCRIPTIONS.map(key => [key, Number(isWanted(key))])),
      receives_weekly_report: Number(level === 'PHEOC' || level === 'NATIONAL'),
      is_active: Number(full_name !== CONTACT_ON_LEAVE),
    }
    // Between 2 and 25 days ago.
    const enteredAt = now - chance.between(48, 600) * HOUR_MS
    ids.set(full_name, insertRow(state, 'poe_notification_contacts', contact, enteredAt).id)
  }
}

function seedHospitals(state: ServerState) {
  // The districts must exist before the loop looks them up by name. A name that matches none does
  // not fail; it leaves the hospital without province and district.
  ensureGeography(state)
  for (const [name, hospital_type, districtName] of HOSPITALS) {
    const district = rowsOf(state, 'geo_districts').find(row => row.name === districtName)
    const place = { province_id: district?.province_id, district_id: district?.id }
    insertRow(state, 'geo_hospitals', { name, hospital_type, ...place, is_active: true })
  }
}
