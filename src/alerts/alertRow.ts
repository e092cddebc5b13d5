/*
 * Turns an alert from a server's answer into a row that screens can work with, and ranks alerts by
 * risk. Listed fields are brought to text or number; all others pass through as they came.
 */
import { isRecord } from '@/records/guards'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { looseText, readCount } from '@/records/values'

const TEXT_FIELDS = [
  'client_uuid',
  'status',
  'risk_level',
  'routed_to_level',
  'current_owner_level',
  'alert_code',
  'alert_title',
  'alert_details',
  'ihr_tier',
  'syndrome',
  'top_disease_code',
  'top_disease_name',
  'poe_code',
  'poe_name',
  'province_name',
  'pheoc_code',
  'pheoc_name',
  'district_code',
  'district_name',
  'traveler_full_name',
  'traveler_name',
  'traveler_label',
  'traveler_gender',
  'acknowledged_by_name',
  'traveler_age_or_dob',
  'temperature_unit',
  'close_category',
  'close_note',
] satisfies (keyof ServerAlertRow)[]

const NUMBER_FIELDS = [
  'id',
  'top_disease_confidence',
  'traveler_age_years',
  'temperature_value',
] satisfies (keyof ServerAlertRow)[]

/**
 * The higher the number, the graver the risk; 0 is left free for riskRank.
 */
export const RISK_RANK = { CRITICAL: 4, HIGH: 3, MEDIUM: 2, LOW: 1 }
/**
 * Keyed by unknown, so that whatever the server sent as a risk can be looked up without a check
 * first.
 */
const RANKS = new Map<unknown, number>(Object.entries(RISK_RANK))

/** 0 for a risk that is missing or unknown. */
export const riskRank = (alert: ServerAlertRow) => RANKS.get(alert.risk_level) ?? 0

/** An alert out of an answer, with all its fields; those that screens work on have their type. */
export function readAlertRow(value: unknown): ServerAlertRow | null {
  if (!isRecord(value)) return null
  // A copy, so the answer itself is not altered.
  const row = { ...value }
  // Null and missing fields are left alone, so that no value is made up for them.
  for (const field of TEXT_FIELDS) if (row[field] != null) row[field] = looseText(row[field])
  for (const field of NUMBER_FIELDS) if (row[field] != null) row[field] = readCount(row[field])
  return row
}
