import { newAccount } from '../accounts'
import { placeOf } from '../place'
import type { ServerState } from '../state'
import { AIRPORT, GREYWATER, MILLSTREAM, NORTHGATE, type PracticePost } from './posts'

/** The second officer of secondary screening at Northgate. */
export const COLLEAGUE_ID = 9

/** Who works beside the accounts that every server has. They sign in with the same password. */
const OFFICERS = [
  [COLLEAGUE_ID, 'mlungu', 'POE_SECONDARY', 'Moses Lungu', NORTHGATE],
  [10, 'bsakala', 'SCREENER', 'Beatrice Sakala', NORTHGATE],
  [11, 'cmumba', 'POE_PRIMARY', 'Charles Mumba', MILLSTREAM],
  [12, 'lnkhoma', 'POE_SECONDARY', 'Lydia Nkhoma', MILLSTREAM],
  [13, 'fsimwinga', 'POE_PRIMARY', 'Felix Simwinga', GREYWATER],
  [14, 'nkapasa', 'POE_SECONDARY', 'Naomi Kapasa', GREYWATER],
  [15, 'ihamoonga', 'POE_PRIMARY', 'Irene Hamoonga', AIRPORT],
  [16, 'vmusonda', 'POE_SECONDARY', 'Victor Musonda', AIRPORT],
] as const

interface Crew {
  screeners: number[]
  examiners: number[]
  /** Who answers the post's alerts. */
  responder: number
}

/** The account ids at work at each post; one that stands twice does twice the work. */
export const CREWS: Readonly<Record<PracticePost, Crew>> = {
  [NORTHGATE]: { screeners: [1, 1, 2, 2, 10], examiners: [3, 3, COLLEAGUE_ID], responder: 6 },
  [MILLSTREAM]: { screeners: [11], examiners: [12], responder: 6 },
  [GREYWATER]: { screeners: [13, 13, 13, 14], examiners: [14], responder: 7 },
  [AIRPORT]: { screeners: [15, 15, 15, 16], examiners: [16], responder: 8 },
}

export function seedOfficers(state: ServerState) {
  for (const [id, username, role_key, full_name, post] of OFFICERS) {
    const place = placeOf(state, { poe_code: post })
    const area = { province: place?.province_code, district: place?.district_code, post }
    state.accounts.push(newAccount(id, { username, role_key, full_name, ...area }))
  }
}
