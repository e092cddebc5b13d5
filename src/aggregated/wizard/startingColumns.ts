/*
 * Finds the columns with which a chosen preset fills a design. A blank start needs no request; the
 * other presets fetch the country's published templates, pick one of them and turn its columns
 * into working columns.
 */
import { adminApi } from '@/records/server/adminApi'
import { type AggregatedTemplate, readTemplate, templateRows } from '../model/template'
import { TEMPLATES } from '../templateRequests'
import type { Preset } from './choices'
import { workingColumn } from './design'

/** The labels go to the server, for every language alike. @english */
const CORE_COLUMNS = [
  { column_key: 'total_screened', column_label: 'Total screened', category: 'CORE' },
  { column_key: 'total_male', column_label: 'Total male', category: 'GENDER' },
  { column_key: 'total_female', column_label: 'Total female', category: 'GENDER' },
  { column_key: 'total_symptomatic', column_label: 'Total symptomatic', category: 'SYMPTOMS' },
  { column_key: 'total_asymptomatic', column_label: 'Total asymptomatic', category: 'SYMPTOMS' },
]

export function coreColumns() {
  // Spread after the column's own fields, so these flags hold for all core columns. Without
  // _local_new they do not count as added in the wizard.
  const core = { data_type: 'INTEGER', is_required: true, is_enabled: true, is_core: true }
  return CORE_COLUMNS.map(column => workingColumn({ ...column, ...core }))
}

function sourceOf(preset: Preset, published: AggregatedTemplate[]) {
  const withCode = (code: string) => published.find(({ template_code }) => template_code === code)
  if (preset === 'WHO') {
    // When no template has this code, the first one marked as default stands in; WHO does not fall
    // back to just any template.
    return withCode('WHO_BASELINE_POE_V1') ?? published.find(({ is_default }) => is_default)
  }
  // DAILY without its own template takes the first published one, as CLONE does. An empty list
  // gives undefined.
  return (preset === 'DAILY' && withCode('DAILY_POE_TALLY_V1')) || published[0]
}

/** The columns that a preset begins with; null when the server has none for it, or no answer. */
export async function startingColumns(preset: Preset, country: string, signal: AbortSignal) {
  if (preset === 'BLANK') return { columns: coreColumns(), clonedId: null }
  const query = { country_code: country, status: 'PUBLISHED', include_columns: true }
  const { data } = await adminApi(TEMPLATES, { query, signal })
  const source = sourceOf(preset, templateRows(data)?.map(readTemplate) ?? [])
  const isClone = preset === 'CLONE'
  // A clone may have no columns and still count, so that its id is passed on; for the other
  // presets an empty template is as good as none.
  if (!source || (!isClone && source.columns.length === 0)) return null
  return { columns: source.columns.map(workingColumn), clonedId: isClone ? source.id : null }
}
