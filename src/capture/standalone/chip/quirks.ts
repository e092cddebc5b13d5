import { DEVICE_QUIRKS } from '../../data/devices'
import type { ChipQuirks } from '../../scanner/ePassport'

function isSameName(a = '', b = '') {
  return a.trim() !== '' && a.trim().toLowerCase() === b.trim().toLowerCase()
}

/** What the chip reader has to mind on this phone; an entry for the model wins over its maker's. */
export function quirksFor(
  manufacturer?: string,
  model?: string,
  devices = DEVICE_QUIRKS.devices,
): ChipQuirks | null {
  const entry =
    devices.find(device => isSameName(device.model, model)) ??
    devices.find(device => !device.model && isSameName(device.manufacturer, manufacturer))
  if (!entry) return null
  return {
    ...(entry.extendedLengthLies && { extendedLengthLies: true }),
    ...(entry.slowController && { slowController: true }),
  }
}
