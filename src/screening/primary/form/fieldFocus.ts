import { nextTick } from 'vue'

/** The inputs of the step sheet that the view itself puts the focus on. */
export const CAPTURE_INPUT_IDS = {
  name: 'ps-name',
  temp: 'ps-temp',
  /** The button "No symptoms". */
  symptoms: 'ps-no-symptoms',
} as const

/** The part of the step sheet that holds the inputs. */
export const STEP_BODY_ID = 'ps-step-body'

interface FocusTarget {
  /** The element to scroll to, unless it is named after the field. */
  anchor?: string
  input: string
}

/** Of a field that is not here, the first choice of its row takes the focus. */
const FIELD_FOCUS_TARGETS: ReadonlyMap<string, FocusTarget> = new Map([
  ['name', { input: CAPTURE_INPUT_IDS.name }],
  ['temp', { input: CAPTURE_INPUT_IDS.temp }],
  ['symptoms', { input: CAPTURE_INPUT_IDS.symptoms }],
  ['conveyanceId', { anchor: 'ps-f-conveyance', input: 'ps-tvl-convid' }],
  ['email', { anchor: 'ps-f-contact', input: 'ps-tvl-email' }],
  ['phone', { anchor: 'ps-f-contact', input: 'ps-tvl-phone' }],
  ['address', { input: 'ps-tvl-addr' }],
])

/** Puts the focus on an input once the screen shows it. */
export async function focusInput(key: keyof typeof CAPTURE_INPUT_IDS) {
  await nextTick()
  document.getElementById(CAPTURE_INPUT_IDS[key])?.focus()
}

/** Brings a field into the middle of the screen and puts the focus on it. */
export async function showField(key: string) {
  await nextTick()
  const target = FIELD_FOCUS_TARGETS.get(key)
  const row = document.getElementById(target?.anchor ?? `ps-f-${key}`)
  row?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  const input = target
    ? document.getElementById(target.input)
    : row?.querySelector<HTMLElement>('button, input')
  input?.focus({ preventScroll: true })
}

/** Whether the officer is writing in the step sheet. */
export function isTypingInStep(): boolean {
  const texts = `#${STEP_BODY_ID} :is(textarea, input:not([type=radio], [type=checkbox]))`
  return document.activeElement?.matches(texts) ?? false
}
