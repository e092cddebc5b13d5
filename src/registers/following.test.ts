import { flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { dbGetAll } from '@/records/database/operations'
import { fillPhone } from '@/records/sync/testing'
import { find, goTo, press, setOnline, shown } from '@/shell/testing'
import type { AppServer } from '../../app-server/appServer'
import { reviseRow } from '../../app-server/state'
import { serverTime } from '../../app-server/time'
import {
  CASES_PATH,
  cardOf,
  eventually,
  examineElsewhere,
  names,
  openSettled,
  SCREENINGS_PATH,
  screenElsewhere,
  startRegisterPhone,
} from './testing'

const DAY_MS = 24 * 3_600_000
const later = (ms: number) => vi.advanceTimersByTime(ms)

/** Waits until so many cards are drawn, beyond the first window, too. */
async function listed(count: number) {
  await eventually(async () => {
    if (find('Show more')) await press('Show more')
    expect(names()).toHaveLength(count)
  })
}

async function turnScreen(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state)
  document.dispatchEvent(new Event('visibilitychange'))
  await flushPromises()
}

let server: AppServer
beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue()
  server = startRegisterPhone()
})

describe.each([
  [
    SCREENINGS_PATH,
    'primary_screenings',
    screenElsewhere,
    100,
    { record_status: 'VOIDED' },
    'Voided',
  ],
  [CASES_PATH, 'secondary_screenings', examineElsewhere, 50, { case_status: 'CLOSED' }, 'Closed'],
] as const)('the open register %s', (address, store, add, page, change, changed) => {
  test('follows colleagues, and what is loaded stays', async () => {
    const old = add(server, 'Old', {
      captured_at: '2026-03-01 08:00:00',
      opened_at: '2026-03-01 08:00:00',
    })
    for (let n = 0; n < page; n += 1) add(server, `Row ${n}`)
    await openSettled(address)
    await press(/^Load more/)
    await listed(page + 1)

    let count = page + 1
    async function follows(happens: () => unknown) {
      count += 1
      add(server, `New ${count}`)
      await happens()
      await listed(count)
      expect(names()).toContain(`New ${count}`)
    }
    await follows(() => later(60_000))
    await follows(() => goTo('/home').then(() => goTo(address)))
    await turnScreen('hidden')
    await follows(() => turnScreen('visible'))
    setOnline(false)
    await flushPromises()
    await follows(() => setOnline(true))
    await follows(() => {
      vi.setSystemTime(Date.now() + DAY_MS)
      later(30_000)
    })
    expect(shown('.day')).toContain(`Yesterday ${count - 1}`)

    await press('Old')
    reviseRow(old, change)
    await eventually(() => {
      later(60_000)
      expect(cardOf('Old')).toContain(changed)
      expect(shown('ion-modal').join()).toContain(changed)
    })
  })

  test('shows whom a full phone cannot store, and asks for them again', async () => {
    await openSettled(address)
    const full = fillPhone()
    add(server, 'New')
    later(60_000)
    await eventually(() => expect(names()).toEqual(['New']))
    expect(await dbGetAll(store)).toEqual([])
    full.mockRestore()
    await eventually(async () => {
      later(60_000)
      expect(await dbGetAll(store)).toHaveLength(1)
    })
  })

  test('does so on a phone that is a minute fast', async () => {
    const { toUTCString } = Date.prototype
    vi.spyOn(Date.prototype, 'toUTCString').mockImplementation(function (this: Date) {
      return toUTCString.call(new Date(this.getTime() - 60_000))
    })
    await openSettled(address)
    await new Promise(resolve => setTimeout(resolve, 100))
    Object.assign(add(server, 'Missed'), { updated_at: serverTime(Date.now() - 59_000) })
    later(60_000)
    await eventually(() => expect(names()).toEqual(['Missed']))
  })
})
