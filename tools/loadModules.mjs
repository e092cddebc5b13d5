import { createServer } from 'vite'
import { projectDir } from './setup.mjs'

/**
 * All exports of these modules of the project. Node cannot import them itself: they are
 * written in TypeScript, and the stand-in server shares code with the application.
 * @param {string[]} paths from the project's root
 */
export async function loadModules(...paths) {
  const loader = await createServer({
    root: projectDir,
    server: { middlewareMode: true, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
    cacheDir: 'node_modules/.vite-app-server',
  })
  /** @type {Record<string, any>} */
  const exported = {}
  for (const path of paths) Object.assign(exported, await loader.ssrLoadModule(path))
  await loader.close()
  return exported
}
