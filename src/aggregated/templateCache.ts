/*
 * Keeps the server's templates in a store on this phone, with the country in each row so that one
 * country can be read or replaced alone. A write first builds the row to store, then compares it
 * with the stored one and touches the database only when they differ. Reads go back through
 * readTemplate, so callers get the model and not the stored row.
 */
import {
  dbGet,
  dbGetAll,
  dbGetAllByIndex,
  dbPut,
  dbReplaceAll,
} from '@/records/database/operations'
import { isSameCopy } from '@/records/database/serverCopies'
import { STORES } from '@/records/database/stores'
import type { JsonObject } from '@/records/server/requestJson'
import { isFlagSet } from '@/records/values'
import { readTemplate } from './model/template'

// What cannot be read counts as not on this phone: the next answer of the server replaces it.

const CACHE = STORES.AGGREGATED_TEMPLATES_CACHE

const KEPT_FIELDS = [
  'template_code',
  'template_name',
  'description',
  'version',
  'status',
  'reporting_frequency',
  'icon',
  'colour',
  'columns_total',
  'columns_enabled',
]

/**
 * A template sent without a country is filed under the one asked for, or a read by country_code
 * would miss it.
 */
function cachedRow(sent: JsonObject, country: string) {
  return {
    ...Object.fromEntries(KEPT_FIELDS.map(field => [field, sent[field]])),
    id: Number(sent.id),
    country_code: sent.country_code || country,
    is_default: Number(isFlagSet(sent.is_default)),
    is_active: Number(isFlagSet(sent.is_active)),
    columns: sent.columns ?? [],
    cached_at: new Date().toISOString(),
  }
}

/**
 * cached_at is new each time a row is built, so it is left out of the comparison; with it no row
 * would ever match.
 */
const isKept = (row: object, stored: object | null | undefined) =>
  !!stored && isSameCopy(stored, row, ['cached_at'])

/** All or nothing: a write that fails leaves the templates that were there. */
export async function cacheTemplates(sent: JsonObject[], country: string) {
  const rows = sent.map(template => cachedRow(template, country))
  const stored = await dbGetAllByIndex(CACHE, 'country_code', country)
  const byId = new Map(stored.map(row => [row.id, row]))
  // The counts must match too: if two are stored and one unchanged template is sent, every sent
  // row matches, yet the other has to go.
  if (rows.length === stored.length && rows.every(row => isKept(row, byId.get(row.id)))) return
  await dbReplaceAll(CACHE, 'country_code', country, rows)
}

export async function cacheTemplate(sent: JsonObject, country: string) {
  const row = cachedRow(sent, country)
  if (!isKept(row, await dbGet(CACHE, row.id))) await dbPut(CACHE, row)
}

/** Of every country unless one is named. */
export async function cachedTemplates(country?: string) {
  const reading = country ? dbGetAllByIndex(CACHE, 'country_code', country) : dbGetAll(CACHE)
  return (await reading.catch(() => [])).map(readTemplate)
}

export async function cachedTemplate(id: number) {
  const row = await dbGet(CACHE, id).catch(() => null)
  return row && readTemplate(row)
}
