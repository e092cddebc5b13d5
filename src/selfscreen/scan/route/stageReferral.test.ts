/*
 * Each test turns a server answer into route data, stages it for the signed-in user and checks the
 * row that is then in the notifications store. The uuid is the same in every call, so a second
 * call within a test meets the row that the first one left, and takes the path for a stored
 * referral.
 */
import { beforeEach, expect, test } from 'vitest'
import { readSession } from '@/records/access/session'
import { dbGet, dbPut } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { startPhone } from '@/records/sync/testing'
import { readRouteData } from './routeCalls'
import { stageReferral } from './stageReferral'

const OFFICE = { province_code: 'Lakeside', pheoc_code: 'Lakeside PHEOC' }

beforeEach(() => void startPhone())

/**
 * The answer is spread last, so a test can override the defaults.
 */
async function stage(answer: object) {
  const referral = { notification_uuid: 'referral', notification_id: 9 }
  const data = readRouteData({ public_ref: 'QVA', primary_screening_id: 4, referral, ...answer })
  await stageReferral(data, { ...readSession(), ...OFFICE })
  return dbGet(STORES.NOTIFICATIONS, 'referral')
}

test('a new referral holds the whole declaration, and counts as sent', async () => {
  const staged = await stage({
    risk_band: 'high',
    recorded_at: '2026-03-01 10:00:00',
    reason_labels: ['Fever', 'Contact'],
    age_years: 0,
    travelling_alone: false,
    phone: '',
    symptom_codes: ['cough'],
  })
  // 'high' gives priority HIGH, and 10:00 server time is kept as 08:00 UTC. The age 0 and the
  // false are kept as answers, while the empty phone becomes null.
  expect(staged).toMatchObject({
    ...OFFICE,
    server_id: 9,
    primary_screening_id: '4',
    poe_code: 'Northgate Land Post',
    priority: 'HIGH',
    reason_text: 'Fever · Contact',
    captured_at: '2026-03-01 08:00:00',
    last_synced_record_version: 1,
    self_screen: { age_years: 0, travelling_alone: false, phone: null, symptoms: [] },
  })
  expect(staged?.self_screen?.symptom_responses).toEqual([
    { symptom_code: 'cough', is_present: true },
  ])
  expect(Object.keys(staged?.self_screen ?? {})).toHaveLength(42)
})

test('a stored referral without a declaration takes one, and stays as it is', async () => {
  const { self_screen, ...listed } = (await stage({ risk_band: 'high' })) ?? {}
  await dbPut(STORES.NOTIFICATIONS, { ...listed, screener_name: 'Amina Kato' })
  // The second answer's low risk would give NORMAL in a new row; HIGH shows that the stored row
  // was kept.
  expect(await stage({ risk_band: 'low', phone: '0970' })).toMatchObject({
    priority: 'HIGH',
    screener_name: 'Amina Kato',
    self_screen: { phone: '0970' },
  })
})

test('a stored referral keeps its work, and all that the answer does not state', async () => {
  const first = await stage({ feels_unwell: true, is_flagged: true, symptoms: ['Cough'] })
  const worked = { status: 'IN_PROGRESS', sync_status: 'UNSYNCED', record_version: 2 }
  await dbPut(STORES.NOTIFICATIONS, { ...first, ...worked })
  // A stated false replaces true, but an empty list does not replace ['Cough'], and the absent
  // feels_unwell stays true.
  expect(await stage({ is_flagged: false, symptoms: [], phone: '0970' })).toMatchObject({
    ...worked,
    self_screen: { feels_unwell: true, is_flagged: false, symptoms: ['Cough'], phone: '0970' },
  })
})
