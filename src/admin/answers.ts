import { isRecord, recordList } from '@/records/guards'
import type { JsonAnswer } from '@/records/server/requestJson'
import { looseText, readCount } from '@/records/values'

/** The rows of a list that comes bare or as `items`; null when the answer holds no list. */
export function listedRows({ data }: JsonAnswer) {
  return recordList(isRecord(data) ? data.items : data)
}

/** How many rows a list has that comes page by page; null when the answer does not tell. */
export function listTotal({ data }: JsonAnswer) {
  return isRecord(data) ? readCount(data.total) : null
}

/** The named fields of a row as texts: a missing one is empty. */
export function textFields<Field extends string>(
  row: Record<string, unknown>,
  fields: readonly Field[],
) {
  return mapFields(fields, field => looseText(row[field]))
}

export function mapFields<Field extends string, Value>(
  fields: readonly Field[],
  valueFor: (field: Field) => Value,
): Record<Field, Value>
export function mapFields(fields: readonly string[], valueFor: (field: string) => unknown) {
  return Object.fromEntries(fields.map(field => [field, valueFor(field)]))
}

/** What a refusal says about each field; null when it names none. */
export function fieldComplaints({ body }: JsonAnswer) {
  if (!isRecord(body?.errors)) return null
  return Object.entries(body.errors).map(([field, texts]) => ({
    field,
    texts: [texts].flat().map(looseText),
  }))
}

/** The server's message, else all that it says about the fields; null when it has neither. */
export function refusalReason(answer: JsonAnswer) {
  const complaints = fieldComplaints(answer)?.flatMap(({ texts }) => texts)
  return answer.message || (complaints?.join(' ') ?? null)
}

/**
 * Lays a newer state of what is edited under its form: what the administrator has changed stays. An
 * account's places go together, since each lies in the one before.
 */
export function updateUntouched<Form extends object>(form: Form, before: Form, now: Form) {
  const touched = Object.entries(form).filter(
    ([field, value]) => JSON.stringify(value) !== JSON.stringify(Reflect.get(before, field)),
  )
  Object.assign(form, now, Object.fromEntries(touched))
}
