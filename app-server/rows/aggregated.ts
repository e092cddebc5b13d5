/*
 * Builds and reads the rows of report templates and their columns, and guards the routes that
 * change them. `addTemplate` and `addColumn` turn loosely typed request fields into complete rows,
 * filling in defaults and storing switches as 0 or 1. Columns point to their template through
 * `template_id`, and `columnsOf` is the one lookup that counting and ordering rest on. The guards
 * build on each other: first the role (403), then the template's existence (404), then its lock
 * (423), each ending the route by throwing.
 */
import type { Context } from 'hono'
import { isNationalAdmin } from '@/records/access/roles'
import { isFlagSet } from '@/records/values'
import { TENANT } from '../accounts'
import { refusal } from '../answers'
import { userOf } from '../scope'
import { type Fields, findById, insertRow, type Row, rowsOf, type ServerState } from '../state'

type Flag = 0 | 1

export interface TemplateFields {
  template_code: string
  template_name: string
  status: 'DRAFT' | 'PUBLISHED' | 'RETIRED'
  version: number
  is_default: Flag
  is_active: Flag
  locked: Flag
}

export interface ColumnFields {
  template_id: number
  column_key: string
  data_type: string
  is_enabled: Flag
  is_core: Flag
  display_order: number
}

export interface ReportFields {
  period_start: string
  period_end: string
}

export type TemplateRow = Row<'aggregated_templates'>

/**
 * Membership here alone decides a new column's `is_core`; an `is_core` in the request is not read.
 */
const CORE_KEYS = [
  'total_screened',
  'total_male',
  'total_female',
  'total_symptomatic',
  'total_asymptomatic',
]

export const asFlag = (value: unknown): Flag => (isFlagSet(value) ? 1 : 0)

/** A draft without columns. */
export function addTemplate(state: ServerState, sent: Fields, at?: number) {
  // Fields are picked one by one, so nothing else in the request reaches the row, and a new
  // template starts unlocked and inactive whatever was sent. With `||` an empty description
  // becomes null, while `??` replaces only null or undefined.
  const fields = {
    country_code: TENANT,
    template_code: String(sent.template_code),
    template_name: String(sent.template_name),
    description: sent.description || null,
    reporting_frequency: sent.reporting_frequency ?? 'WEEKLY',
    icon: sent.icon ?? null,
    colour: sent.colour ?? '#1E40AF',
    status: 'DRAFT',
    version: 1,
    is_default: 0,
    is_active: 0,
    locked: 0,
    locked_by_user_id: null,
    locked_at: null,
  } as const
  return insertRow(state, 'aggregated_templates', fields, at)
}

/**
 * An emptied form field means no limit and becomes null, but 0 stays a real limit, which `||`
 * would lose.
 */
const bound = (value: unknown) => (value === '' ? null : (value ?? null))

export function addColumn(state: ServerState, template: TemplateRow, sent: Fields) {
  const column_key = String(sent.column_key)
  // `display_order` is one above that of the last column `columnsOf` returns, worked out before
  // the insert: 1 for the first column, 5 after a column with 4. Switches that default to `true`
  // are off only when the request says so.
  return insertRow(state, 'aggregated_template_columns', {
    template_id: template.id,
    column_key,
    column_label: sent.column_label,
    category: sent.category ?? 'CUSTOM',
    data_type: String(sent.data_type ?? 'INTEGER'),
    is_required: asFlag(sent.is_required),
    is_enabled: asFlag(sent.is_enabled ?? true),
    is_core: asFlag(CORE_KEYS.includes(column_key)),
    min_value: bound(sent.min_value),
    max_value: bound(sent.max_value),
    select_options: sent.select_options ?? null,
    help_text: sent.help_text || null,
    placeholder: sent.placeholder || null,
    dashboard_visible: asFlag(sent.dashboard_visible ?? true),
    report_visible: asFlag(sent.report_visible ?? true),
    aggregation_fn: sent.aggregation_fn ?? 'SUM',
    display_order: (columnsOf(state, template).at(-1)?.display_order ?? 0) + 1,
  })
}

export function columnsOf(state: ServerState, { id }: TemplateRow) {
  return rowsOf(state, 'aggregated_template_columns').filter(column => column.template_id === id)
}

/** A template as lists show it. */
export function withCounts(state: ServerState, template: TemplateRow) {
  const columns = columnsOf(state, template)
  const columns_enabled = columns.filter(column => column.is_enabled).length
  return { ...template, columns_total: columns.length, columns_enabled }
}

/** Ends the route with a 403 for anybody else. */
export function nationalAdminOf(c: Context, state: ServerState) {
  const user = userOf(c, state)
  if (isNationalAdmin(user)) return user
  throw refusal(c, 403, 'Only a national administrator may change report templates.')
}

/** The template that a write is about; the path's `:id` unless given. */
export function templateToManage(c: Context, state: ServerState, id: unknown = c.req.param('id')) {
  // The role is checked before the lookup, so anybody else gets the 403 whether or not the
  // template exists.
  nationalAdminOf(c, state)
  const template = findById(state, 'aggregated_templates', id)
  if (!template) throw refusal(c, 404, 'Template not found.')
  return template
}

/** As `templateToManage`, for what a lock forbids. */
export function templateToEdit(...search: Parameters<typeof templateToManage>) {
  // The parameters are passed on as they came, so `search[0]` is the route's context.
  const template = templateToManage(...search)
  if (template.locked) throw refusal(search[0], 423, 'The template is locked.')
  return template
}
