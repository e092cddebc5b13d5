import { IonApp, IonicVue, IonPage, IonRouterOutlet } from '@ionic/vue'
import { createMemoryHistory, createRouter } from '@ionic/vue-router'
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, expect, onTestFinished, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import type { RouteRecordRaw, Router } from 'vue-router'
import { AUTH_KEY, readSession, type SessionUser } from '@/records/access/session'
import { accounts } from '../../app-server/accounts'
import { ROUTES } from './routes'
import { currentUser } from './signIn/currentUser'
import { permissionFlagsForRole } from './signIn/permissionFlags'
import SelectSheetHost from './widgets/select/SelectSheetHost.vue'

const PRESSABLE = 'button, label, a, summary, ion-button, [role=button], [role=tab], [role=option]'
/** A page that is coming counts as well, so there are two until the change has ended. */
const PAGE_IN_FRONT = 'ion-router-outlet > :is(:not(.ion-page-hidden), .ion-page-invisible)'
const WAIT = { timeout: 15_000, interval: 20 }

const emptyPage = defineComponent(() => () => h(IonPage))
const root = defineComponent(() => () => h(IonApp, () => [h(IonRouterOutlet), h(SelectSheetHost)]))

let opened: { wrapper: VueWrapper; router: Router } | null = null

// jsdom has no layout.
Element.prototype.scrollIntoView ??= () => {}
Element.prototype.scrollTo ??= () => {}

afterEach(async () => {
  const sheets = [...document.querySelectorAll('ion-modal')]
  closeScreens()
  window.dispatchEvent(new Event('online'))
  // One that was still opening would take the focus from the next test.
  await Promise.all(sheets.map(sheet => sheet.dismiss()))
})

/** Signs in a practice account by its name, or the present session with other fields on top. */
export function actAs(who: string | SessionUser = {}) {
  const user: SessionUser =
    typeof who === 'string'
      ? { ...accounts.find(({ username }) => username === who) }
      : { ...readSession(), ...who }
  const _permissions = permissionFlagsForRole(user.role_key)
  sessionStorage.setItem(AUTH_KEY, JSON.stringify({ _permissions, ...user }))
  currentUser.value = readSession()
}

/**
 * Opens a screen in a real outlet, on the phone that `startPhone` made. Every other address leads
 * to an empty page, so that a test sees where a way leads and the screen is left and entered.
 */
export async function openScreen(
  address: string,
  who?: string | SessionUser,
  routes: readonly RouteRecordRaw[] = ROUTES,
) {
  closeScreens()
  actAs(who)
  const router = createRouter({ history: createMemoryHistory(), routes })
  const own = router.resolve(address).matched[0]
  for (const { path, name, redirect } of router.getRoutes()) {
    if (name && !redirect && name !== own?.name)
      router.addRoute({ path, name, component: emptyPage })
  }
  router.addRoute({ path: '/:elsewhere(.+)', component: emptyPage })
  await router.push(address)
  const wrapper = mount(root, {
    attachTo: document.body,
    global: { plugins: [[IonicVue, { mode: 'md', animated: false }], router] },
  })
  opened = { wrapper, router }
  await flushPromises()
  return router
}

/** Ends all screens, as a sign-out does. */
export function closeScreens() {
  if (!opened) return
  opened.wrapper.unmount()
  opened = null
  document.body.replaceChildren()
}

/** Moves to another address, and waits until its page is the only one in front. */
export async function goTo(address: string) {
  await opened?.router.push(address)
  await pageHasChanged()
}

export async function pageHasChanged() {
  await flushPromises()
  const inFront = () => document.querySelectorAll(PAGE_IN_FRONT)
  await vi.waitFor(() => expect(inFront()).toHaveLength(1), WAIT)
  await flushPromises()
}

/** Stops the clock and the polls until a test moves them; sheets and toasts still come and go. */
export function holdClock(now: number) {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now })
  // jsdom draws its frames by an interval.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation(draw => Number(setTimeout(draw)))
  onTestFinished(() => void vi.useRealTimers())
}

