import { beforeEach, expect, it } from 'vitest'
import { stopChip } from '../../engine/chipRun'
import { startScanner } from '../../engine/controller'
import { capPulse } from '../../engine/feedback'
import { resumeScanning } from '../../engine/resumeScanning'
import { cap } from '../../engine/state'
import { officerEdit } from '../../passes/refreshDraft'
import type { ChipResult } from '../../scanner/ePassport'
import { capApp } from '../../settings/captureApp'
import { pass, type StandInCamera, standInCamera, standInChipReader, zone } from '../../testing'
import { quirksFor } from './quirks'
import { readChip } from './readChip'

let camera: StandInCamera
let chip: ReturnType<typeof standInChipReader>

beforeEach(async () => {
  camera = standInCamera({ embedded: false })
  chip = standInChipReader()
  await startScanner()
  await camera.events.emit('mrz', zone())
  // Vitest runs a function returned here after the test, so no read stays open into the next one.
  return stopChip
})

/**
 * The draft is looked up at each call, because edits replace the object in the state.
 */
const arm = async () => cap.draft && (await readChip(cap.draft))

/**
 * Integrity and signer are good unless a test says otherwise, while cscaOk stays unset, so plain
 * defaults lead to 'read-complete'. A number is passed only to make the chip disagree with the
 * camera.
 */
function resultWith(checks: Partial<ChipResult['passiveAuth']>, number?: string): ChipResult {
  const reading = zone({ number })
  const passiveAuth = { integrity: true, signerOk: true, ...checks }
  return {
    dg1: { ...reading, raw: reading.lines.join('|') },
    passiveAuth,
    protocol: 'BAC',
    ms: 900,
  }
}

it('does not begin without NFC, with NFC off, or with an unproven key', async () => {
  officerEdit('dateOfExpiry', null)
  // With no field entries, each key field counts as coming from 'none', whatever its value.
  if (cap.draft) cap.draft = { ...cap.draft, fields: {} }
  await arm()
  expect(cap.nfc).toMatchObject({ state: 'error', error: { code: 'key-unproven' } })
  // A status call that fails must end like NFC being off, not as an unhandled error.
  chip.status.mockRejectedValue(new Error('no answer'))
  await arm()
  expect(cap.nfc.state).toBe('disabled')
  capApp.nfc = { supported: false, enabled: false }
  await arm()
  expect(cap.nfc.message).toBe('This device has no NFC — MRZ read is final.')
  expect(chip.startRead).not.toHaveBeenCalled()
})

it('stops the camera for the chip, and starts it for the next traveller', async () => {
  await arm()
  const key = { documentNumber: 'AK0512345', dateOfBirth: '900214', dateOfExpiry: '310630' }
  // Compares only the key, as the real call also carries the face and extras options.
  expect(chip.startRead.mock.calls).toMatchObject([[key]])
  expect([cap.nfc.state, camera.stop.mock.calls.length]).toEqual(['armed', 1])
  await resumeScanning()
  // Thirty seconds outlast both pieces of advice, due at 8 and 20, so the empty message shows that
  // their timers were cancelled. The second camera start is the resume; the first was in the
  // setup.
  await pass(30_000)
  expect([cap.nfc.message, camera.start.mock.calls.length, chip.events.listeners]).toEqual([
    '',
    2,
    0,
  ])
})

// Each row gives the checks, then the expected confidence, state and feedback. The last row has
// good integrity and signer, and fails only because its state is unknown.
it.each([
  [{ cscaOk: true }, 'chip-verified', 'trusted', 'ok'],
  [{}, 'chip', 'read-complete', 'warn'],
  [{ signerOk: false }, 'chip', 'signature-not-established', 'warn'],
  [{ integrity: false }, 'extracted', 'signature-failed', 'bad'],
  [{ state: 'revoked' }, 'extracted', 'signature-failed', 'bad'],
])('holds a chip with %o for %s, whatever follows', async (checks, confidence, state, pulse) => {
  officerEdit('givenNames', 'GRACIE')
  await arm()
  await chip.events.emit('nfcResult', resultWith(checks))
  expect([cap.draft?.givenNames, capPulse.kind]).toEqual(['GRACIE', pulse])
  // Late extras and a further edit both rebuild the draft, and the verdict on the chip has to
  // survive each of them.
  await chip.events.emit('nfcExtras', { integrity: true, placeOfBirth: 'NAKURU' })
  officerEdit('sex', 'X')
  expect(cap.draft).toMatchObject({ source: 'chip', confidence, extra: { chipState: state } })
})

it('keeps the chip’s number over the camera’s, and says so', async () => {
  await arm()
  await chip.events.emit('nfcResult', resultWith({}, 'AK0512399'))
  // The remark on differing numbers is the last one added, hence at(-1).
  expect(cap.draft?.notes.at(-1)).toMatch(/^OCR read "AK0512345" but the chip holds "AK0512399"/)
})

it('tries the look-alikes of a refused number, then gives up', async () => {
  await arm()
  await chip.events.emit('nfcError', { code: 'access-denied' })
  expect(cap.nfc.message).toMatch(/^Key rejected — retrying with \S{9} \(\d left\)$/)
  // Every refusal uses up one variant, so the loop ends when the list is empty. The first number
  // and each variant are refused once, which makes the distinct numbers tried equal to the
  // attempts.
  while (cap.nfc.state === 'armed') await chip.events.emit('nfcError', { code: 'access-denied' })
  const tried = chip.startRead.mock.calls.map(([{ documentNumber }]) => documentNumber)
  expect(new Set(tried).size).toBe(cap.nfc.attempts)
  expect(cap.nfc.message).toMatch(/^Chip rejected every key variant/)
})

it('advises while no chip is found, counting anew after a lost one', async () => {
  await arm()
  // Stage 'tag' marks the chip as found, so the advice due at 8 seconds must not replace the
  // progress message at 10.
  await chip.events.emit('nfcProgress', { percent: 5, message: 'Reading', stage: 'tag' })
  await pass(10_000)
  expect(cap.nfc).toMatchObject({ state: 'reading', message: 'Reading' })
  await chip.events.emit('nfcError', { code: 'tag-lost' })
  await chip.events.emit('nfcDiag', { enabled: true, readerOptionEnabled: false })
  // The lost tag restarted the count: at 19 seconds only the first advice has come, and one second
  // later the second uses the diagnosis emitted above.
  await pass(19_000)
  expect(cap.nfc.message).toMatch(/^No chip yet/)
  await pass(1000)
  expect(cap.nfc.message).toMatch(/^NFC reader is switched off/)
})

it('finds a phone’s quirks by its model before its maker', () => {
  const devices = [
    { manufacturer: 'Acme', model: 'A1', slowController: true },
    { manufacturer: 'Bolt', extendedLengthLies: true },
  ]
  // The model matches despite case and spaces, and beats the entry for the maker.
  expect(quirksFor('Bolt', ' a1 ', devices)).toEqual({ slowController: true })
  expect(quirksFor('bolt', '', devices)).toEqual({ extendedLengthLies: true })
  // An entry that names a model never stands in for other models of its maker.
  expect(quirksFor('Acme', 'A2', devices)).toBeNull()
})
