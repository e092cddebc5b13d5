/*
 * Opens the matrix over alerts that the tests keep on the phone, and checks the counts, the
 * thresholds and the links of its cards. The first test goes through both reference lists; the
 * second follows single alerts into the counts, then out to the alert list and back.
 */
import { expect, test, vi } from 'vitest'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { appears, find, goTo, openScreen, press, textOf } from '@/shell/testing'
import { TIER1_REFERENCE, TIER2_REFERENCE } from './data/diseases'

/**
 * The name goes into the pattern as it is, so brackets in it would be read as a group.
 */
const card = (name: string) => textOf(find(new RegExp(`^${name}`)))

test('every disease counts the alerts that bear its name in the catalogue', async () => {
  startPhone()
  const engine = await loadDiseaseEngine()
  for (const { id } of [...TIER1_REFERENCE, ...TIER2_REFERENCE]) {
    await keepRecord('alerts', id, { top_disease_name: engine.getDiseaseById(id)?.name })
  }
  await openScreen('/alerts/matrix')
  // The counts stand at 0 until the store is read, so this wait has to come before the check that
  // no 0 is left.
  await appears('1 alert on this phone · tap to open')
  expect(textOf()).not.toContain('0 alerts')
  await press('Tier 2')
  expect(textOf()).not.toContain('0 alerts')
})

test('a card counts what is not deleted, shows the thresholds there are, and opens the list', async () => {
  startPhone()
  await keepRecord('alerts', 'a', { alert_title: 'Suspected EBOLA', status: 'CLOSED' })
  await keepRecord('alerts', 'b', { syndrome: 'CHOLERA', alert_title: 'Cholera' })
  await keepRecord('alerts', 'c', { syndrome: 'CHOLERA' })
  await keepRecord('alerts', 'd', { syndrome: 'CHOLERA', deleted_at: '2026-03-01 08:00:00' })
  const router = await openScreen('/alerts/matrix')
  await press('Tier 2')

  // The thresholds come with the disease catalogue, which takes a while when it is loaded first.
  const withThresholds = /2 alerts on this phone · tap to open.*ALERT.*EPIDEMIC/
  await vi.waitFor(() => expect(card('Cholera')).toMatch(withThresholds))
  expect(card('MERS')).toContain('0 alerts')
  expect(card('MERS')).not.toMatch(/ALERT|EPIDEMIC/)
  await press('Ebola (VHF): 1 alert(s) on this phone — open the list')
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/alerts?q=Ebola'))

  await goTo('/home')
  // This one counts by its disease name and the first by its title, which makes 2 once the matrix
  // is entered again.
  await keepRecord('alerts', 'e', { top_disease_name: 'Ebola virus disease' })
  await goTo('/alerts/matrix')
  await press('Ebola (VHF): 2 alert(s) on this phone — open the list')
})
