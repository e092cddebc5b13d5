import '@ionic/vue/css/core.css'
import './shell/theme/tokens.css'
import './shell/theme/ionic.css'
import './shell/theme/base.css'
import { IonicVue } from '@ionic/vue'
import { createApp } from 'vue'
import AppRoot from './shell/root/AppRoot.vue'

createApp(AppRoot).use(IonicVue, { animated: false }).mount('#app')
