import { Capacitor } from '@capacitor/core'
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '@/buildSettings'

const live = { ...buildSettings, environment: 'live', serverUrl: 'https://h.example/api' }

/** Starts the application as this build, on a phone that knows it by this identifier. */
async function start(settings: Partial<typeof buildSettings>, installedId = live.appId) {
  vi.resetModules()
  vi.doMock('@/buildSettings', async original => ({
    ...(await original<typeof import('@/buildSettings')>()),
    buildSettings: { ...live, ...settings },
  }))
  vi.doMock('@capacitor/app', () => ({ App: { getInfo: async () => ({ id: installedId }) } }))
  const { default: TrainingStrip } = await import('./TrainingStrip.vue')
  mount(TrainingStrip)
  await flushPromises()
  await vi.dynamicImportSettled()
  await flushPromises()
}

const strip = () => document.querySelector('[role=note][aria-label="Training app"]')
const isMarked = () => document.documentElement.classList.contains('poe-training')

beforeEach(() => void vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android'))
afterEach(() => document.body.replaceChildren())

test.each([
  ['the environment of the build', { environment: 'training' }, undefined],
  ['the installed identifier', {}, `${live.appId}.training`],
])('%s marks every screen and the title once', async (_sign, settings, installedId) => {
  document.title = 'TRAINING · TRAINING · Border health'
  await start(settings, installedId)
  expect(strip()?.textContent?.trim()).toBe('TRAINING')
  expect(isMarked()).toBe(true)
  expect(document.title).toBe('TRAINING · Border health')
})

test('a live build shows no mark and takes an old one away', async () => {
  document.title = 'TRAINING · Border health'
  document.documentElement.classList.add('poe-training')
  await start({})
  expect(strip()).toBe(null)
  expect(isMarked()).toBe(false)
  expect(document.title).toBe('Border health')
})
