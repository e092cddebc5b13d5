import type { ColumnDataType } from './model/template'

/** What an administrator enters for a column of their own. */
export interface NewColumn {
  column_key: string
  column_label: string
  category: string
  data_type: ColumnDataType
  help_text: string
}

/** A small letter, then 1 to 59 small letters, digits or underscores. */
export const isColumnKey = (key: string) => /^[a-z][a-z\d_]{1,59}$/.test(key)
