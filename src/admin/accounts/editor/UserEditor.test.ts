/*
 * Drives the account editor through the screen against an app server that each test starts afresh,
 * and checks three things after a save: what the screen says, what the phone stores and what the
 * server was sent. The first group creates accounts, the second edits accounts that the server
 * has, and the last tests call the form check and the role comparison directly. Writes are
 * intercepted or held to play a refusal, a lost network or a late answer; calling the returned
 * function lets them through again.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { emitAppEvent } from '@/records/appEvents'
import { startPhone } from '@/records/sync/testing'
import { BUILTIN_POE_BUNDLE } from '@/reference/poeBundle'
import { appears, find, press, setOnline, shown, textOf, told, type } from '@/shell/testing'
import type { AppServer } from '../../../../app-server/appServer'
import { ask } from '../../../../app-server/testing'
import { roleDelta } from '../accountRoles'
import {
  cardReads,
  editorCloses,
  editUser,
  enterNewUser,
  holdWrites,
  interceptWrites,
  noAnswer,
  openUsers,
  PASSWORD,
  pullDown,
  refusal,
  sentBodies,
  settled,
  signInPage,
  storedRows,
  WAIT,
} from '../testing'
import { type UserForm, userFormOf, validateUserForm } from './userForm'

let server: AppServer
/**
 * Signing in on the server itself proves which password arrived there, which the screen cannot
 * show.
 */
const signInStatus = async (login: string) =>
  (await ask(server, '/auth/login', { login, password: PASSWORD })).status

// Some tests change the server's accounts or replace the global bundle, so both are set again
// before each test.
beforeEach(() => {
  server = startPhone()
  globalThis.POE_MAIN = BUILTIN_POE_BUNDLE
})

