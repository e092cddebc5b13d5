/*
 * Drives the contacts screen as a user would, by pressing and typing, and compares what it shows
 * with the rows that the practice server holds. Each test starts with a new server, may alter its
 * rows or have it fail a request, and then opens the roster as one kind of administrator. Who that
 * is decides how many contacts are listed and which can be edited. Since answers arrive later, a
 * step waits for its toast or text before the stored row is checked.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { startPhone, whileSending } from '@/records/sync/testing'
import { appears, find, openScreen, press, shown, textOf, told, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { rowsOf } from '../../../app-server/state'

let server: AppServer
beforeEach(() => {
  server = startPhone({ practice: true })
})

/**
 * Looks the row up anew on each call and gives the server's own object, so an `Object.assign` to
 * it changes what the next load brings. It is undefined once the contact is deleted.
 */
const stored = (name: string) =>
  rowsOf(server.state, 'poe_notification_contacts').find(row => row.full_name === name)
const names = () => shown('.contact-card h3')
const lockedValues = () =>
  [...document.querySelectorAll<HTMLInputElement>('input[readonly]')].map(input => input.value)

/**
 * Waits for one known card, because the screen opens before its contacts have arrived.
 */
async function openRoster(who: string) {
  await openScreen('/admin/poe-contacts', who)
  await appears('Grace Phiri')
}

/**
 * Throws when there is no such card; otherwise a check that a button is absent could pass merely
 * because the card is.
 */
function cardOf(name: string) {
  const heading = [...document.querySelectorAll('h3')].find(title => textOf(title) === name)
  const card = heading?.closest('.contact-card')
  if (!card) throw new Error(`No card of ${name}`)
  return card
}

/**
 * Searches within one card, since the same buttons stand on others. A card without the button is
 * passed over silently, so the step that follows has to wait for the effect.
 */
const pressOn = (name: string, button: string) => find(button, cardOf(name))?.click()

async function edit(name: string) {
  pressOn(name, 'Edit')
  await vi.waitFor(() => expect(find('Save contact')).toBeDefined())
}

