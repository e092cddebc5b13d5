/*
 * Keeps a number and the day it belongs to in the device storage.
 */
import { APP_CONFIG } from '@/records/appConfig'
import { deviceStorage } from '@/records/keyValueStorage'
import { serverToday } from '@/records/time/calendar'

const { DAY_COUNT_DAY_KEY: DAY_KEY, DAY_COUNT_CNT_KEY: COUNT_KEY } = APP_CONFIG

/** Counts the travellers that this device saves in a day. */
export function countCapture() {
  const today = serverToday()
  const isSameDay = deviceStorage.get(DAY_KEY) === today
  // Another day or an unreadable number counts as 0, so 1 is stored next.
  const count = isSameDay ? Number(deviceStorage.get(COUNT_KEY)) || 0 : 0
  deviceStorage.set(DAY_KEY, today)
  deviceStorage.set(COUNT_KEY, String(count + 1))
}
