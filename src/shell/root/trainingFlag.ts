import { readonly, ref } from 'vue'
import { buildSettings, isTrainingBuild } from '@/buildSettings'

const TITLE_PREFIX = 'TRAINING · '

let appId = ''
let readingAppId: Promise<void> | undefined

const isTraining = () =>
  isTrainingBuild({
    buildEnv: buildSettings.environment,
    appId,
    serverUrl: globalThis.SERVER_URL ?? '',
    bakedServerUrl: buildSettings.serverUrl,
  })

const flag = ref(isTraining())

/** Whether this application is for practice: nothing entered in it is real. */
export const useTrainingFlag = () => readonly(flag)

/** Works the flag out again and marks the page and its title with it. */
export function refreshTrainingFlag(): boolean {
  flag.value = isTraining()
  document.documentElement.classList.toggle('poe-training', flag.value)
  let title = document.title
  while (title.startsWith(TITLE_PREFIX)) title = title.slice(TITLE_PREFIX.length)
  document.title = flag.value ? TITLE_PREFIX + title : title
  return flag.value
}

/** The identifier that the phone knows the application by may tell what the settings do not. */
export async function readAppIdOnce(): Promise<boolean> {
  readingAppId ??= readAppId()
  await readingAppId
  return refreshTrainingFlag()
}

async function readAppId() {
  try {
    const { App } = await import('@capacitor/app')
    appId = (await App.getInfo()).id
  } catch {
    // In a browser there is none to read.
  }
}
