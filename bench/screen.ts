// Opens a screen for a measuring module; it runs in the browser.
import '@ionic/vue/css/core.css'
import '@ionic/vue/css/structure.css'
import '@/shell/theme/theme.css'
import { IonApp, IonicVue, IonPage, IonRouterOutlet } from '@ionic/vue'
import { createMemoryHistory, createRouter } from '@ionic/vue-router'
import { type Component, createApp, h } from 'vue'
import { currentUser } from '@/shell/signIn/currentUser'
import { officer, timed } from './page'

export async function until(isSo: () => unknown, everyMs: number) {
  while (!isSo()) await new Promise(resolve => setTimeout(resolve, everyMs))
}

export const painted = () => new Promise(done => requestAnimationFrame(() => setTimeout(done)))

/** Starts an application on an empty page. The result leads to the screen. */
export async function startScreens(screen: Component) {
  currentUser.value = officer
  const routes = [
    { path: '/', component: { render: () => h(IonPage) } },
    { path: '/screen', component: screen },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  const app = createApp(() => h(IonApp, () => h(IonRouterOutlet)))
  app.use(IonicVue, { animated: false }).use(router)
  await router.isReady()
  app.mount(document.body)
  await until(() => document.querySelector('ion-router-outlet > .ion-page'), 200)
  return () => router.push('/screen')
}

/** From the way to a screen, in an application that is running, until its first card is seen. */
export async function timeFirstCards(screen: Component) {
  const open = await startScreens(screen)
  return timed(async () => {
    await open()
    await until(() => document.querySelector('article'), 5)
    await painted()
  })
}
