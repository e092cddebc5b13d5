/*
 * Serves the reference data of provinces, districts, hospitals and points of entry under /geo. The
 * middleware comes first: it makes sure the tables exist, lets reads pass, and stops writes by
 * others than the national administrator. A write then has its body checked by sentPlace or
 * sentPoe, which throw a refusal before a row is touched, and the handler inserts, updates or
 * deletes the row. Once the handler has answered well, the middleware publishes the changed
 * tables.
 */
import type { Context, Hono } from 'hono'
import { isNationalAdmin } from '@/records/access/roles'
import { isFlagSet, trimmedText } from '@/records/values'
import { refusal, refusedFields, refuseIncomplete, success } from '../answers'
import { ensureGeography, newPoeCode, publishGeography } from '../rows/geography'
import { userOf } from '../scope'
import {
  deleteRow,
  type Fields,
  findById,
  insertRow,
  type Row,
  rowsOf,
  type ServerState,
  updateRow,
} from '../state'

export function geographyRoutes(app: Hono, state: ServerState) {
  /** Every write is the national administrator's, and shows in the bundle. */
  app.use('/geo/*', async (c, next) => {
    ensureGeography(state)
    if (c.req.method === 'GET') return next()
    // Hono keeps the parsed body, so the handlers can call c.req.json again after this read. A
    // DELETE has its body left unread.
    const id = c.req.method === 'DELETE' ? undefined : (await c.req.json<Fields>()).user_id
    if (!isNationalAdmin(userOf(c, state, id))) {
      throw refusal(c, 403, 'Only the national administrator may change reference data.')
    }
    await next()
    // Publishing waits for the handler, since the rows change there. A refused write leaves
    // c.res.ok false, so nothing is published for it.
    if (c.res.ok) publishGeography(state)
  })

  async function sentPlace(c: Context, table: string, required: string[] = []) {
    // The user_id is taken out because the callers spread the rest of the body into the new row.
    const { user_id, ...body } = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['name', ...required])
    const name = trimmedText(body.name)
    refuseUsedName(c, rowsOf(state, table), 'name', name)
    return { body, name }
  }

  function provinceIdOf(c: Context, body: Fields) {
    // Callers store the id of the row found, not the value sent, so the check of the district in
    // sentPoe compares one stored id with another.
    const province = findById(state, 'geo_provinces', body.province_id)
    if (province) return province.id
    throw refusedFields(c, { province_id: ['This province is not known.'] })
  }

  async function sentPoe(c: Context, known?: Row) {
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['poe_name', 'poe_type', 'province_id', 'district_id'])
    const poe_name = trimmedText(body.poe_name)
    // On an edit the row itself is left out, or a point of entry that keeps its name would clash
    // with itself.
    const others = rowsOf(state, 'geo_poes').filter(row => row !== known)
    refuseUsedName(c, others, 'poe_name', poe_name)
    const province_id = provinceIdOf(c, body)
    const district = findById(state, 'geo_districts', body.district_id)
    // An unknown district gives undefined here, so this one test refuses both a missing district
    // and one of another province.
    if (district?.province_id !== province_id) {
      throw refusedFields(c, { district_id: ['This district is not in that province.'] })
    }
    return {
      poe_name,
      poe_type: trimmedText(body.poe_type),
      province_id,
      district_id: district.id,
      border_country: trimmedText(body.border_country) || null,
      payload: {
        critical_details: trimmedText(body.critical_details),
        source_url: trimmedText(body.source_url),
      },
      is_major_entry: isFlagSet(body.is_major_entry),
      is_recommended_osbp: isFlagSet(body.is_recommended_osbp),
      is_national_level: isFlagSet(body.is_national_level),
      is_active: isFlagSet(body.is_active),
    }
  }

  function askedPoe(c: Context) {
    const row = findById(state, 'geo_poes', c.req.param('id'))
    if (!row) throw refusal(c, 404, 'Not found.')
    return row
  }

  for (const collection of ['provinces', 'districts', 'hospitals', 'poes']) {
    app.get(`/geo/${collection}`, c => success(c, rowsOf(state, `geo_${collection}`)))
  }

  app.post('/geo/provinces', async c => {
    const { body, name } = await sentPlace(c, 'geo_provinces', ['admin_level_1_type'])
    const admin_level_1_type = trimmedText(body.admin_level_1_type)
    return success(c, insertRow(state, 'geo_provinces', { ...body, name, admin_level_1_type }))
  })

  for (const collection of ['districts', 'hospitals']) {
    app.post(`/geo/${collection}`, async c => {
      const table = `geo_${collection}`
      const { body, name } = await sentPlace(c, table)
      const province_id = provinceIdOf(c, body)
      return success(c, insertRow(state, table, { ...body, name, province_id }))
    })
  }

  app.post('/geo/poes', async c => {
    const fields = await sentPoe(c)
    // The code is made once and stored under both names.
    const code = newPoeCode(state, fields.poe_name)
    return success(
      c,
      insertRow(state, 'geo_poes', { ...fields, poe_code: code, external_id: code }),
    )
  })

  app.patch('/geo/poes/:id', async c => {
    const row = askedPoe(c)
    // All the fields of sentPoe are replaced, so an edit must send the four required ones too. The
    // poe_code is not among them: it survives a change of name, and accounts and contacts keep
    // pointing to this row.
    return success(c, updateRow(row, await sentPoe(c, row)))
  })

  app.delete('/geo/poes/:id', c => {
    const row = askedPoe(c)
    // Both kinds of row refer to a point of entry by its poe_code, so deleting it while one
    // remains would leave them pointing to nothing.
    const dependents = [...state.accounts, ...rowsOf(state, 'poe_notification_contacts')]
    if (dependents.some(({ poe_code }) => poe_code === row.poe_code)) {
      throw refusal(c, 409, 'This point of entry still has accounts or contacts.')
    }
    deleteRow(state, 'geo_poes', row)
    return success(c, null)
  })
}

function refuseUsedName(c: Context, rows: Fields[], field: string, name: string) {
  // Letter case and outer spaces make no difference: " northgate" clashes with "Northgate". The
  // callers trim the new name beforehand.
  if (rows.some(row => trimmedText(row[field]).toLowerCase() === name.toLowerCase())) {
    throw refusal(c, 409, `The name "${name}" is already in use.`)
  }
}
