/*
 * Describes as plain data the switches that the settings page offers, each tying a capability key
 * to an icon, a title and a caption. Whether a switch is on is not kept here, but under its key.
 */
import { CAPABILITY_KEYS, type SwitchKey } from '@/shell/capabilities'
import type { IconName } from '@/shell/widgets/icons'

export interface ListedSwitch {
  /**
   * Also the name of the entry in `localStorage`, as the settings test uses it.
   */
  key: SwitchKey
  icon: IconName
  title: string
  caption: string
}

/**
 * The settings test expects "6 of 7 on" from these seven, so a new entry changes that text too.
 */
export const QUICK_TOGGLES: readonly ListedSwitch[] = [
  {
    key: CAPABILITY_KEYS.NETWORK,
    icon: 'wifi',
    title: 'Accurate connectivity',
    caption: 'Native network probe replaces the unreliable browser flag',
  },
  {
    key: CAPABILITY_KEYS.KEEPAWAKE,
    icon: 'sun',
    title: 'Keep awake during screening',
    caption: 'Screen stays on for long secondary interviews',
  },
  {
    key: CAPABILITY_KEYS.BARCODE,
    icon: 'camera',
    title: 'Barcode / QR scan',
    caption: 'On-device scanning — no internet required',
  },
  {
    key: CAPABILITY_KEYS.LOCAL_NOTIFS,
    icon: 'bell',
    title: 'Follow-up reminders',
    caption: 'Schedule on-device reminders for RTSL follow-ups',
  },
  {
    key: CAPABILITY_KEYS.PDF_SHARE,
    icon: 'share',
    title: 'PDF share',
    caption: 'Share clinical reports via system chooser',
  },
  {
    key: CAPABILITY_KEYS.DIRECTORY,
    icon: 'phone',
    title: 'Staff directory',
    caption: 'Tap-to-dial contacts sidebar entry',
  },
  {
    key: CAPABILITY_KEYS.APP_LOCK,
    icon: 'lock',
    title: 'App lock (biometric + PIN)',
    caption: 'Gate the app on launch and after idle',
  },
]

/**
 * Kept apart from `QUICK_TOGGLES`, so it does not count among the seven.
 */
export const MASTER_SWITCH: ListedSwitch = {
  key: CAPABILITY_KEYS.CASTREL_MASTER,
  icon: 'bolt',
  title: 'Master switch',
  caption: 'Disables every accelerator below in one tap.',
}

/** The helpers that have a switch of their own below the master switch. None has at present. */
export const CAPTURE_ACCELERATORS: readonly ListedSwitch[] = []
