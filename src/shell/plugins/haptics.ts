import { deviceStorage } from '@/records/keyValueStorage'
import { errorText } from '@/records/logger/errorText'
import { CAPABILITY_KEYS } from '../capabilities'
import { runsOnPhone } from './sandbox'

type HapticsModule = typeof import('@capacitor/haptics')

let loading: Promise<HapticsModule | null> | undefined

export function hapticsEnabled(): boolean {
  return (deviceStorage.get(CAPABILITY_KEYS.HAPTICS) ?? '1') === '1'
}

export function setHapticsEnabled(on: boolean) {
  deviceStorage.set(CAPABILITY_KEYS.HAPTICS, on ? '1' : '0')
}

async function loadHaptics() {
  try {
    const module = await import('@capacitor/haptics')
    if (!module.Haptics) throw new Error('Haptics export missing')
    return module
  } catch (error) {
    console.debug('[haptics] plugin unavailable:', errorText(error))
    return null
  }
}

/** Vibrates in the background: the caller neither waits nor hears of a failure. */
async function play(pattern: (module: HapticsModule) => Promise<void>) {
  if (!hapticsEnabled() || !runsOnPhone('haptics')) return
  loading ??= loadHaptics()
  const module = await loading
  if (!module) return
  try {
    await pattern(module)
  } catch (error) {
    console.debug('[haptics] call failed:', errorText(error))
  }
}

export function hapticLight() {
  void play(({ Haptics, ImpactStyle }) => Haptics.impact({ style: ImpactStyle.Light }))
}

export function hapticError() {
  void play(({ Haptics, ImpactStyle }) => Haptics.impact({ style: ImpactStyle.Medium }))
}

export function hapticSuccess() {
  void play(({ Haptics, NotificationType }) =>
    Haptics.notification({ type: NotificationType.Success }),
  )
}

export function hapticWarning() {
  void play(({ Haptics, NotificationType }) =>
    Haptics.notification({ type: NotificationType.Warning }),
  )
}

export function hapticFailure() {
  void play(({ Haptics, NotificationType }) =>
    Haptics.notification({ type: NotificationType.Error }),
  )
}

export function hapticCritical() {
  void play(async ({ Haptics, ImpactStyle, NotificationType }) => {
    await Haptics.impact({ style: ImpactStyle.Heavy })
    await new Promise(resolve => setTimeout(resolve, 90))
    await Haptics.notification({ type: NotificationType.Error })
  })
}
