/*
 * Tests the screen of points of entry against bundles put in place as the global POE_MAIN. The
 * server answers the request for a newer bundle with 304, so the stubbed or built-in one stays in
 * use. Tests then open the screen in a given role and compare the cards, counts, warnings and
 * details shown. Tenant code and bundle are globals, so they are set before the screen opens and
 * undone after each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { BUILTIN_POE_BUNDLE } from '@/reference/poeBundle'
import { appears, find, openScreen, press, shown, textOf, type } from '@/shell/testing'

/**
 * A complete enough row of the home country; the fields given last override the defaults, even
 * with null.
 */
const post = (poe_name: string, fields: object = {}) => ({
  id: poe_name,
  poe_name,
  poe_code: 'QV-ABC-001',
  country: 'Kavelia',
  ...fields,
})

/**
 * Whatever is in rest replaces that part of the built-in bundle whole, so a metadata object given
 * here keeps nothing of the old one.
 */
function useBundle(poes: unknown[], rest: object = {}) {
  vi.stubGlobal('POE_MAIN', { ...BUILTIN_POE_BUNDLE, poes, ...rest })
}

beforeEach(() => {
  startPhone().fail('/poes/bundle', { status: 304 })
  vi.stubGlobal('COUNTRY_CODE', 'QV')
})
// Keeps a bundle or tenant from leaking into the next test.
afterEach(() => vi.unstubAllGlobals())

it('filters the list, while ribbon and chips go on counting all of it', async () => {
  await openScreen('/POEs', 'national')
  const counts = () => [...shown('.figure-tile'), ...shown('.chip')]
  const before = counts()
  expect(before.slice(0, 4)).toEqual(['35 Total', '30 Land', '4 Air', '1 Water'])

  // Blanks alone do not count as a search, so all 35 remain.
  await type('Search points of entry', '  ')
  expect(shown('.results')).toEqual(['35 of 35 POEs'])
  await type('Search points of entry', 'dr congo')
  await press(/^OSBP \d/)
  expect(shown('.poe-card .row__title')).toContain('Northgate Land Post')
  expect(shown('.results')[0]).toMatch(/^\d of 35 POEs · filtered/)
  expect(counts()).toEqual(before)

  // Search and the OSBP chip are still in force, so adding 'Air' leaves nothing although its chip
  // counts 4. Clearing must lift all of them at once to bring back 35.
  await press('Air 4')
  await appears('No POEs Found')
  await press('Clear all filters')
  expect(shown('.poe-card')).toHaveLength(35)
})

it('lists what the server sent of the home country, however little a row holds', async () => {
  // Of the four rows two remain: 'Foreign' belongs to another country and null is skipped. 'Bare'
  // has no province, so it falls under 'Unknown Region' and its missing code is put into words.
  useBundle([
    post('Bare', { poe_code: null, poe_type: 'cable_car', transport_mode: 'cable' }),
    post('Foreign', { country: 'Pemvaro' }),
    post('Ferry', { province: 'Lakes', admin_level_1_type: 'PHEOC', is_major_entry: '0' }),
    null,
  ])
  await openScreen('/POEs', 'national')
  expect(shown('h2')).toEqual(['Lakes PHEOC 1', 'Unknown Region 1'])
  expect(shown('.poe-card')).toEqual([
    'Ferry Border Post Lakes QV-ABC-001',
    'Bare Cable Car no code No tenant code',
  ])
  expect(find('Bare, Cable')).toBeDefined()
})

it('asks the server for the provinces of the country that the bundle is for', async () => {
  // Takes the place of the phone from beforeEach, because this test needs the server's requests;
  // the 304 has to be set again on the new one.
  const server = startPhone({ practice: true })
  server.fail('/poes/bundle', { status: 304 })
  useBundle([post('Gate', { country: 'Brennia' })], { metadata: { countries: ['Brennia'] } })
  await openScreen('/POEs', 'national')
  const asked = () => server.requests.map(({ path }) => path).filter(path => /^\/geo/.test(path))
  await vi.waitFor(() =>
    expect(asked()).toEqual(
      ['provinces', 'districts', 'hospitals'].map(kind => `/geo/${kind}?country=Brennia`),
    ),
  )
  await press('Gate, Land')
  await appears('Brennia national IHR surveillance network')
})

// A code of the wrong shape is reported by its prefix if there is a tenant, otherwise by its
// format. The lower-case code gets past the prefix but not the format. A district is reported when
// it differs from its raw name, and the last row expects no warning.
it.each([
  ['QV', { poe_code: 'Northgate' }, 'Code prefix ≠ QV'],
  ['', { poe_code: 'Northgate' }, 'Code not in tenant format'],
  ['QV', { poe_code: 'qv-abc-001' }, 'Code not in tenant format'],
  ['QV', { district: 'North District', district_raw: 'North' }, 'District name not normalised'],
  ['QV', { district: 'North', district_raw: 'North' }, ''],
])('in the tenant "%s" warns of %j with "%s"', async (tenant, fields, warning) => {
  // Replaces the tenant set in beforeEach, and must do so before the screen opens.
  vi.stubGlobal('COUNTRY_CODE', tenant)
  useBundle([post('Gate', fields)])
  await openScreen('/POEs', 'national')
  expect(find('Gate, Land')?.title).toBe(warning)
})

it('shows a point among its neighbours, with the first tip that names it', async () => {
  // The point that is opened has eleven neighbours: eight get a button and the other three are
  // counted in '+3 more'.
  const poes = Array.from({ length: 12 }, (_, n) => post(`Gate ${n}`, { admin_level_1: 'North' }))
  useBundle(poes, {
    metadata: { countries: ['Kavelia'], data_quality_notes: ['Names were typed by hand.'] },
    traveler_notes: {
      b: { recommended_poe: 'Gate 1', note: 'Closed at night.' },
      a: { recommended_poe: 'Gate 1', note: 'Second tip.' },
    },
  })
  await openScreen('/POEs', 'national')
  await press('Gate 0, Land')
  await vi.waitFor(() => expect(shown('.siblings button')).toHaveLength(8))
  expect(shown('.siblings p')).toEqual(['+3 more in this PHEOC'])
  // The total of 35 is not counted from the twelve posts; it comes from what is left of the
  // built-in bundle.
  expect(textOf()).toMatch(/Kavelia POEs total 35.*Names were typed by hand/)
  // No tip names 'Gate 0', so the heading must be missing before the neighbour is opened.
  expect(textOf()).not.toContain('ROUTE TIP')

  await press('Gate 1 Land')
  await appears('ROUTE TIP Closed at night.')
})

it('shows when a point was entered to the administrator, and is read-only for others', async () => {
  await openScreen('/POEs', 'national')
  await press('Northgate Land Post, Land')
  await vi.waitFor(() => expect(shown('.audit-line')).toHaveLength(1))

  await openScreen('/POEs', 'district')
  await press('Northgate Land Post, Land')
  await appears('READ-ONLY')
  // Keeps the names of those buttons that are found, so an empty list means that none of the three
  // is offered.
  expect(['Edit POE', 'Delete POE', 'Add reference data'].filter(name => find(name))).toEqual([])
})
