import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, onTestFinished } from 'vitest'
import { appears, find, press, textOf, type } from '@/shell/testing'
import { capToast } from '../../engine/feedback'
import { cap } from '../../engine/state'
import ScanScreen from '../../screens/scan/ScanScreen.vue'
import { capApp } from '../../settings/captureApp'
import { saveCaptureSettings } from '../../settings/captureSettings'
import { pass, type StandInCamera, standInCamera, zone } from '../../testing'
import { memoryStore } from '../store/captureStore'
import './ReviewSheet.vue'

let camera: StandInCamera

beforeEach(async () => {
  camera = standInCamera({ embedded: false })
  await saveCaptureSettings({ storeEvidencePhoto: true })
  // The store lives outside the tests, so rows of an earlier one would otherwise count as previous
  // encounters.
  memoryStore.rows = []
})

async function openScanScreen() {
  const screen = mount(ScanScreen, { attachTo: document.body })
  // Registered right after mounting, so the screen is also removed when an expectation fails.
  onTestFinished(() => screen.unmount())
  await pass()
  return screen
}

async function scanPassport() {
  await camera.events.emit('mrz', zone())
  // The review opens some time after the zone is emitted, so the tests have to wait for its text
  // before pressing anything.
  await appears('Primary screening')
}

it('saves nobody without an outcome, and clears nobody with a fever', async () => {
  await openScanScreen()
  await scanPassport()
  await press('Save')
  expect(capToast.msg).toBe('Choose an outcome')
  // A decimal comma is accepted, and 38.44 is rounded to 38.4, which is still above the threshold
  // of 38.
  await type('Temperature (°C)', '38,44')
  await press('Cleared', 'Save')
  expect(capToast.msg).toBe('Temp 38.4 ≥ 38 °C — WHO primary screening: refer to secondary.')
  // The first Save only changes the outcome to a referral and says why. It takes the second to
  // store the row, so the officer sees the change first.
  expect(memoryStore.rows).toEqual([])

  await press('Save')
  expect(memoryStore.rows).toMatchObject([
    {
      surname: 'WANJIRU',
      temperature_c: 38.4,
      outcome: 'secondary',
      referred: 1,
      evidence_name: null,
    },
  ])
  // After saving, the draft is gone, scanning goes on and no picture is left behind.
  expect([cap.draft, cap.paused, camera.pictures.size]).toEqual([null, false, 0])
})

it('saves a child with the journey of who it travels with', async () => {
  await openScanScreen()
  await scanPassport()
  await type('Travelling from', 'UG')
  await press('Cleared', '+ Add companion / child')
  expect(capToast.msg).toBe('Travelling with: GRACE NJERI WANJIRU')

  await press('No document')
  await type('Surname', 'wanjiru')
  // 45.1 is above the accepted range, so it is stored as null and raises no fever. The referral
  // below therefore comes from the cough alone, although 'Cleared' was pressed before it.
  await type('Temperature (°C)', '45.1')
  await press('Under 5', 'Cleared', 'Cough', 'Save')
  // The newest row comes first: row 0 is the child and row 1 the guardian it points to.
  expect(memoryStore.rows[0]).toMatchObject({
    surname: 'WANJIRU',
    age_years: 2,
    temperature_c: null,
    origin_a2: 'UG',
    relationship: 'child',
    guardian_record_id: memoryStore.rows[1]?.id,
    symptoms_json: '["cough"]',
    outcome: 'secondary',
  })
})

it('warns of a document that was screened today', async () => {
  const screen = await openScanScreen()
  await scanPassport()
  await press('Cleared', 'Save')
  // The same zone gives the same document again, so the single encounter counted is the one just
  // saved.
  await scanPassport()
  await appears(/screened at \d\d:\d\d today.* \(1 encounters with this document on this device\)/)
  expect(textOf()).toMatch(/Previous encounters .* \d{4}-\d\d-\d\d · POE unknown · entry/)
  await press('Open record', 'New crossing')
  expect(screen.emitted('openRecord')).toEqual([[memoryStore.rows[0]?.id]])
  expect(find('Open record')).toBeUndefined()
})

it('queues the main picture of a rapid photo, and goes on', async () => {
  capApp.mode = 'burst'
  await import('../burstPhotos')
  await openScanScreen()
  await camera.events.emit('volumeKey', undefined)
  await expect.poll(() => capToast.msg).toBe('Saved · 1 queued')
  // The pictures still held are exactly those queued, so the still survives for later reading and
  // nothing else does.
  expect(memoryStore.pending.map(row => row.evidence_path)).toEqual([...camera.pictures])
  expect(cap.paused).toBe(false)
})
