/*
 * Lets officers find, list and read the passes of their area, handle the alert on a pass and
 * revoke it. The routes for one pass get it through askedPass, which applies the limits of country
 * and scope; the list applies the same limits to its rows. Changes are written to the pass row
 * itself, where the next request finds them.
 */
import type { Context, Hono } from 'hono'
import { countKpis } from '@/selfscreen/list/listFigures'
import { filterSummaries } from '@/selfscreen/list/listFilters'
import { readSummary, type SelfScreeningSummary } from '@/selfscreen/selfScreeningSummary'
import { paged, refusal, refuse, refuseIncomplete, success } from '../answers'
import { countryOf, findPass } from '../rows/passes'
import { passRecord, passSummary } from '../rows/passView'
import { isInScope, rowsInScope, userOf } from '../scope'
import { type Fields, rowsOf, type ServerState, updateRow } from '../state'
import { dateOfDay, serverDay, serverTime } from '../time'

const WINDOW_DAYS = 30

/** Looks for the words as they are typed: in another order they are found nowhere. */
function isFound({ public_ref, poe_code, name }: SelfScreeningSummary, search: string) {
  // Spaces and dashes are dropped for the reference only: "ab-12 c" looks for "ab12c". A search of
  // nothing but dashes stays as typed, since an empty text would match every reference. The search
  // must already be in lower case.
  const reference = search.replace(/[\s-]/g, '') || search
  return (
    public_ref.toLowerCase().includes(reference) ||
    [poe_code, name].some(text => text?.toLowerCase().includes(search))
  )
}

/** The passes that travellers get for screening themselves before the journey. */
export function passRoutes(app: Hono, state: ServerState) {
  app.post('/self-screenings/match', async c => {
    const traveller = await c.req.json<Fields>()
    userOf(c, state, traveller.user_id)
    // Two names are enough to tell none, one and many apart. With several matches no reference is
    // given away.
    const [pass, another] = rowsOf(state, 'self_screenings').filter(
      ({ document_number, declared }) =>
        document_number === traveller.document_number &&
        declared.date_of_birth === traveller.date_of_birth &&
        countryOf(declared.nationality_country_code)?.code3 === traveller.nationality,
    )
    if (!pass) return success(c, { match: 'none' })
    return success(c, another ? { match: 'many' } : { match: 'one', public_ref: pass.public_ref })
  })

  app.get('/self-screenings', c => {
    const user = userOf(c, state)
    // Both ends count, so 30 days reach back to 29 days before today.
    const window = { from: dateOfDay(serverDay() - WINDOW_DAYS + 1), to: dateOfDay(serverDay()) }
    const summaries = rowsInScope(c, state, 'self_screenings', user)
      .filter(pass => pass.country_code === user.country_code && pass.created_at >= window.from)
      .sort((a, b) => b.created_at.localeCompare(a.created_at))
      .map(pass => readSummary(passSummary(pass)))
    const { risk = null, pass_status = null, flagged_only, suspected_only, q = '' } = c.req.query()
    // The typed words are left to isFound, which runs on what the other filters let through.
    const asked = filterSummaries(summaries, {
      riskFilter: risk,
      passFilter: pass_status,
      flaggedOnly: flagged_only === 'true',
      suspectedOnly: suspected_only === 'true',
      q: '',
    }).filter(summary => isFound(summary, q.toLowerCase()))
    const { items: rows, ...pages } = paged(c, asked)
    // The key figures come from the whole window before filtering, so they stay the same whichever
    // filters are set.
    return success(c, { rows, ...pages, window, kpis: countKpis(summaries) })
  })

  app.get('/self-screenings/:ref', c => success(c, passRecord(state, askedPass(c))))

  app.post('/self-screenings/:ref/alert', async c => {
    const pass = askedPass(c)
    const body = await c.req.json<Fields>()
    const { alert } = pass
    if (!alert || alert.status === 'CLOSED') return refuse(c, 409, 'There is no open alert.')
    if (body.action === 'acknowledge') {
      // Acknowledging twice keeps the first time.
      const acknowledged_at = alert.acknowledged_at ?? serverTime()
      updateRow(pass, { alert: { status: 'ACKNOWLEDGED', acknowledged_at } })
    } else if (body.action === 'close') {
      refuseIncomplete(c, body, ['note'])
      const closing = { closed_at: serverTime(), close_note: String(body.note) }
      // Closing adds to the alert as it stands, so an earlier acknowledged_at is kept. The status
      // comes last, to replace the old one.
      updateRow(pass, { alert: { ...alert, ...closing, status: 'CLOSED' } })
    } else {
      return refuse(c, 422, 'Unknown action.')
    }
    // Read from the pass again, because the alert taken out above is the one from before the
    // update.
    return success(c, pass.alert)
  })

  app.post('/self-screenings/:ref/pass', async c => {
    const pass = askedPass(c)
    if ((await c.req.json<Fields>()).action !== 'revoke') return refuse(c, 422, 'Unknown action.')
    updateRow(pass, { pass_status: 'REVOKED' })
    return success(c, { pass_status: pass.pass_status })
  })

  function askedPass(c: Context) {
    const user = userOf(c, state)
    const pass = findPass(state, c.req.param('ref'))
    // A pass that is unknown, of another country or out of scope gets the same 404, so the answer
    // does not tell which it was.
    if (pass?.country_code === user.country_code && pass && isInScope(user, pass)) return pass
    throw refusal(c, 404, 'Not found.')
  }
}
