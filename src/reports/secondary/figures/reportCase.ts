import { CASE_FIELD_NORMALIZERS } from '@/records/caseFields'
import { isRecord } from '@/records/guards'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { caseStage } from '@/records/serverCase'
import { parseTimestamp } from '@/records/time/timestamps'
import { localDateKey } from '@/records/time/timeText'
import { looseText, readCount } from '@/records/values'
import { NO_NATIONALITY } from '@/reference/countries'
import { dedupeSecondaryCases } from '@/screening/secondary/dedupeSecondaryCases'
import { placesOf } from '../../usersArea'

export const REPORT_RISK_KEYS = ['LOW', 'MEDIUM', 'HIGH', 'CRITICAL', 'NONE'] as const

export type RiskBand = (typeof REPORT_RISK_KEYS)[number]

export const REPORT_RISK_LABELS: Record<RiskBand, string> = {
  LOW: 'Low',
  MEDIUM: 'Medium',
  HIGH: 'High',
  CRITICAL: 'Critical',
  NONE: 'Not assessed',
}

/** A stored case, or one that the server lists. */
type Case = { client_uuid: string } & { [Field in keyof SecondaryCase]?: unknown }

export type ReportCase = ReturnType<typeof toReportCase> & { _fromCache?: boolean }

/** All that the report needs of a case, read once. Codes that are missing are empty. */
export function toReportCase(record: Case) {
  const openedAt = parseTimestamp(record.opened_at || record.created_at, 'device')
  const { journey_start_country_code: start, traveler_nationality_country_code: nation } = record
  const origin = start || (nation !== NO_NATIONALITY.code2 && nation)
  return {
    client_uuid: record.client_uuid,
    server_id: record.server_id ?? record.id,
    sync_status: looseText(record.sync_status),
    /** A listed case without a version is stored as the first. */
    version: readCount(record.record_version) ?? 1,
    needs_attention: Boolean(record.needs_attention),
    deleted: Boolean(record.deleted_at),
    ...placesOf(record),
    status: looseText(record.case_status),
    stage: caseStage(record),
    decided: isDecided(record),
    risk: caseRiskLevel(record),
    /** 0, and no day, when the time cannot be read. */
    openedAt,
    /** On the phone's own calendar. */
    day: localDateKey(openedAt),
    minutes: minutesToDecision(record, openedAt),
    /** One of the eight groups that the server knows. */
    disposition: looseText(CASE_FIELD_NORMALIZERS.final_disposition(record.final_disposition)),
    syndrome: looseText(record.syndrome_classification),
    top_disease: looseText(isRecord(record.top_disease) && record.top_disease.disease_code),
    origin: looseText(origin).toUpperCase().slice(0, 2),
  }
}

function isDecided({ final_disposition, case_status }: Case) {
  return Boolean(final_disposition) || case_status === 'DISPOSITIONED' || case_status === 'CLOSED'
}

/** A case without a known level is not assessed, and never low. */
function caseRiskLevel({ risk_level }: Case): RiskBand {
  const level = looseText(risk_level).toUpperCase()
  return REPORT_RISK_KEYS.find(band => band === level) ?? 'NONE'
}

function minutesToDecision({ dispositioned_at, closed_at }: Case, openedAt: number) {
  const decidedAt = parseTimestamp(dispositioned_at || closed_at, 'device')
  return openedAt && decidedAt >= openedAt ? (decidedAt - openedAt) / 60_000 : null
}

export const isHighOrCritical = ({ risk }: ReportCase) => risk === 'HIGH' || risk === 'CRITICAL'

export const dedupeLiveCases = (cases: readonly ReportCase[]) =>
  dedupeSecondaryCases(cases.filter(({ deleted }) => !deleted))

export function toListedCase(record: Case): ReportCase {
  return { ...toReportCase(record), sync_status: 'SYNCED', _fromCache: false }
}

/** The phone's case wins until it has been sent; then the server's takes its place, whole. */
export function mergeCachedAndServer(device: readonly ReportCase[], listed: readonly ReportCase[]) {
  const cases = new Map(device.map(held => [held.client_uuid, held]))
  for (const copy of listed) {
    const status = cases.get(copy.client_uuid)?.sync_status
    if (!status || status === 'SYNCED') cases.set(copy.client_uuid, copy)
  }
  return dedupeLiveCases([...cases.values()])
}

/** Leaves out what the phone has come to know better since the server listed it. */
export function stillNewest(listed: readonly ReportCase[], device: readonly ReportCase[]) {
  const versions = new Map(device.map(({ client_uuid, version }) => [client_uuid, version]))
  return listed.filter(({ client_uuid, version }) => version >= (versions.get(client_uuid) ?? 0))
}
