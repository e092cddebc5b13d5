/*
 * Serves the place bundle with an ETag drawn from its content, so a client that returns the
 * current tag gets an empty 304.
 */
import { createHash } from 'node:crypto'
import type { Hono } from 'hono'
import { success } from '../answers'
import type { ServerState } from '../state'

export function referenceRoutes(app: Hono, state: ServerState) {
  app.get('/poes/bundle', c => {
    const bundle = state.poeBundle
    const version = createHash('sha256').update(JSON.stringify(bundle)).digest('hex').slice(0, 16)
    const etag = `"${version}"`
    c.header('ETag', etag)
    // The header is set before this test, so the 304 carries the tag too.
    if (c.req.header('If-None-Match') === etag) return c.body(null, 304)
    const counts = {
      poes: bundle.poes.length,
      administrative_groups: bundle.administrative_groups.length,
    }
    return success(c, bundle, { meta: { version, counts } })
  })
}