describe('the list', () => {
  it('groups by point of entry and level, and locks what is above the user', async () => {
    await openRoster('post')
    expect(shown('.contact-group h2 .tag')).toEqual(['POE', 'DISTRICT', 'PHEOC'])
    expect(shown('.figure-tile')).toEqual([
      '5 Contacts',
      '2 Editable by you',
      '1 Countries',
      '1 POEs',
    ])
    expect(textOf(cardOf('Obed Siwale'))).toMatch(/Inactive #2 backup.*to Daniel Soko \(DISTRICT\)/)
    expect(textOf(cardOf('Esther Tembo'))).toMatch(/Escalates to #\d+.*Read-only — outside/)
    expect(find('Edit', cardOf('Esther Tembo'))).toBeUndefined()
  })

  it('counts no contacts that the server has not told of', async () => {
    // The fault meets a single request: `Try again` below gets its answer.
    server.fail('/poe-contacts', { status: 500 })
    await openScreen('/admin/poe-contacts', 'post')
    await appears('Could not load')
    const figures = () => shown('.figure-tile').join()
    // A dash stands for a number not known, where a 0 would claim that there are no contacts.
    expect(figures()).toBe('— Contacts,— Editable by you,— Countries,— POEs')
    await press('Open scope sidebar')
    await appears(/All levels — POE — .* WHO —/)
    await press('Close sidebar', 'Try again')
    await vi.waitFor(() => expect(figures()).toMatch('5 Contacts'))
  })

  it('narrows by place, level, subscription and search, and widens again', async () => {
    await openRoster('national')
    // Each place lies in the one before, and the number in its label is its count of contacts: 12,
    // then 6, then 5.
    for (const place of ['Kavelia 12', 'Northgate District 6', 'Northgate Land Post 5']) {
      await press('Open scope sidebar', place)
    }
    await press('Open scope sidebar', 'DISTRICT 3', 'Close sidebar')
    expect(names()).toEqual(['Daniel Soko', 'Joyce Malama'])

    // Taking away the district takes the point within it along, while the country and the level
    // stay.
    await press('Remove filter: Northgate District')
    expect(shown('.active-filters .chip')).toEqual(['Level: DISTRICT', 'Kavelia'])
    // Capitals and outer spaces must not matter to the search.
    await type('Search contacts…', ' GREYWATER ')
    expect(names()).toEqual(['Kelvin Ngoma'])
    await press('Open scope sidebar', 'Weekly report')
    await appears('Clear the active filters')
    await press('Clear all')
    expect(names()).toHaveLength(12)
  })

  it('offers to add only where the narrowest chosen place has a contact of the user', async () => {
    // Raises one contact above the reach of a district administrator, so that a point can be
    // chosen where the user may edit nobody.
    Object.assign(stored('Faith Daka') ?? {}, { level: 'PHEOC' })
    await openRoster('district')
    await press('Open scope sidebar', 'Kavelia 6', 'Open scope sidebar', 'Northgate District 6')
    expect(find('Add contact')).toBeDefined()
    await press('Open scope sidebar', 'Millstream Land Post 1')
    expect(find('Add contact')).toBeUndefined()
  })

  // A refusal is shown in the server's own words. A page in place of JSON, or accepted data that
  // is no list, gets the general text: the message "OK" must not be passed off as a reason.
  it.each([
    [{ status: 403, body: { success: false, message: 'Not yours.' } }, 'Not yours.'],
    [{ status: 200, body: '<html>Sign in</html>' }, 'Failed to load contacts'],
    [{ status: 200, body: { success: true, message: 'OK', data: 7 } }, 'Failed to load contacts'],
  ])('keeps its contacts when a load fails: %j', async (fault, toast) => {
    await openRoster('post')
    server.fail('/poe-contacts', fault)
    await press('Refresh')
    await told(toast)
    expect(names()).toHaveLength(5)
  })

  it('deactivates and deletes, and leaves the card alone when the server refuses', async () => {
    await openRoster('district')
    server.fail('/poe-contacts', { drop: true })
    pressOn('Daniel Soko', 'Deactivate')
    await told('Toggle failed')
    // Finds its button only if the failed attempt left the card as it was; a card already switched
    // over would offer `Activate`.
    pressOn('Daniel Soko', 'Deactivate')
    await told('Deactivated')
    expect(stored('Daniel Soko')?.is_active).toBe(false)
    expect(find('Activate', cardOf('Daniel Soko'))).toBeDefined()

    // Kept before the deletion, after which the row can no longer be looked up.
    const id = stored('Daniel Soko')?.id
    pressOn('Daniel Soko', 'Delete')
    await appears('Remove "Daniel Soko" from alert routing?')
    document.querySelector<HTMLElement>('.alert-button-role-destructive')?.click()
    await told('Contact removed from alert routing.')
    expect(stored('Daniel Soko')).toBeUndefined()
    expect(shown('.figure-tile')[0]).toBe('5 Contacts')
    // Grace Phiri still points to the deleted contact, whose name is gone, so the card falls back
    // to the bare id.
    expect(textOf(cardOf('Grace Phiri'))).toContain(`Escalates to #${id}`)
  })
})

describe('the editor', () => {
  it('keeps what a colleague changed under the open list, but for what is typed', async () => {
    await openRoster('post')
    const byColleague = { phone: '0977 000 111', receives_critical: false }
    // Changes the row after the list was loaded, so the card that is about to be edited is out of
    // date. A save sends the whole contact and would write the old phone back if the editor did
    // not reload first.
    Object.assign(stored('Grace Phiri') ?? {}, byColleague)
    await edit('Grace Phiri')
    await type('Email', 'grace@post.example')
    await press('Save contact')
    await told('Saved')
    expect(stored('Grace Phiri')).toMatchObject({ ...byColleague, email: 'grace@post.example' })
  })

  it('adds a contact anywhere for the national administrator, from an account', async () => {
    await openRoster('national')
    // Saving the blank form shows one complaint at a time, in the order in which the form is
    // checked: the name, then a way to reach the person, then the place.
    await press('Add contact', 'Save contact')
    await appears('Full name is required.')
    await type('Full name *', 'Somebody')
    await press('Save contact')
    await appears('Provide at least one of email or phone.')
    await type('Phone', '0971')
    await press('Save contact')
    await appears('District is required.')

    await press('POE', 'Northgate Land Post · Northgate District', 'Ruth Banda POE_SECONDARY')
    // An account that is already a contact stays in sight but cannot be chosen twice.
    expect(find(/^Grace Phiri POE_ADMIN already added/)).toHaveProperty('disabled', true)
    await press('Escalates to', 'Daniel Soko · DISTRICT (Northgate Land Post)', 'Daily report')
    // An emptied priority is sent as 1, as the stored row shows below.
    await type('Priority', '')
    await press('Save contact')

    await told('Saved')
    expect(names()).toContain('Ruth Banda')
    expect(stored('Ruth Banda')).toMatchObject({
      district_code: 'Northgate District',
      level: 'POE',
      priority_order: 1,
      email: 'secondary@border.example',
      escalates_to_contact_id: stored('Daniel Soko')?.id,
      receives_daily_report: true,
      receives_lifecycle: true,
      receives_low: false,
    })
  })

  it('fills in nothing of a colleague who was tapped by mistake', async () => {
    const account = (name: string) => server.state.accounts.find(one => one.full_name === name)
    // One account with a phone and one without, so that going from the first to the second shows
    // whether the number is left behind.
    Object.assign(account('Joseph Mwale') ?? {}, { phone: '+210971000002' })
    Object.assign(account('Ruth Banda') ?? {}, { phone: null })
    await openRoster('national')
    await press('Add contact', 'POE', 'Northgate Land Post · Northgate District')
    const phone = () => document.querySelector<HTMLInputElement>('input[type=tel]')?.value
    await press('Joseph Mwale POE_PRIMARY')
    expect(phone()).toBe('+210971000002')
    await press('Ruth Banda POE_SECONDARY')
    expect(phone()).toBe('')

    // A number typed by hand belongs to the administrator, and neither pick may replace or empty
    // it.
    await type('Phone', '0971')
    await press('Joseph Mwale POE_PRIMARY')
    await press('Ruth Banda POE_SECONDARY')
    expect(phone()).toBe('0971')
  })

  it('holds a post’s administrator to the own post, and saves an inactive contact active', async () => {
    // Values the form has no choice for: the missing position is saved as an empty text, and the
    // unknown channel must come back unchanged.
    Object.assign(stored('Obed Siwale') ?? {}, { position: null, preferred_channel: 'PIGEON' })
    await openRoster('post')
    await edit('Obed Siwale')
    expect(lockedValues()).toEqual(['Northgate District', 'Northgate Land Post'])
    expect(find('Alert routing tier')).toHaveProperty('disabled', true)

    await type('Organisation', '  Port Health ')
    // The contact was inactive and nothing here switches it on; the body of a save carries
    // `is_active: true` regardless.
    await press('Save contact')
    await told('Saved')
    expect(stored('Obed Siwale')).toMatchObject({
      organisation: 'Port Health',
      position: '',
      preferred_channel: 'PIGEON',
      is_active: true,
    })
  })

  it('offers a PHEOC officer the own districts, and empties the point with its district', async () => {
    await openRoster('pheoc')
    await press('Add contact', 'District')
    expect(lockedValues()).toEqual(['Northern Province'])
    expect(shown('[role=option]')).toHaveLength(6)
    // Choosing another district after the point must empty the point, or the contact would be
    // saved with a point outside its district.
    await press('Greywater District', 'POE', 'Greywater Land Post', 'District', 'Ashdown District')
    await appears('— select POE —')
  })

  // The texts for all fields are joined into one message behind the status. A dropped request has
  // no status to show, and a page in place of JSON counts as a failure despite its 200.
  it.each([
    [
      { status: 422, body: { errors: { a: ['One.', 'Two.'], b: ['Three.'] } } },
      'HTTP 422 One. Two. Three.',
    ],
    [{ drop: true }, 'Not saved Save failed'],
    [{ status: 200, body: '<html>Sign in</html>' }, 'Save failed'],
  ])('keeps the entries when the save fails: %j', async (fault, failure) => {
    await openRoster('post')
    await edit('Grace Phiri')
    await type('Position', 'Director')
    server.fail('/poe-contacts', fault)
    await press('Save contact')
    await appears(failure)
    // Nothing is typed again, so "Director" can reach the server only if the form kept it.
    await press('Save contact')
    await vi.waitFor(() => expect(stored('Grace Phiri')?.position).toBe('Director'))
  })

  it('leaves an editor alone that was opened while an earlier one was saving', async () => {
    await openRoster('post')
    await edit('Grace Phiri')
    let letThrough = () => {}
    // Holds the save on its way until `letThrough` is called, which leaves time to cancel and open
    // a second editor.
    whileSending(() => new Promise<void>(resolve => (letThrough = resolve)))
    await press('Save contact', 'Cancel')
    await vi.waitFor(() => expect(shown('.sheet-frame')).toEqual([]))
    await press('Add contact')
    letThrough()
    await told('Saved')
    // The late success is announced, but must not close the editor that was opened since.
    await vi.waitFor(() => expect(shown('.sheet-header')).toEqual(['New contact']))
  })
})
