/*
 * Runs the home page on a slow line under held time, from the first missing answer through a retry
 * to the loaded figures.
 */
import { beforeEach, expect, test } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { openScreen, press, shown, textOf } from '@/shell/testing'
import { holdTime, layLine, pass } from '@/testingLine'
import type { AppServer } from '../../../app-server/appServer'

const MINUTE = 60_000
const NO_ANSWER = 'Could not load from the server'

let server: AppServer
beforeEach(() => {
  holdTime()
  server = startPhone({ practice: true })
})

const saysNoAnswer = () => textOf().includes(NO_ANSWER)
/**
 * An unknown figure is shown as dashes, so a digit marks one that has been told.
 */
const isTold = () => shown('.summary-cards .figure').every(figure => /\d/.test(figure))

test('on a slow line the page goes on after 8 s, and takes the figures when they come', async () => {
  layLine(server, 'slow')
  await openScreen('/home')
  expect(await pass(MINUTE, saysNoAnswer)).toBeLessThan(9000)
  await press('Try again')
  expect(await pass(MINUTE, () => isTold() && !saysNoAnswer())).toBeLessThan(5000)
  // Running the full five minutes means that the message did not come back in that time.
  expect(await pass(5 * MINUTE, saysNoAnswer)).toBe(5 * MINUTE)
  expect(textOf()).toMatch(/Updated \d\d:\d\d/)
})
