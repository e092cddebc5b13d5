import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { hapticCritical, hapticLight, hapticSuccess, setHapticsEnabled } from './haptics'

const felt = vi.hoisted(() => [] as string[])

vi.mock('@capacitor/haptics', async importOriginal => ({
  ...(await importOriginal<typeof import('@capacitor/haptics')>()),
  Haptics: {
    impact: async ({ style }: { style: string }) => felt.push(style),
    notification: async ({ type }: { type: string }) => felt.push(type),
  },
}))

beforeEach(() => {
  localStorage.clear()
  felt.length = 0
})

test('a phone vibrates while haptics are on, a browser never does', async () => {
  hapticLight()
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios')
  setHapticsEnabled(false)
  hapticLight()
  localStorage.setItem('haptics.enabled', 'true')
  hapticLight()
  setHapticsEnabled(true)
  hapticSuccess()
  await vi.waitFor(() => expect(felt).toEqual(['SUCCESS']))
  hapticCritical()
  await vi.waitFor(() => expect(felt).toEqual(['SUCCESS', 'HEAVY', 'ERROR']))
})
