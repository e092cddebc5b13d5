/*
 * Checks which menu items each role gets and what the search finds among them. Both parts use the
 * real menu, so adding an item or changing a permission can shift the counts and the first hits.
 */
import { describe, expect, it } from 'vitest'
import { menuFor } from './menu'
import { findScreens } from './screenSearch'

const menuOf = (role_key: string) => menuFor({ id: 1, role_key })
const idsOf = (role_key: string) =>
  menuOf(role_key).flatMap(({ items }) => items.map(({ id }) => id))

describe('the menu', () => {
  // 24 is the whole menu, so a new item raises the national administrator's count by one if that
  // role may see it.
  it.each([
    ['NATIONAL_ADMIN', 24, ['welcome', 'disease-management', 'agg-wizard'], []],
    ['SCREENER', 14, ['dashboard', 'primary-new', 'app-settings'], ['welcome', 'alerts-mycases']],
    ['POE_PRIMARY', 15, ['welcome', 'app-settings'], ['alerts-mycases', 'agg-hub', 'agg-history']],
  ])('of a %s has %i items', (role, count, shown, hidden) => {
    const ids = idsOf(role)
    expect(ids).toHaveLength(count)
    expect(ids).toEqual(expect.arrayContaining(shown))
    expect(ids.filter(id => hidden.includes(id))).toEqual([])
  })

  it('leaves officers at the border the settings alone to administer', () => {
    // The list must match in length too, so a second item in this group would fail.
    expect(menuOf('POE_PRIMARY').at(-1)).toMatchObject({
      id: 'administer',
      items: [{ id: 'app-settings' }],
    })
  })
})

describe('the search for screens', () => {
  it.each([
    ['', ['welcome', 'dashboard', 'sync-centre', 'primary-new']],
    [' TRAVELLER ', ['primary-new', 'self-screen-scan', 'followup-queue', 'self-screening']],
    ['pdf export', ['primary-report']],
    ['nothing like it', []],
  ])('finds for "%s" first %o', (query, ids) => {
    // Case and outer spaces do not matter, and an empty query starts with the menu's own order.
    const hits = findScreens(menuOf('POE_ADMIN'), query)
    expect(hits.slice(0, 4).map(({ id }) => id)).toEqual(ids)
    expect(hits.length).toBeLessThanOrEqual(8)
  })
})
