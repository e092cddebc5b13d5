/*
 * Checks how the registers behave when the server answers slowly, with time held so that minutes
 * can pass within a test. `pass` takes a limit and a condition, and its result is compared as the
 * time that went by; a result equal to the limit means that the condition was not met.
 */
import { beforeEach, expect, test } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { openScreen, press, textOf } from '@/shell/testing'
import { holdTime, layLine, pass } from '@/testingLine'
import type { AppServer } from '../../app-server/appServer'
import { CASES_PATH, examineElsewhere, names, SCREENINGS_PATH, screenElsewhere } from './testing'

const MINUTE = 60_000
const NO_ANSWER = 'Could not load from the server'

let server: AppServer
beforeEach(() => {
  holdTime()
  sessionStorage.clear()
  server = startPhone()
})

test.each([
  [SCREENINGS_PATH, screenElsewhere],
  [CASES_PATH, examineElsewhere],
] as const)('%s goes on after 8 s, and takes what comes later', async (address, add) => {
  // The record is on the server before the line turns slow, so only the line can delay it.
  add(server, 'Ada')
  layLine(server, 'slow')
  await openScreen(address)
  const saysNoAnswer = () => textOf().includes(NO_ANSWER)
  // Leaves 1.5 s of room above the 8 s after which the list goes on.
  expect(await pass(MINUTE, saysNoAnswer)).toBeLessThan(9500)
  await press('Try again')
  expect(await pass(MINUTE, () => names().includes('Ada'))).toBeLessThan(5000)
  expect(saysNoAnswer()).toBe(false)
  add(server, 'Ben')
  // Nothing is pressed here: Ben has to arrive by the register's own following.
  expect(await pass(3 * MINUTE, () => names().includes('Ben'))).toBeLessThan(2 * MINUTE)
  expect(await pass(5 * MINUTE, saysNoAnswer)).toBe(5 * MINUTE)
})

test('nobody is told that a slow server lacks the case of a link', async () => {
  examineElsewhere(server, 'Ada')
  layLine(server, 'slow')
  await openScreen(`${CASES_PATH}?open=99999`)
  expect(await pass(MINUTE, () => textOf().includes('Case not found'))).toBe(MINUTE)
  // Shows that the list did load, so the missing message is not just the sign of an empty screen.
  expect(names()).toContain('Ada')
})
