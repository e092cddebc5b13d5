import type { Role } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'

/** The password of all accounts that come with the server: it is for practice only. */
export const PRACTICE_PASSWORD = 'border-2026'

export const TENANT = 'QV'

export type Account = AuthSession & { username: string; full_name: string }

/** Somebody who works for the nation, unless a province, a district or a post narrows it. */
interface Person {
  username: string
  role_key: Role
  full_name: string
  province?: string | null
  district?: string | null
  post?: string
  /** Where it is not the post's code. */
  postName?: string
}

export function newAccount(id: number, person: Person): Account {
  const { province = null, district = null, post = null, postName = post, ...names } = person
  const codes = {
    country_code: TENANT,
    province_code: province,
    pheoc_code: province,
    district_code: district,
    poe_code: post,
  }
  const assignment = { ...codes, is_primary: true, is_active: true }
  return {
    id,
    ...names,
    name: person.full_name,
    email: `${person.username}@border.example`,
    phone: null,
    ...codes,
    province_name: province,
    pheoc_name: province,
    district_name: district,
    poe_name: postName,
    is_active: true,
    last_login_at: null,
    created_at: '2026-01-05 08:00:00',
    updated_at: '2026-01-05 08:00:00',
    email_verified_at: null,
    assignment,
    all_assignments: [{ ...assignment }],
  }
}

const PROVINCE = { province: 'Northern Province' }
const DISTRICT = { ...PROVINCE, district: 'Northgate District' }
const POST = { ...DISTRICT, post: 'Northgate Land Post' }

const PEOPLE: Person[] = [
  { username: 'screener', role_key: 'SCREENER', full_name: 'Amina Kato', ...POST },
  { username: 'primary', role_key: 'POE_PRIMARY', full_name: 'Joseph Mwale', ...POST },
  { username: 'secondary', role_key: 'POE_SECONDARY', full_name: 'Ruth Banda', ...POST },
  { username: 'data', role_key: 'POE_DATA_OFFICER', full_name: 'Peter Zulu', ...POST },
  { username: 'post', role_key: 'POE_ADMIN', full_name: 'Grace Phiri', ...POST },
  { username: 'district', role_key: 'DISTRICT_SUPERVISOR', full_name: 'Daniel Soko', ...DISTRICT },
  { username: 'pheoc', role_key: 'PHEOC_OFFICER', full_name: 'Esther Tembo', ...PROVINCE },
  { username: 'national', role_key: 'NATIONAL_ADMIN', full_name: 'Martha Chanda' },
]

/** One account a role. Each server works on copies of its own. */
export const accounts: readonly Account[] = PEOPLE.map((person, index) =>
  newAccount(index + 1, person),
)

/** Ids arrive as numbers and as text. */
export function findAccount(among: readonly Account[], id: unknown) {
  return among.find(account => String(account.id) === String(id))
}
