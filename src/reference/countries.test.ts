/*
 * Checks with fake timers that `initCountries` sets the global list at once and adds the
 * subdivisions only after its delay.
 */
import { expect, it, vi } from 'vitest'
import { initCountries } from './countries'

it('lists every country once, and its subdivisions a while after the start', async () => {
  vi.useFakeTimers()
  initCountries()
  const [countries = []] = globalThis.COUNTRIES ?? []
  const find = (code: string) => countries.find(({ code2 }) => code2 === code)

  expect(new Set(countries.map(({ code2 }) => code2)).size).toBe(253)
  expect(new Set(countries.map(({ code3 }) => code3)).size).toBe(253)
  expect(find('CD')).toMatchObject({ code3: 'COD', region: 'Africa', subregion: 'Middle Africa' })
  expect(['QV', 'QW', 'QU', 'QY'].map(code => find(code)?.name)).not.toContain(undefined)

  await vi.runAllTimersAsync()
  // Running the timer only starts the import of the subdivisions and nothing awaits it, so the
  // test polls until Canada has its 13.
  await vi.waitFor(() => expect(find('CA')?.states).toHaveLength(13))
  expect(find('CA')?.states[0]).toEqual({ code: 'AB', name: 'Alberta', subdivision: 'province' })
  expect(find('AQ')?.states).toEqual([])
})
