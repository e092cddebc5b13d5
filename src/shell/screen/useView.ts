import {
  IonRouterOutlet,
  onIonViewDidEnter,
  onIonViewWillEnter,
  onIonViewWillLeave,
} from '@ionic/vue'
import {
  type ComponentInternalInstance,
  getCurrentInstance,
  onBeforeUnmount,
  onMounted,
  type Ref,
  readonly,
  ref,
  watch,
} from 'vue'

interface ViewHooks {
  /** Runs at the first showing and at each return. */
  enter?: () => unknown
  /** Runs when another screen comes to the front, and when a shown screen ends. */
  leave?: () => unknown
}

const pagesInFront = new WeakMap<ComponentInternalInstance, Ref<boolean>>()

/** The router keeps a page that was left alive, and tells only the page itself. */
function pageOf(component: ComponentInternalInstance): ComponentInternalInstance {
  const { parent } = component
  return !parent || parent.type === IonRouterOutlet ? component : pageOf(parent)
}

function followPage(page: ComponentInternalInstance) {
  const inFront = ref(true)
  // On a quick way through, a page hears that it has entered after it has been left again.
  let isWanted = true
  onIonViewWillEnter(() => (isWanted = true), page)
  onIonViewDidEnter(() => (inFront.value = isWanted), page)
  onIonViewWillLeave(() => (inFront.value = isWanted = false), page)
  pagesInFront.set(page, inFront)
  return inFront
}

/** The coming and going of the screen that a component is part of. */
export function useView({ enter, leave }: ViewHooks = {}) {
  const component = getCurrentInstance()
  if (!component) throw new Error('useView needs a component')
  const page = pageOf(component)
  const inFront = pagesInFront.get(page) ?? followPage(page)
  const isShown = ref(false)

  function show(shown: boolean) {
    if (shown === isShown.value) return
    isShown.value = shown
    void (shown ? enter : leave)?.()
  }

  onMounted(() => show(inFront.value))
  watch(inFront, show, { flush: 'sync' })
  onBeforeUnmount(() => show(false))
  return { isShown: readonly(isShown) }
}
