import { CAPABILITY_KEYS, getValue, setEnabled } from '@/shell/capabilities'
import { runTour, type TourStep } from './tour'

/** A new version shows the tour once more to everybody. */
export const TOUR_VERSION = '2026.04.24-wave1'

/** Time for the first screen to settle. */
const START_DELAY_MS = 1200

export const WELCOME_TOUR_STEPS: readonly Partial<TourStep>[] = [
  {
    elementId: 'tour-anchor-caps-help',
    selector: 'ion-menu [aria-label*="Capabilities"]',
    icon: 'sparkles',
    title: 'New features unlocked',
    body: 'This device now supports haptics, offline-tolerant network detection, keep-awake, QR scanning, PDF share, reminders, app-lock and a staff directory. Let us walk you through each one.',
    ctaLabel: 'Show me',
  },
  {
    elementId: 'tour-anchor-settings',
    icon: 'settings',
    title: 'Toggle any feature',
    body: "Every new capability can be switched on or off in App Settings → Capabilities. Turn off anything you don't need — the rest of the app keeps working.",
  },
  {
    elementId: 'tour-anchor-directory',
    icon: 'call',
    title: 'Staff Directory',
    body: 'Tap any phone number to dial a district or PHEOC officer directly — no more copy-pasting from email.',
  },
  {
    elementId: 'tour-anchor-applock',
    icon: 'lock',
    title: 'Protect this device',
    body: 'Enable the app-lock to gate sensitive PII behind a biometric or 6-digit PIN — recommended for shared devices.',
  },
  {
    elementId: 'tour-anchor-caps-help',
    icon: 'information-circle',
    title: 'Dedicated Help view',
    body: 'Anything you forget — how PDF sharing works, how to reset your PIN — lives in Capabilities & Help. You can replay this tour anytime from there.',
  },
]

let isWaiting = false

/** Starts the welcome tour in a moment, unless this phone has shown this version of it. */
export function maybeRunWelcomeTour(): boolean {
  if (getValue(CAPABILITY_KEYS.TOUR_SEEN) === TOUR_VERSION) return false
  if (isWaiting) return true
  isWaiting = true
  setTimeout(() => {
    isWaiting = false
    runTour(WELCOME_TOUR_STEPS)
    setEnabled(CAPABILITY_KEYS.TOUR_SEEN, TOUR_VERSION)
  }, START_DELAY_MS)
  return true
}

/** Shows the tour at once, and once more at the next start: the phone counts as one without it. */
export function replayWelcomeTour() {
  setEnabled(CAPABILITY_KEYS.TOUR_SEEN, '')
  runTour(WELCOME_TOUR_STEPS)
}
