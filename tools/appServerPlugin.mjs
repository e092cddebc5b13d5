import { getRequestListener } from '@hono/node-server'

/** Where the stand-in update service answers: outside the app server's path, so nothing is signed. */
export const UPDATE_SERVICE_PATH = '/update-service'

/**
 * Answers the application's requests on the address that serves it, from the development server
 * and from a build alike.
 * @param {string} basePath
 * @param {{ fetch: (request: Request) => Promise<Response> }} appServer
 * @returns {import('vite').Plugin}
 */
export function appServerPlugin(basePath, appServer) {
  const answer = getRequestListener(appServer.fetch)
  /** @param {{ middlewares: import('vite').Connect.Server }} site */
  function attach({ middlewares }) {
    middlewares.use((request, response, next) => {
      if (request.url?.startsWith(`${basePath}/`)) void answer(request, response)
      else next()
    })
  }
  return { name: 'app-server', configureServer: attach, configurePreviewServer: attach }
}
