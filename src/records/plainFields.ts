import { isRecord } from './guards'

const LINKED_RECORDS = ['notification', 'primary_screening', 'secondary_case', 'alert']
const NESTED_VALUE = /_json$|^self_screen|^top_disease$/

/**
 * A server's screening, referral or case without the objects that stand where a text or a number
 * belongs. Such rows are stored and shown as they come, and an object would stay on the phone.
 */
export function withPlainFields<Row>(row: Row): Row {
  if (!isRecord(row)) return row
  const misfits = Object.entries(row)
    .filter(([field, value]) => isRecord(value) && !NESTED_VALUE.test(field))
    .map(([field, value]) => [
      field,
      LINKED_RECORDS.includes(field) ? withPlainFields(value) : null,
    ])
  return misfits.length > 0 ? { ...row, ...Object.fromEntries(misfits) } : row
}
