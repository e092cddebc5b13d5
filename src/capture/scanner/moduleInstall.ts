import { nativePlugin } from './nativePlugin'
import type { Listenable } from './scannerTypes'

export interface ModuleInstallEvents {
  progress: { moduleId: string; bytesSoFar: number; bytesTotal: number }
}

/** Its answers are read before they are believed: `{ok, alreadyInstalled, reason}`, `{ok, available}`. */
export interface ModuleInstallPlugin extends Listenable<ModuleInstallEvents> {
  install(request: { moduleId: string }): Promise<unknown>
  isAvailable(request: { moduleId: string }): Promise<unknown>
}

/** The phone's installer of recognition models; null where the build has none. */
export const ModuleInstall = nativePlugin<ModuleInstallPlugin>('ModuleInstall')
