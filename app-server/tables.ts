import type { ColumnFields, ReportFields, TemplateFields } from './rows/aggregated'
import type { AlertFields } from './rows/alerts'
import type { TaskFields, TimelineEventFields } from './rows/alertWork'
import type { CaseFields } from './rows/cases'
import type { FollowUpFields } from './rows/followUps'
import type { DistrictFields, GeoPoeFields, ProvinceFields } from './rows/geography'
import type { PassFields } from './rows/passes'
import type { ReferralFields } from './rows/referrals'
import type { ScreeningFields } from './rows/screenings'

/**
 * What the rows of each table hold; tables bear the names of the phone's stores. A table comes into
 * being with its first use, and one that is not named here has rows of unknown fields.
 */
export interface Tables {
  aggregated_submissions: ReportFields
  aggregated_template_columns: ColumnFields
  aggregated_templates: TemplateFields
  alert_followups: TaskFields
  alert_timeline: TimelineEventFields
  alerts: AlertFields
  geo_districts: DistrictFields
  geo_poes: GeoPoeFields
  geo_provinces: ProvinceFields
  notifications: ReferralFields
  primary_screenings: ScreeningFields
  secondary_screenings: CaseFields
  self_screenings: PassFields
  traveller_followups: FollowUpFields
}
