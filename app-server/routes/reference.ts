import { createHash } from 'node:crypto'
import type { Hono } from 'hono'
import type { PoeBundle } from '@/reference/poeBundle'
import builtinBundle from '../../src/reference/data/pointsOfEntry.json'
import { success } from '../answers'
import type { ServerState } from '../state'

const bundles = new WeakMap<ServerState, PoeBundle>()

/** The points of entry as this server knows them; a change to them shows in the next answer. */
export function poeBundleOf(state: ServerState): PoeBundle {
  const bundle = bundles.get(state) ?? structuredClone<PoeBundle>(builtinBundle)
  bundles.set(state, bundle)
  return bundle
}

export function referenceRoutes(app: Hono, state: ServerState) {
  app.get('/poes/bundle', c => {
    const bundle = poeBundleOf(state)
    const version = createHash('sha256').update(JSON.stringify(bundle)).digest('hex').slice(0, 16)
    const etag = `"${version}"`
    c.header('ETag', etag)
    if (c.req.header('If-None-Match') === etag) return c.body(null, 304)
    const counts = {
      poes: bundle.poes.length,
      administrative_groups: bundle.administrative_groups.length,
    }
    return success(c, bundle, { meta: { version, counts } })
  })
}