describe('a new account', () => {
  beforeEach(() => openUsers())

  test('is uploaded with its place, and its password is shown once', async () => {
    // Capitals and outer spaces are typed on purpose: the name is sent trimmed and the username in
    // lower case.
    await enterNewUser('M.Daka', ' Mercy Daka ')
    await press('Create User')
    await told('User created and uploaded.')
    expect(shown('.credential-once[translate=no] dd')).toEqual(['m.daka', PASSWORD])
    expect(sentBodies(server)).toEqual([
      {
        client_uuid: expect.any(String),
        full_name: 'Mercy Daka',
        username: 'm.daka',
        email: null,
        phone: null,
        role_key: 'SCREENER',
        country_code: 'QV',
        is_active: 1,
        assignment: {
          country_code: 'QV',
          province_code: 'Northern Province',
          pheoc_code: 'Northern Province',
          district_code: 'Northgate District',
          poe_code: 'Northgate Land Post',
          is_primary: 1,
          is_active: 1,
        },
        user_id: 8,
        password: PASSWORD,
      },
    ])
    expect(await signInStatus('m.daka')).toBe(200)

    // A new account's editor stays open with its credential until this press, unlike an update,
    // which closes by itself.
    await press("I've stored it")
    await editorCloses()
    await settled()
    await cardReads('m.daka', /#9 .* Uploaded/)
    expect(await storedRows('m.daka')).toHaveLength(2)
    // Once the editor is closed, the password may be left neither on the screen nor in the stored
    // rows.
    expect(textOf() + JSON.stringify(await storedRows('m.daka'))).not.toContain(PASSWORD)
  })

  test('is not written while the form is wrong; a complaint goes when its field changes', async () => {
    await press('Add user', 'Create User')
    await appears('Please fix the highlighted fields.')
    // The blank form starts as a SCREENER, so six fields fail: name, username, password, and the
    // three places that this role needs.
    expect(shown('.field__error')).toHaveLength(6)
    // Choosing the point of entry also fills its district and province, so three complaints go
    // with one choice. The username's goes with typing, which leaves two of the six.
    await press('— Select POE —', 'Northgate Land Post')
    await type('Username *', 'm.daka')
    expect(shown('.field__error')).toEqual([
      'Full name required (min 2 characters)',
      'Password required (min 8 characters)',
    ])
    // The check fails before storeEdit is reached, so nothing is stored and nothing is sent.
    expect([await storedRows(''), sentBodies(server)]).toEqual([[], []])
  })

  test.each([
    [409, { message: 'Taken.' }, /Already exists HTTP 409 Taken\./],
    [403, {}, /Not allowed for your role HTTP 403 Server error 403/],
    [429, {}, /Not saved HTTP 429/],
    [200, { message: 'No.' }, /Not saved HTTP 200 No\./],
    [
      422,
      { errors: { username: ['Reserved.', 'Odd.'] } },
      /Reserved\. Odd\. .* @ Reserved\. Email/,
    ],
    [422, { errors: {} }, /Please fix the highlighted fields\./],
  ])(
    'refused with %i %j stays in the editor, and saved again is one row',
    async (status, body, text) => {
      await enterNewUser()
      // Each of these answers is a refusal below 500, the 200 among them: acceptance depends on
      // the answer's content and not on its status alone.
      const recover = interceptWrites(refusal(status, body))
      await press('Create User')
      await appears(text)
      await settled()
      expect(textOf()).not.toMatch(/Account created|Saved offline/)
      // A refused account is still kept on the phone, marked FAILED and not UNSYNCED.
      expect(await storedRows('m.daka')).toMatchObject([{ sync_status: 'FAILED' }])

      recover()
      // The same opening of the editor keeps its key, so this save writes over the refused row
      // instead of adding a second one.
      await press('Create User')
      await appears('Account created')
      await cardReads('m.daka', /Uploaded/)
      expect(textOf()).not.toContain('Damaged Record')
    },
  )

  test.each([
    ['no answer', noAnswer, 'Saved offline. Will upload when online.'],
    ["a network's sign-in page", signInPage, 'Saved offline. Will upload when online.'],
    ['a 500', refusal(500), 'Saved offline. Will upload when connection improves.'],
  ])(
    'waits after %s, and goes with its password when the network returns',
    async (_, answer, text) => {
      await enterNewUser()
      setOnline(false)
      // The first two answers count as no answer from the server at all. The 500 is an answer, but
      // the row waits for a retry just the same, with other wording.
      const recover = interceptWrites(answer)
      await press('Create User')
      await told(text)
      await press("I've stored it")
      await cardReads('m.daka', /Pending/)

      recover()
      setOnline(true)
      await told('User uploaded successfully.')
      // The password is not in the stored row; it is held in memory under the account's key until
      // the later upload takes it along.
      expect(await signInStatus('m.daka')).toBe(200)
    },
  )

  test('answered late leaves alone the editor that was opened since', async () => {
    // The answer is held back until another account's editor is open, so the save ends in an
    // opening that is no longer the current one.
    const release = holdWrites()
    await enterNewUser()
    await press('Create User', 'Close')
    await editorCloses()
    await editUser('Amina Kato')
    release()
    await told('User created and uploaded.')
    // The credential belongs to the closed opening and must not appear in the editor of another
    // account.
    expect(textOf()).not.toContain(PASSWORD)
    // The saving flag is held per opening, so the first save does not block this one's button.
    expect(find('Update User')).toHaveProperty('disabled', false)
  })

  test('can be placed at a point of entry that was added while the editor is open', async () => {
    await enterNewUser()
    const [first] = BUILTIN_POE_BUNDLE.poes.filter(poe => poe.district === 'Northgate District')
    const added = first ? [{ ...first, poe_code: 'QV-NEW-001', poe_name: 'New Bridge' }] : []
    // A new bundle object is assigned, which leaves the built-in one unchanged for the other
    // tests. The event then tells the open editor of it.
    globalThis.POE_MAIN = { ...BUILTIN_POE_BUNDLE, poes: [...BUILTIN_POE_BUNDLE.poes, ...added] }
    emitAppEvent('poe-main-updated', { etag: null, version: null, counts: null })
    await press('Northgate Land Post', 'New Bridge', 'Create User')
    // The point of entry is sent by its name, 'New Bridge', and not by its code 'QV-NEW-001'.
    await vi.waitFor(
      () => expect(sentBodies(server)).toMatchObject([{ assignment: { poe_code: 'New Bridge' } }]),
      WAIT,
    )
  })
})

describe('an account that the server knows', () => {
  beforeEach(() => openUsers())

  test('keeps a role that the editor does not offer, and takes a new password unseen', async () => {
    await editUser('Grace Phiri')
    // POE_ADMIN is not among the offered roles, so the screen shows its bare code.
    expect(textOf()).toMatch(/Grace Phiri POE_ADMIN .* Select a role to see geographic/)
    await type('[type=password]', PASSWORD)
    await press('Update User')
    await told('User updated and uploaded.')
    // An update never shows the password again; only a new account gets a credential to store.
    expect(textOf()).not.toContain(PASSWORD)
    await editorCloses()
    expect(sentBodies(server)).toMatchObject([{ role_key: 'POE_ADMIN', client_uuid: 'srv-5' }])
    expect(await signInStatus('post')).toBe(200)
  })

  test('keeps what a colleague changed under the open list, but for what is typed', async () => {
    // The list is already loaded, so changing the server's own record now leaves the phone with an
    // old copy. Opening the editor fetches the account anew, and the save waits for that.
    const onServer = server.state.accounts.find(({ username }) => username === 'screener')
    const byColleague = { is_active: false, role_key: 'POE_PRIMARY', phone: '1', email: 'a@b.cd' }
    Object.assign(onServer ?? {}, byColleague)
    await editUser('Amina Kato')
    await type('Phone', '555')
    await press('Update User')
    await told('User updated and uploaded.')
    // The typed phone '555' wins over the colleague's '1', while the untouched status, role and
    // email follow the colleague.
    expect(onServer).toMatchObject({ ...byColleague, phone: '555' })
  })

  test('loses its point of entry with a new role, and keeps the hidden district', async () => {
    await editUser('Amina Kato')
    await press(/^PHEOC Officer Provincial/)
    expect(textOf()).toMatch(/Screener → PHEOC Officer \+ /)
    await press('Update User')
    await told('User updated and uploaded.')
    // The new role requires only the province, so the form passes without a point of entry. The
    // district goes along although the role does not ask for it.
    expect(sentBodies(server)).toMatchObject([
      { assignment: { district_code: 'Northgate District', poe_code: null } },
    ])
  })

  test.each([noAnswer, refusal(503)])(
    'says that a new password was not kept (%#)',
    async answer => {
      await editUser('Amina Kato')
      await type('Phone', '555')
      await type('[type=password]', PASSWORD)
      // Both answers leave the edit waiting on the phone, one for want of an answer and one as a
      // 5xx. A later upload carries no password for an existing account, so the editor has to say
      // so.
      const recover = interceptWrites(answer)
      await press('Update User')
      await appears('The other changes are kept on this phone, but not the new password.')
      expect(textOf()).not.toContain('Saved offline')

      recover()
      await press('Close', 'Sync all pending')
      await told('User uploaded successfully.')
      expect(sentBodies(server)).toMatchObject([{ phone: '555' }])
      // The waiting phone number arrives, but the password is in none of the requests that the
      // server received.
      expect(JSON.stringify(server.requests)).not.toContain(PASSWORD)
    },
  )

  test('is saved although the list was loaded under the open editor', async () => {
    await editUser('Amina Kato')
    // Each reload replaces the rows behind the editor, so the opening has to find its account
    // again by identity.
    await pullDown()
    await pullDown()
    interceptWrites(noAnswer)
    await type('Phone', '555')
    await press('Update User')
    await told('Saved offline. Will upload when online.')
    expect(await storedRows('screener')).toMatchObject([
      { phone: '555', sync_status: 'UNSYNCED', record_version: 5 },
    ])
  })
})

// Each row lays its fields over a valid form and lists the complete set of errors. 'ab ' is both
// too short and wrongly spelt, and the spelling complaint replaces the other.
test.each<[Partial<UserForm>, boolean, Record<string, string>]>([
  [{}, true, {}],
  [{ full_name: ' M ' }, true, { full_name: 'Full name required (min 2 characters)' }],
  [{ username: 'abc' }, true, { username: 'Username required (min 4 characters)' }],
  [{ username: 'ab ' }, true, { username: 'Only letters, numbers, dots, underscores, hyphens' }],
  [{ role_key: '' }, true, { role_key: 'Role is required' }],
  [{ password: '' }, false, {}],
  [{ password: 'seven77' }, false, { password: 'Password must be at least 8 characters' }],
  [{ email: 'a b@c.org' }, true, { email: 'Invalid email format' }],
  [
    { role_key: 'DISTRICT_SUPERVISOR' },
    true,
    {
      'assignment.province_code': 'Provincial PHEOC required for this role',
      'assignment.district_code': 'District required for this role',
    },
  ],
])('a form with %j (new: %s) has the errors %j', (fields, isNew, errors) => {
  // Name and username have exactly the shortest allowed lengths, 2 and 4. NATIONAL_ADMIN needs no
  // place, so no place error mixes into the other cases.
  const valid = {
    full_name: 'Mo',
    username: 'm.da',
    password: PASSWORD,
    role_key: 'NATIONAL_ADMIN',
  }
  expect(validateUserForm({ ...userFormOf(), ...valid, ...fields }, isNew)).toEqual(errors)
})

test('a change of role names only the features that it gives or takes', () => {
  const promotion = roleDelta('SCREENER', 'NATIONAL_ADMIN')
  expect(promotion?.gained).toEqual(expect.arrayContaining(['Admin Users', 'Alerts Escalate']))
  expect(promotion?.gained).not.toContain('Profile')
  expect(promotion?.lost).toEqual([])
  // The way back loses exactly what the promotion gave, in the same order, as both walk the same
  // matrix.
  expect(roleDelta('NATIONAL_ADMIN', 'SCREENER')?.lost).toEqual(promotion?.gained)
  expect(roleDelta('SCREENER', 'SCREENER')).toBeNull()
})
