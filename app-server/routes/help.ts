/*
 * Answers a request for a help document with plain text, looked up by its key. A published row
 * goes before the text bundled with the server.
 */
import type { Hono } from 'hono'
import capabilitiesHelp from '../../src/shell/help/documents/capabilities-help.txt?raw'
import welcomeGuides from '../../src/shell/help/documents/welcome-guides.txt?raw'
import { refuse } from '../answers'
import { rowsOf, type ServerState } from '../state'

const DOCUMENTS = new Map<unknown, string>([
  ['capabilities-help', capabilitiesHelp],
  ['welcome-guides', welcomeGuides],
])

/** The help as the application has it, or as the latest row of "help_documents" has it. */
export function helpRoutes(app: Hono, state: ServerState) {
  app.get('/help/:key', c => {
    const key = c.req.param('key')
    // Later rows win, so a new edition can be added without removing the old one. An empty text
    // counts as no document and gives 404.
    const published = rowsOf(state, 'help_documents').findLast(row => row.key === key)
    const text = published ? String(published.text) : DOCUMENTS.get(key)
    if (!text) return refuse(c, 404, 'There is no such help document.')
    return c.text(text, 200, { 'Content-Type': 'text/markdown; charset=utf-8' })
  })
}
