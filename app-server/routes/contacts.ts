/*
 * Lists, adds, changes and removes the notification contacts of points of entry, and lists the
 * accounts that could become contacts. Reads are limited to the user's scope. Writes must also
 * pass refuseUnlessKept, which weighs the user against the contact's place and level. For an
 * existing contact, contactKeptBy joins the lookup with that check.
 */
import type { Context, Hono } from 'hono'
import type { Account } from '../accounts'
import { refusal, refusedFields, refuseIncomplete, success } from '../answers'
import { type Place, placeOf } from '../place'
import { mayKeepContact } from '../rows/contacts'
import { findInScope, postsInScope, rowsInScope, userOf } from '../scope'
import { deleteRow, type Fields, insertRow, rowsOf, type ServerState, updateRow } from '../state'

const CONTACTS = 'poe_notification_contacts'

export function contactRoutes(app: Hono, state: ServerState) {
  // Throws when the contact is out of scope or its present level is not the user's to keep, so a
  // returned contact may be changed or deleted.
  function contactKeptBy(c: Context, user: Account) {
    const contact = findInScope(c, state, CONTACTS, { outside: 403, user })
    refuseUnlessKept(c, user, contact, contact.level)
    return contact
  }

  app.get('/poe-contacts', c => {
    const user = userOf(c, state)
    // The first country of the bundle is put on each row, so by_country has at most one key.
    const country = state.poeBundle.metadata.countries[0]
    const contacts = rowsInScope(c, state, CONTACTS).map(row => ({
      ...row,
      country_code: country,
      can_edit_by_me: mayKeepContact(user, row, row.level),
    }))
    // Several posts may share a district, so the names can repeat. The set below removes the
    // duplicates.
    const districts = postsInScope(c, state).map(post => post.district_raw)
    const meta = {
      total: contacts.length,
      editable_here: contacts.filter(contact => contact.can_edit_by_me).length,
      by_country: countsBy(contacts, 'country_code'),
      by_district: countsBy(contacts, 'district_code'),
      by_poe: countsBy(contacts, 'poe_code'),
      by_level: countsBy(contacts, 'level'),
      your_scope: {
        country_label: country,
        managed_districts: user.role_key === 'PHEOC_OFFICER' ? [...new Set(districts)] : [],
      },
    }
    return success(c, contacts, { meta })
  })

  app.get('/poe-contacts/system-users', c => {
    const { district_code, poe_code } = c.req.query()
    const districts = new Set(postsInScope(c, state).map(post => post.district))
    // Takes the emails of all contacts, not just those in scope, so already_added is also true for
    // a contact in another area.
    const listed = new Set(rowsOf(state, CONTACTS).map(contact => contact.email))
    // An account needs to be active and in a district of the user's posts. When a poe_code is
    // asked for, accounts without a post of their own stay in the list.
    const users = state.accounts
      .filter(account => account.is_active && districts.has(account.district_code ?? ''))
      .filter(account => !district_code || account.district_code === district_code)
      .filter(account => !poe_code || !account.poe_code || account.poe_code === poe_code)
      .map(({ id, full_name, role_key, email, phone, district_code, poe_code }) => {
        // The email is tested first because a contact without one could otherwise match an account
        // without one.
        const already_added = Boolean(email) && listed.has(email)
        return { id, full_name, role_key, email, phone, district_code, poe_code, already_added }
      })
    return success(c, { users })
  })

  app.post('/poe-contacts', async c => {
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['user_id', 'poe_code', 'level', 'full_name'])
    // The user_id says who is asking. It is split off so that it is not stored as part of the
    // contact.
    const { user_id, ...fields } = body
    const place = placeOf(state, fields)
    if (!place) throw refusedFields(c, { poe_code: ['This point of entry is not known.'] })
    refuseUnlessKept(c, userOf(c, state, user_id), place, fields.level)
    return success(c, insertRow(state, CONTACTS, fields))
  })

  app.patch('/poe-contacts/:id', async c => {
    const { user_id, ...changes } = await c.req.json<Fields>()
    const user = userOf(c, state, user_id)
    const contact = contactKeptBy(c, user)
    // contactKeptBy checked the level the contact has, and this checks the level it would get.
    // Without it a user could raise a contact above the level they may keep.
    refuseUnlessKept(c, user, contact, changes.level ?? contact.level)
    // A contact stays at its point of entry.
    return success(c, updateRow(contact, { ...changes, ...placeOf(state, contact) }))
  })

  app.delete('/poe-contacts/:id', c => {
    // The argument is worked out first, so a refusal is thrown before anything is deleted.
    deleteRow(state, CONTACTS, contactKeptBy(c, userOf(c, state)))
    return success(c, null)
  })
}

/**
 * Returns nothing when the user may keep the contact and throws a 403 otherwise, so it works as a
 * plain statement ahead of a write.
 */
function refuseUnlessKept(c: Context, user: Account, place: Partial<Place>, level: unknown) {
  if (mayKeepContact(user, place, level)) return
  throw refusal(c, 403, 'This contact is outside your area or above your level.')
}

/**
 * Districts A, B, A give { A: 2, B: 1 }. Values become text first, so rows with null are counted
 * under the key 'null'.
 */
function countsBy(rows: Fields[], field: string) {
  const counts: Record<string, number> = {}
  for (const key of rows.map(row => String(row[field]))) counts[key] = (counts[key] ?? 0) + 1
  return counts
}
