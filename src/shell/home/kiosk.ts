import { deviceStorage } from '@/records/keyValueStorage'

const KIOSK_KEY = 'home.kiosk.v1'

/** Whether the home page opens on the button that starts a screening. */
export const isKioskOn = () => deviceStorage.get(KIOSK_KEY) === '1'

export function setKiosk(on: boolean) {
  deviceStorage.set(KIOSK_KEY, on ? '1' : '0')
}
