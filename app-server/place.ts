import { type Account, findAccount, TENANT } from './accounts'
import type { Fields, ServerState } from './state'

export interface Place {
  country_code: string | null
  province_code: string | null
  pheoc_code: string | null
  district_code: string | null
  poe_code: string | null
}

const AUTHOR_FIELDS = [
  'created_by_user_id',
  'opened_by_user_id',
  'captured_by_user_id',
  'submitted_by_user_id',
]

/** The place codes of a row or an account, and nothing else of it. */
export function placeCodes(holder: Partial<Place> | Account): Place {
  return {
    country_code: holder.country_code ?? null,
    province_code: holder.province_code ?? null,
    pheoc_code: holder.pheoc_code ?? null,
    district_code: holder.district_code ?? null,
    poe_code: holder.poe_code ?? null,
  }
}

/** Where a row belongs: to the point of entry that it names, else to the place of its author. */
export function placeOf(state: ServerState, row: Fields): Place | undefined {
  if (row.poe_code) return placeOfPost(state, row.poe_code)
  const author = findAccount(state.accounts, AUTHOR_FIELDS.map(field => row[field]).find(Boolean))
  return author && placeCodes(author)
}

function placeOfPost(state: ServerState, code: unknown): Place | undefined {
  const post = state.poeBundle.poes.find(({ poe_code }) => poe_code === code)
  if (!post) return undefined
  return {
    country_code: TENANT,
    province_code: post.province,
    pheoc_code: post.province,
    district_code: post.district,
    poe_code: post.poe_code,
  }
}
