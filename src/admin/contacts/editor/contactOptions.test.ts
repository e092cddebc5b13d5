/*
 * Checks whom a contact may escalate to and in which order, and how district names are reduced for
 * comparison.
 */
import { expect, it } from 'vitest'
import { readContact } from '../contact'
import { BLANK_CONTACT } from './contactForm'
import { escalationOptions, normalizeDistrictName } from './contactOptions'

it('offers as the next in the chain whoever is not below, at home or at the WHO', () => {
  const contacts = [
    ['Itself', 'DISTRICT', 'Kavelia'],
    ['Below', 'POE', 'Kavelia'],
    ['Abroad', 'NATIONAL', 'Pemvaro'],
    ['Geneva', 'WHO', 'Switzerland'],
    ['Backup', 'DISTRICT', 'Kavelia', 2],
    ['Zed', 'DISTRICT', 'Kavelia'],
    ['Ann', 'DISTRICT', 'Kavelia', 1],
    ['Odd', 'VILLAGE', 'Kavelia'],
  ].map(([full_name, level, country_code, priority_order], id) =>
    readContact({ id, full_name, level, country_code, priority_order, poe_code: 'P' }),
  )
  // Shares id 0 with the first contact, which is therefore left out as the form's own.
  const form = { ...BLANK_CONTACT, id: 0, country_code: 'Kavelia', province_code: '' }

  // VILLAGE has no known rank, so it is let through and sorts first. Zed has no priority, which
  // counts as 1 and ties with Ann, so the name decides; Backup follows with 2.
  expect(escalationOptions(contacts, form).map(option => option.label)).toEqual([
    'Odd · VILLAGE (P)',
    'Ann · DISTRICT (P)',
    'Zed · DISTRICT (P)',
    'Backup · DISTRICT (P)',
    'Geneva · WHO (P)',
  ])
})

it.each([
  [' Northgate  District ', 'northgate'],
  ['District Northgate', 'northgate'],
  ['Subdistrict', 'subdistrict'],
])('reads the district "%s" as %s', (name, bare) => {
  expect(normalizeDistrictName(name)).toBe(bare)
})
