import type { AuthSession, UserAssignment } from '@/records/session'

/** One account a role. The password is the same for all: this server is for practice only. */
export const PRACTICE_PASSWORD = 'border-2026'

type Place = Required<
  Pick<
    AuthSession,
    | 'country_code'
    | 'province_code'
    | 'province_name'
    | 'pheoc_code'
    | 'pheoc_name'
    | 'district_code'
    | 'district_name'
    | 'poe_code'
    | 'poe_name'
  >
>

const NATION: Place = {
  country_code: 'QV',
  province_code: null,
  province_name: null,
  pheoc_code: null,
  pheoc_name: null,
  district_code: null,
  district_name: null,
  poe_code: null,
  poe_name: null,
}
const PROVINCE: Place = {
  ...NATION,
  province_code: 'Northern Province',
  province_name: 'Northern Province',
  pheoc_code: 'Northern Province',
  pheoc_name: 'Northern Province',
}
const DISTRICT: Place = {
  ...PROVINCE,
  district_code: 'Northgate District',
  district_name: 'Northgate District',
}
const POST: Place = {
  ...DISTRICT,
  poe_code: 'Northgate Land Post',
  poe_name: 'Northgate Land Post',
}

const PEOPLE = [
  { username: 'screener', role_key: 'SCREENER', full_name: 'Amina Kato', place: POST },
  { username: 'primary', role_key: 'POE_PRIMARY', full_name: 'Joseph Mwale', place: POST },
  { username: 'secondary', role_key: 'POE_SECONDARY', full_name: 'Ruth Banda', place: POST },
  { username: 'data', role_key: 'POE_DATA_OFFICER', full_name: 'Peter Zulu', place: POST },
  { username: 'post', role_key: 'POE_ADMIN', full_name: 'Grace Phiri', place: POST },
  {
    username: 'district',
    role_key: 'DISTRICT_SUPERVISOR',
    full_name: 'Daniel Soko',
    place: DISTRICT,
  },
  { username: 'pheoc', role_key: 'PHEOC_OFFICER', full_name: 'Esther Tembo', place: PROVINCE },
  { username: 'national', role_key: 'NATIONAL_ADMIN', full_name: 'Martha Chanda', place: NATION },
]

function assignmentTo(place: Place): UserAssignment {
  const { country_code, province_code, pheoc_code, district_code, poe_code } = place
  const codes = { country_code, province_code, pheoc_code, district_code, poe_code }
  return { ...codes, is_primary: true, is_active: true }
}

export type Account = AuthSession & { username: string }

export const accounts: Account[] = PEOPLE.map(({ place, ...person }, index) => ({
  id: index + 1,
  ...person,
  name: person.full_name,
  email: `${person.username}@border.example`,
  phone: null,
  ...place,
  is_active: true,
  last_login_at: null,
  created_at: '2026-01-05 08:00:00',
  updated_at: '2026-01-05 08:00:00',
  email_verified_at: null,
  assignment: assignmentTo(place),
  all_assignments: [assignmentTo(place)],
}))
