import { readonly, ref } from 'vue'
import { buildSettings, isTrainingBuild } from '@/buildSettings'
import { makePluginSandbox } from '../plugins/sandbox'

const TITLE_MARK = 'TRAINING · '

const appInfo = makePluginSandbox({ name: 'app-info', importer: () => import('@capacitor/app') })
let appId = ''
let readingAppId: Promise<void> | undefined

const training = ref(isTraining())

function isTraining() {
  return isTrainingBuild({
    buildEnv: buildSettings.environment,
    appId,
    serverUrl: globalThis.SERVER_URL ?? '',
    bakedServerUrl: buildSettings.serverUrl,
  })
}

/** Whether this application is for practice, where nothing that is entered is real. */
export function useTrainingFlag() {
  return readonly(training)
}

/** Works the flag out from what is known by now, and marks the page and its title with it. */
export function refreshTrainingFlag(): boolean {
  training.value = isTraining()
  if (typeof document !== 'undefined') markPage(training.value)
  return training.value
}

function markPage(marked: boolean) {
  document.documentElement.classList.toggle('poe-training', marked)
  const title = document.title.replace(new RegExp(`^(${TITLE_MARK})+`), '')
  document.title = marked ? TITLE_MARK + title : title
}

/** The phone's own name for the application can tell what the settings of the build do not. */
export async function readAppIdOnce(): Promise<void> {
  readingAppId ??= readAppId()
  await readingAppId
  refreshTrainingFlag()
}

async function readAppId() {
  const info = await appInfo.run(({ App }) => App.getInfo())
  appId = info?.id ?? ''
}
