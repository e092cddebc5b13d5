import { getRequestListener } from '@hono/node-server'

/**
 * Answers the application's requests on the address that serves it.
 * @type {import('vite').Plugin}
 */
export const appServerPlugin = {
  name: 'app-server',
  async configureServer(vite) {
    const { BASE_PATH, createAppServer } = await vite.ssrLoadModule('/app-server/appServer.ts')
    const answer = getRequestListener(createAppServer().fetch)
    vite.middlewares.use((request, response, next) => {
      if (request.url?.startsWith(`${BASE_PATH}/`)) void answer(request, response)
      else next()
    })
  },
}
