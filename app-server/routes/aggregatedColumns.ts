/*
 * Adds, changes and deletes the columns of report templates. Changing and deleting share one
 * lookup, which finds the column and then puts its template through the same check as adding does.
 */
import type { Context, Hono } from 'hono'
import { refusal, refuse, refuseIncomplete, success } from '../answers'
import { addColumn, asFlag, columnsOf, templateToEdit } from '../rows/aggregated'
import { deleteRow, type Fields, findById, type ServerState, updateRow } from '../state'

const TEXT_FIELDS = ['column_label', 'aggregation_fn']
const FLAG_FIELDS = ['is_enabled', 'dashboard_visible', 'report_visible']

export function templateColumnRoutes(app: Hono, state: ServerState) {
  function columnToEdit(c: Context) {
    const column = findById(state, 'aggregated_template_columns', c.req.param('id'))
    if (!column) throw refusal(c, 404, 'Column not found.')
    // Called for its check alone. The id in the path is the column's, so the template's id has to
    // be passed explicitly.
    templateToEdit(c, state, column.template_id)
    return column
  }

  app.post('/aggregated-templates/:id/columns', async c => {
    const template = templateToEdit(c, state)
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['column_key', 'column_label'])
    // Keys need to be unique within one template only.
    if (columnsOf(state, template).some(({ column_key }) => column_key === body.column_key)) {
      return refuse(c, 409, 'A column with this key already exists.')
    }
    return success(c, addColumn(state, template, body))
  })

  app.patch('/aggregated-template-columns/:id', async c => {
    const column = columnToEdit(c)
    const body = await c.req.json<Fields>()
    const texts = TEXT_FIELDS.filter(field => field in body)
    const flags = FLAG_FIELDS.filter(field => field in body)
    // A text is demanded only if the body names it, so a patch with nothing but a flag passes.
    // Fields outside the two lists are ignored.
    refuseIncomplete(c, body, texts)
    const changes = Object.fromEntries([
      ...texts.map(field => [field, body[field]]),
      ...flags.map(field => [field, asFlag(body[field])]),
    ])
    // Tests the converted flag, and does so before updateRow, so a refused patch changes none of
    // its other fields either. A patch that leaves out is_enabled gets past this check.
    if (column.is_core && changes.is_enabled === 0) {
      return refuse(c, 422, 'A core column cannot be switched off.')
    }
    return success(c, updateRow(column, changes))
  })

  app.delete('/aggregated-template-columns/:id', c => {
    const column = columnToEdit(c)
    if (column.is_core) return refuse(c, 422, 'A core column cannot be deleted.')
    deleteRow(state, 'aggregated_template_columns', column)
    return success(c, null)
  })
}
