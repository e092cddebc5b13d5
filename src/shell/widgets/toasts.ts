import { type ToastButton, toastController } from '@ionic/vue'
import { errorText } from '@/records/logger/errorText'

const DURATION_MS = 2500
const MAX_CHARACTERS = 240
const GAP_PX = 8

type ToastColour = 'primary' | 'success' | 'warning' | 'danger' | 'medium' | 'dark'
type ToastPosition = 'top' | 'bottom'

interface ToastOptions {
  /** How long it stays, in milliseconds; 0 until it is dismissed. */
  duration?: number
  buttons?: ToastButton[]
  position?: ToastPosition
  /** Takes the place of the last toast that asked for this. Others, an undo for one, stay. */
  replace?: boolean
  /** Ends the toast early, when what it says is over. */
  signal?: AbortSignal
}

/** What a toast keeps clear of, on a screen and on a sheet. @english */
const BARS = {
  top: { screen: '.screen__head', sheet: '.large .sheet-header' },
  bottom: { screen: '.screen__foot', sheet: '.sheet-foot' },
}

/** The header or foot of what lies in front; a hidden page's has no height. */
function barInFront(position: ToastPosition) {
  const sheet = [...document.querySelectorAll('ion-modal.show-modal')].at(-1)
  const { screen: ofScreen, sheet: ofSheet } = BARS[position]
  const bars = [
    ...(sheet?.querySelectorAll<HTMLElement>(ofSheet) ?? []),
    ...document.querySelectorAll<HTMLElement>(ofScreen),
  ]
  return bars.find(bar => bar.offsetHeight > 0)
}

/** Not by the kit's anchor, which takes the application to fill the window. */
function keepClearOfBar(toast: HTMLIonToastElement, position: ToastPosition) {
  const bar = barInFront(position)?.getBoundingClientRect()
  const app = toast.parentElement?.getBoundingClientRect()
  if (!bar || !app) return
  toast.style.translate = `0 ${position === 'top' ? bar.bottom - app.top : bar.top - app.bottom}px`
  toast.style.setProperty(`--ion-safe-area-${position}`, '0px')
}

const standing = { top: new Set<HTMLIonToastElement>(), bottom: new Set<HTMLIonToastElement>() }

/** No toast hides another, but for one that says the same. */
function lineUp(position: ToastPosition) {
  const offsets = new Map<unknown, number>()
  let next = 0
  for (const toast of standing[position]) {
    const offset = offsets.get(toast.message) ?? next
    const height = toast.shadowRoot?.querySelector('[part=container]')?.clientHeight ?? 0
    offsets.set(toast.message, offset)
    next = Math.max(next, offset + height + GAP_PX)
    toast.style.top = `${position === 'top' ? offset : -offset}px`
  }
}

function joinLine(toast: HTMLIonToastElement, position: ToastPosition) {
  standing[position].add(toast)
  lineUp(position)
  toast.addEventListener('didDismiss', () => {
    standing[position].delete(toast)
    lineUp(position)
  })
}

let replaceable: Promise<HTMLIonToastElement | undefined> = Promise.resolve(undefined)

async function present(
  message: string,
  color: ToastColour,
  { duration = DURATION_MS, buttons, position = 'top', signal }: ToastOptions,
) {
  try {
    const toast = await toastController.create({
      message: message.slice(0, MAX_CHARACTERS),
      color,
      position,
      duration: Number.isFinite(duration) ? duration : DURATION_MS,
      cssClass: 'castrel-toast',
      htmlAttributes: { translate: 'no' },
      buttons,
      swipeGesture: 'vertical',
    })
    keepClearOfBar(toast, position)
    await toast.present()
    joinLine(toast, position)
    if (signal?.aborted) await toast.dismiss()
    else signal?.addEventListener('abort', () => void toast.dismiss())
    return toast
  } catch (error) {
    console.debug('[castrel] toast failed:', errorText(error))
    return undefined
  }
}

/**
 * A short notice below the screen's header, or above its foot. Never fails: a lost notice must not
 * stop the work.
 */
export async function castrelToast(
  message: string | null | undefined,
  color: ToastColour = 'warning',
  options: ToastOptions = {},
) {
  if (!message) return
  const show = () => present(String(message), color, options)
  if (!options.replace) return void (await show())
  replaceable = replaceable.then(last => last?.dismiss()).then(show, show)
  await replaceable
}

export const castrelError = (message: string) => castrelToast(message, 'danger')
export const castrelInfo = (message: string) => castrelToast(message, 'primary')