/** Lets the clock run from noon, so that what happened some hours ago happened today. */
export function startAtNoon() {
  const now = new Date().setHours(12)
  vi.useFakeTimers({ toFake: ['Date'], now, shouldAdvanceTime: true })
}

export function setOnline(online: boolean) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(online)
  window.dispatchEvent(new Event(online ? 'online' : 'offline'))
}

/** As the kit does on a phone: the highest priority hears it first, and may pass it on. */
export async function pressBackKey() {
  type Handler = (passOn: () => void) => unknown
  const listeners: [number, Handler][] = []
  const register = (priority: number, handler: Handler) => listeners.unshift([priority, handler])
  document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }))
  listeners.sort(([a], [b]) => b - a)
  const passOn = () => void listeners.shift()?.[1](passOn)
  passOn()
  await flushPromises()
}

function isShown(element: Element | null): boolean {
  if (!element) return true
  const isHidden =
    element.matches('.ion-page-hidden, .overlay-hidden') ||
    getComputedStyle(element).display === 'none'
  return !isHidden && isShown(element.parentElement)
}

/** The parts of a text lie apart, also where only the layout parts them. */
export function textOf(element: Element = document.body) {
  const parts: string[] = []
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) parts.push(texts.currentNode.textContent ?? '')
  return parts.join(' ').replace(/\s+/g, ' ').trim()
}

/** The texts of what is to be seen, without that of hidden parts. */
export function shown(selector: string) {
  return [...document.querySelectorAll(selector)].filter(isShown).map(element => textOf(element))
}

/**
 * Lets end what a screen has begun in silence. Counted in turns of the event loop: on a busy machine
 * no pause is long enough.
 */
export async function whenIdle() {
  for (let turn = 0; turn < 500; turn += 1) await new Promise(resolve => setImmediate(resolve))
}

/** Waits until a text stands on the screen. */
export function appears(text: string | RegExp) {
  return vi.waitFor(() => expect(textOf()).toMatch(text), WAIT)
}

/** Waits for a toast. */
export function told(text: string) {
  const toasts = () => [...document.querySelectorAll('ion-toast')].map(toast => toast.message)
  return vi.waitFor(() => expect(toasts()).toContain(text), WAIT)
}

function isCalled(element: Element, name: string | RegExp) {
  return [textOf(element), element.getAttribute('aria-label') ?? ''].some(text =>
    typeof name === 'string' ? text === name : name.test(text),
  )
}

/** What can be pressed and reads or is called `name`, whole or as a pattern. */
export function find(name: string | RegExp, within: ParentNode = document) {
  return [...within.querySelectorAll<HTMLElement>(PRESSABLE)].find(
    element => isCalled(element, name) && isShown(element),
  )
}

/** Presses one after the other, each as soon as it is there. */
export async function press(...names: (string | RegExp)[]) {
  for (const name of names) {
    const element = find(name) ?? (await vi.waitFor(() => mustFind(name), WAIT))
    const control = element.querySelector('input') ?? element
    control.focus()
    control.click()
    await flushPromises()
  }
}

function mustFind(name: string | RegExp) {
  const element = find(name)
  if (!element) throw new Error(`Nothing to press reads ${name}`)
  return element
}

/** Fills the field that has this label, or else that this selector finds. */
export async function type(field: string, text: string) {
  const fields = [...document.querySelectorAll<HTMLInputElement>('input, textarea, select')]
  const isLabelled = (input: HTMLInputElement) =>
    [input, ...(input.labels ?? [])].some(element => isCalled(element, field))
  const input =
    fields.find(input => isLabelled(input) && isShown(input)) ??
    fields.find(input => input.matches(field))
  if (!input) throw new Error(`No field ${field}`)
  input.focus()
  input.value = text
  input.dispatchEvent(new Event('input', { bubbles: true }))
  input.dispatchEvent(new Event('change', { bubbles: true }))
  await flushPromises()
}
