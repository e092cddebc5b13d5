/*
 * Describes the cards of the capabilities help as data: the flag each one switches, how to ask the
 * device about it and which demo to run. `useCardStates` walks the list to work out the states,
 * and `useCardTexts` finds the texts by a card's id. The device checks share one name across their
 * modules, hence the aliases.
 */
import { isAvailable as canScan } from '@/capture/accelerators/barcodeScanner'
import { CAPABILITY_KEYS, type SwitchKey } from '@/shell/capabilities'
import { isAvailable as canUseBiometrics } from '@/shell/plugins/biometric'
import { isAvailable as canKeepAwake } from '@/shell/plugins/keepAwake'
import { isAvailable as canNotify } from '@/shell/plugins/localNotifications'
import { isAvailable as canShare } from '@/shell/plugins/share'
import type { TourStep } from '@/shell/tours/tour'
import type { IconName } from '@/shell/widgets/icons'
import * as demos from './demos'

/**
 * Optional fields mark what a card can do without. One without `isAvailable` is ready whenever its
 * flag is on, and can never be 'na'.
 */
export interface CapabilityCard {
  /** Also the id of the help section that has its texts. */
  id: string
  /**
   * Derived from the groups below, so a misspelt group does not compile.
   */
  group: (typeof CARD_GROUPS)[number]['id']
  /** Stands in for a section without one. */
  title: string
  icon: IconName
  /**
   * Read before `isAvailable`: while the flag is off, the state is 'off' and the device is not
   * asked.
   */
  toggleKey: SwitchKey
  toggleLabel: string
  /** Whether this device can do it; without it, every device can. */
  isAvailable?: () => Promise<boolean>
  /**
   * Some labels name a time that is set in `demos`: 'Activate 5 s' goes with `AWAKE_MS` and 'Fire
   * in 10 s' with `REMINDER_DELAY_MS`. Change them together.
   */
  demoLabel?: string
  /** Tries the capability out, and says how that went. */
  demo?: () => string | Promise<string>
  /** For a tour to point at. */
  anchorId?: string
  /**
   * Partial, so a card may leave out fields of a step.
   */
  tourSteps?: Partial<TourStep>[]
}

/**
 * `as const` keeps the ids as literal types. Without it they would widen to `string`, and a card's
 * `group` would accept any text.
 */
export const CARD_GROUPS = [
  { id: 'security', title: 'Security' },
  { id: 'capture', title: 'Capture assists' },
  { id: 'comms', title: 'Communication' },
  { id: 'connect', title: 'Connectivity' },
] as const

/**
 * Ids must be unique, as the states are kept in a map by id and a duplicate would overwrite the
 * first. The order matters too: availability is awaited card by card, so a slow answer holds up
 * the states of the cards after it.
 */
export const CAPABILITY_CARDS: readonly CapabilityCard[] = [
  {
    id: 'haptics',
    group: 'security',
    title: 'Haptic feedback',
    icon: 'device',
    toggleKey: CAPABILITY_KEYS.HAPTICS,
    toggleLabel: 'Haptics',
    demoLabel: 'Buzz critical',
    demo: demos.buzz,
  },
  {
    id: 'network',
    group: 'connect',
    title: 'Accurate connectivity',
    icon: 'wifi',
    toggleKey: CAPABILITY_KEYS.NETWORK,
    toggleLabel: 'Network monitor',
    demoLabel: 'Check now',
    demo: demos.checkConnection,
  },
  {
    id: 'keepawake',
    group: 'capture',
    title: 'Keep awake during screening',
    icon: 'sun',
    toggleKey: CAPABILITY_KEYS.KEEPAWAKE,
    toggleLabel: 'Keep awake',
    isAvailable: canKeepAwake,
    demoLabel: 'Activate 5 s',
    demo: demos.stayAwake,
  },
  {
    id: 'barcode',
    group: 'capture',
    title: 'Barcode / QR scan',
    icon: 'qrCode',
    toggleKey: CAPABILITY_KEYS.BARCODE,
    toggleLabel: 'Barcode/QR scan',
    isAvailable: canScan,
    demoLabel: 'Scan a code',
    demo: demos.scanCode,
  },
  {
    id: 'localnotifs',
    group: 'comms',
    title: 'Follow-up reminders',
    icon: 'bell',
    toggleKey: CAPABILITY_KEYS.LOCAL_NOTIFS,
    toggleLabel: 'Local reminders',
    isAvailable: canNotify,
    demoLabel: 'Fire in 10 s',
    demo: demos.remind,
  },
  {
    id: 'pdfshare',
    group: 'comms',
    title: 'PDF share',
    icon: 'share',
    toggleKey: CAPABILITY_KEYS.PDF_SHARE,
    toggleLabel: 'PDF share',
    isAvailable: canShare,
    demoLabel: 'Share a test PDF',
    demo: demos.shareFile,
  },
  {
    id: 'applock',
    group: 'security',
    title: 'App lock + PIN / biometric',
    icon: 'lock',
    toggleKey: CAPABILITY_KEYS.APP_LOCK,
    toggleLabel: 'App lock',
    isAvailable: canUseBiometrics,
    demoLabel: 'Check status',
    demo: demos.checkLock,
    anchorId: 'tour-anchor-applock',
  },
  {
    id: 'directory',
    group: 'comms',
    title: 'Staff directory',
    icon: 'phone',
    toggleKey: CAPABILITY_KEYS.DIRECTORY,
    toggleLabel: 'Directory',
    tourSteps: [
      {
        elementId: 'tour-anchor-directory-menu',
        title: 'Open Directory',
        body: 'From here you can reach anyone in your scope.',
        icon: 'call',
        ctaLabel: 'Got it',
      },
    ],
  },
]
