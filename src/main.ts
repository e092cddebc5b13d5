import '@ionic/vue/css/core.css'
import '@ionic/vue/css/normalize.css'
import '@ionic/vue/css/structure.css'
import './shell/theme/theme.css'
import { IonicVue } from '@ionic/vue'
import { createApp } from 'vue'
import { buildSettings } from './buildSettings'
import { install as installLogger } from './records/logger/install'
import { installDeviceFetch } from './records/server/deviceFetch'
import { initCountries } from './reference/countries'
import { initPoeMain } from './reference/pointsOfEntry'
import { displayLanguageReady } from './shell/language/translate'
import AppRoot from './shell/root/AppRoot.vue'
import { router } from './shell/routes'
import { onRouterReady, openFirstScreen } from './shell/startUp'
import { startUpdater } from './shell/updates/otaUpdater'

async function startApp() {
  startUpdater()
  installDeviceFetch()
  initCountries()
  initPoeMain()

  globalThis.SERVER_URL = buildSettings.serverUrl
  globalThis.COUNTRY_CODE = buildSettings.tenant

  const app = createApp(AppRoot)
  // One look on every phone. Each new screen takes the focus to its heading, where screen readers begin.
  app.use(IonicVue, { mode: 'md', animated: false, focusManagerPriority: ['heading'] })
  app.use(router)
  installLogger(app)

  await Promise.all([openFirstScreen(router), displayLanguageReady])
  app.mount('#app')
  onRouterReady(router)
}

void startApp()
