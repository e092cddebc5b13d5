/*
 * Serves the report templates: reading them with or without columns, and taking them from creation
 * through publishing to retirement or deletion. Reading hides unpublished templates from everyone
 * but the national administrator. Routes that change something first call one of the helpers that
 * look up the template or the administrator, then check their own conditions, and write last, so a
 * refusal leaves the rows as they were.
 */
import type { Context, Hono } from 'hono'
import { isNationalAdmin } from '@/records/access/roles'
import { refuse, refuseIncomplete, success } from '../answers'
import {
  addTemplate,
  columnsOf,
  nationalAdminOf,
  type TemplateRow,
  templateToEdit,
  templateToManage,
  withCounts,
} from '../rows/aggregated'
import { userOf } from '../scope'
import { deleteRow, type Fields, findById, rowsOf, type ServerState, updateRow } from '../state'
import { serverTime } from '../time'

const PATH = '/aggregated-templates'

export function templateRoutes(app: Hono, state: ServerState) {
  const templates = () => rowsOf(state, 'aggregated_templates')
  const withColumns = (template: TemplateRow) => ({
    ...withCounts(state, template),
    columns: columnsOf(state, template),
  })

  /** Only the national administrator sees what is not published. */
  function visibleTo(c: Context) {
    // The caller's role is read once per request, and the returned function then tests any number
    // of templates.
    const seesAll = isNationalAdmin(userOf(c, state))
    return (template: TemplateRow) => seesAll || template.status === 'PUBLISHED'
  }

  // A status passed as an argument replaces the one in the query, so the published route ignores
  // ?status. A missing or empty filter lets every template through that the caller may see.
  function listed(c: Context, status = c.req.query('status')) {
    const country = c.req.query('country_code')
    return templates()
      .filter(visibleTo(c))
      .filter(template => !country || template.country_code === country)
      .filter(template => !status || template.status === status)
  }

  // Has to be registered before the route with :id, because Hono tries routes in the order of
  // registration and would otherwise take "published" for an id.
  app.get(`${PATH}/published`, c => success(c, listed(c, 'PUBLISHED').map(withColumns)))

  app.get(PATH, c => {
    if (c.req.query('include_columns') === 'true') return success(c, listed(c).map(withColumns))
    return success(
      c,
      listed(c).map(template => withCounts(state, template)),
    )
  })

  app.get(`${PATH}/:id`, c => {
    const isVisible = visibleTo(c)
    const found = findById(state, 'aggregated_templates', c.req.param('id'))
    // A hidden template gets the same answer as one that does not exist, so the caller cannot tell
    // that it is there.
    if (!found || !isVisible(found)) return refuse(c, 404, 'Template not found.')
    return success(c, { template: withCounts(state, found), columns: columnsOf(state, found) })
  })

  app.post(PATH, async c => {
    // Called only for its check; the account is not needed afterwards.
    nationalAdminOf(c, state)
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['template_name', 'template_code'])
    // Compares with all templates, retired and unpublished ones included, so a code stays taken
    // until its template is deleted.
    if (templates().some(({ template_code }) => template_code === body.template_code)) {
      return refuse(c, 409, 'A template with this code already exists.')
    }
    return success(c, addTemplate(state, body))
  })

  app.patch(`${PATH}/:id`, async c => {
    const template = templateToEdit(c, state)
    const body = await c.req.json<Fields>()
    // The name is required even when only the description changes. Other fields of the body are
    // not passed on.
    refuseIncomplete(c, body, ['template_name'])
    const names = { template_name: String(body.template_name), description: body.description }
    return success(c, updateRow(template, names))
  })

  app.post(`${PATH}/:id/publish`, c => {
    const template = templateToManage(c, state)
    // Columns that are all switched off count as none.
    if (!columnsOf(state, template).some(column => column.is_enabled)) {
      return refuse(c, 422, 'A template needs at least one enabled column.')
    }
    // Status and is_active change together: PUBLISHED goes with 1 and RETIRED with 0.
    return success(c, updateRow(template, { status: 'PUBLISHED', is_active: 1 }))
  })

  app.post(`${PATH}/:id/retire`, c => {
    const template = templateToManage(c, state)
    if (template.is_default) return refuse(c, 409, 'The default template cannot be retired.')
    return success(c, updateRow(template, { status: 'RETIRED', is_active: 0 }))
  })

  app.post(`${PATH}/:id/lock`, async c => {
    const template = templateToManage(c, state)
    const { unlock } = await c.req.json<Fields>()
    // The three fields are set or cleared as a group, so an unlocked template keeps no trace of
    // who locked it or when.
    const lock = unlock
      ? ({ locked: 0, locked_by_user_id: null, locked_at: null } as const)
      : ({ locked: 1, locked_by_user_id: userOf(c, state).id, locked_at: serverTime() } as const)
    return success(c, updateRow(template, lock))
  })

  app.delete(`${PATH}/:id`, async c => {
    const template = templateToManage(c, state)
    if (template.is_default) return refuse(c, 409, 'The default template cannot be deleted.')
    const { cascade, confirm } = await c.req.json<Fields>()
    const reports = rowsOf(state, 'aggregated_submissions')
    const submissions_count = reports.filter(report => report.template_id === template.id).length
    // With submissions present, both cascade and the exact confirmation text are needed. For three
    // submissions and cascade alone, the answer is a 409 with submissions_count 3; with no
    // submissions, neither is asked for.
    if (submissions_count && !(cascade && confirm === 'DELETE_WITH_SUBMISSIONS')) {
      return refuse(c, 409, 'The template has submissions.', { submissions_count })
    }
    // Columns point to their template by id, so they go along with it rather than being left
    // without one.
    for (const column of columnsOf(state, template)) {
      deleteRow(state, 'aggregated_template_columns', column)
    }
    deleteRow(state, 'aggregated_templates', template)
    return success(c, null, { message: 'Template deleted' })
  })
}
