/*
 * Turns the untyped body of an account form into a person, a password and contact details, or
 * refuses it. The role is settled first, since it decides which place the body has to name. That
 * place is looked up in the state's bundle of posts and groups, and a failed lookup is reported
 * under the field that the role uses. Nothing here changes the state.
 */
import type { Context } from 'hono'
import { canonicalRole, isRole, type Role } from '@/records/access/roles'
import { isRecord } from '@/records/guards'
import { isFlagSet, trimmedText } from '@/records/values'
import { refusedFields } from '../answers'
import type { Fields, ServerState } from '../state'

const MIN_PASSWORD_LENGTH = 8

/** The place that a role works at, with the places above it; null when it names none that exists. */
function placeFor(state: ServerState, role: Role, sent: Fields) {
  const { poes, administrative_groups: groups } = state.poeBundle
  // An empty place, unlike null, is truthy, so a national administrator passes the check without
  // an assignment.
  if (role === 'NATIONAL_ADMIN') return {}
  if (role === 'PHEOC_OFFICER') {
    const group = groups.find(({ admin_level_1 }) => admin_level_1 === sent.province_code)
    return group ? { province: group.admin_level_1 } : null
  }
  if (role === 'DISTRICT_SUPERVISOR') {
    const district = trimmedText(sent.district_code)
    const group = groups.find(({ districts }) => districts.includes(district))
    return group ? { province: group.admin_level_1, district } : null
  }
  // The code or the name of a post will do; the account gets both from the row found.
  const post = poes.find(row => row.poe_code === sent.poe_code || row.poe_name === sent.poe_code)
  if (!post) return null
  const { province, district, poe_code, poe_name } = post
  return { province, district, post: poe_code, postName: poe_name }
}

/**
 * Its branches have to match those of `placeFor`, or the error lands on a field that the role does
 * not use.
 */
function placeField(role: Role) {
  if (role === 'PHEOC_OFFICER') return 'assignment.province_code'
  return role === 'DISTRICT_SUPERVISOR' ? 'assignment.district_code' : 'assignment.poe_code'
}

/** What a body says of an account. Ends the route with a 422 that names every wrong field. */
export function readSentAccount(c: Context, state: ServerState, body: Fields, isNew: boolean) {
  const role_key = canonicalRole(trimmedText(body.role_key))
  // Thrown at once, not collected, because the place cannot be looked up without a role.
  if (!isRole(role_key)) throw refusedFields(c, { role_key: ['The role is not known.'] })

  const full_name = trimmedText(body.full_name)
  const username = trimmedText(body.username).toLowerCase()
  const password = typeof body.password === 'string' ? body.password : ''
  const place = placeFor(state, role_key, isRecord(body.assignment) ? body.assignment : {})

  const errors: Record<string, string[]> = {}
  if (!full_name) errors.full_name = ['The full name is required.']
  if (!username) errors.username = ['The username is required.']
  // An update with an empty password passes and returns ''; 'abc1234', with 7 characters, is
  // refused either way.
  if ((isNew || password) && password.length < MIN_PASSWORD_LENGTH) {
    errors.password = [`A password of at least ${MIN_PASSWORD_LENGTH} characters is required.`]
  }
  if (!place) errors[placeField(role_key)] = ['This place is not known.']
  if (Object.keys(errors).length) throw refusedFields(c, errors)

  return {
    person: { username, role_key, full_name, ...place },
    password,
    details: {
      email: trimmedText(body.email) || null,
      phone: trimmedText(body.phone) || null,
      is_active: isFlagSet(body.is_active),
    },
  }
}
