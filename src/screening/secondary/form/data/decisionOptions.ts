// @translated
import type { RiskLevel } from '@/records/kinds/codes'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'

/**
 * The Record type demands an entry for each RiskLevel, so a level added to that type fails to
 * compile until it gets a label and a tone here. MEDIUM and HIGH share the tone 'warning': colour
 * alone does not tell them apart, and the label has to be shown with it.
 */
export const RISK_LEVEL_OPTIONS: Record<RiskLevel, { label: string; tone: Tone }> = {
  LOW: { label: 'Low', tone: 'success' },
  MEDIUM: { label: 'Medium', tone: 'warning' },
  HIGH: { label: 'High', tone: 'warning' },
  CRITICAL: { label: 'Critical', tone: 'danger' },
}

// biome-ignore format: a disposition a line
export const DISPOSITION_OPTIONS: readonly { value: string; label: string; icon: IconName }[] = [
  { value: 'RELEASED_NO_CONDITION', label: 'Released — no public-health concern', icon: 'check' },
  { value: 'RELEASED_UNDER_FOLLOWUP', label: 'Released — under public-health follow-up', icon: 'clock' },
  { value: 'REFERRED_HEALTH_FACILITY', label: 'Referred to health facility', icon: 'arrowRight' },
  { value: 'ISOLATED_ADMITTED', label: 'Isolated / admitted for case management', icon: 'bed' },
  { value: 'RETURN_TO_ORIGIN', label: 'Traveller returning to their country', icon: 'arrowLeft' },
  { value: 'DECEASED_AT_POE', label: 'Deceased at point of entry', icon: 'blocked' },
]

/**
 * Turns an older disposition code into one of the values of DISPOSITION_OPTIONS. The value type is
 * a plain string, so the compiler does not notice when a target is renamed there: change both
 * together. Several old codes meet in one new code, for example QUARANTINED and ISOLATED both give
 * ISOLATED_ADMITTED, so the map cannot be read backwards. Current codes are not keys:
 * get('RETURN_TO_ORIGIN') gives undefined, which means that there is nothing to translate, not
 * that the code is invalid.
 */
export const LEGACY_DISPOSITION_MAP: ReadonlyMap<string, string> = new Map([
  ['RELEASED', 'RELEASED_NO_CONDITION'],
  ['DELAYED', 'RELEASED_UNDER_FOLLOWUP'],
  ['QUARANTINED', 'ISOLATED_ADMITTED'],
  ['ISOLATED', 'ISOLATED_ADMITTED'],
  ['REFERRED', 'REFERRED_HEALTH_FACILITY'],
  ['TRANSFERRED', 'REFERRED_HEALTH_FACILITY'],
  ['DENIED_BOARDING', 'REFERRED_HEALTH_FACILITY'],
  ['OTHER', 'RELEASED_UNDER_FOLLOWUP'],
])

/** In the order of the screen. */
export const ACTION_CATALOGUE = {
  CASE_INVESTIGATION: {
    label: 'Case investigation initiated',
    basis: 'IDSR §4 — immediate case investigation for priority conditions',
  },
  ISOLATION_PRECAUTIONS: {
    label: 'Isolation / infection prevention precautions applied',
    basis: 'WHO IPC guidance; IDSR immediate response',
  },
  SPECIMEN_COLLECTION: {
    label: 'Specimen collected for laboratory confirmation',
    basis: 'WHO case management; IDSR laboratory protocol',
  },
  REFERRAL_HEALTH_FACILITY: {
    label: 'Referred to health facility for further assessment or care',
    basis: 'IDSR case management; WHO POE standard',
  },
  CONTACT_TRACING_INITIATED: {
    label: 'Contact tracing initiated',
    basis: 'IDSR §5; WHO outbreak response',
  },
  IHR_NOTIFICATION_INITIATED: {
    label: 'District health office notified',
    basis:
      'POE → District escalation; District relays via PHEOC / National per IHR ladder (Articles 6 / 9)',
  },
  NO_ACTION_REQUIRED: {
    label: 'No public-health action required — traveller released',
    basis: 'IDSR non-priority presentation',
  },
}

/**
 * The union of the seven catalogue keys. Because it is derived, a new catalogue entry widens it by
 * itself, and removing or renaming one breaks the compilation of LEGACY_ACTION_MAP and of the
 * response tables wherever they still name it.
 */
export type ActionCode = keyof typeof ACTION_CATALOGUE

/**
 * Turns an older action code into a catalogue key; unlike the targets of the disposition map,
 * these are checked by the compiler. Five old codes meet in ISOLATION_PRECAUTIONS, so a record
 * that holds both MASK_GIVEN and PPE_USED yields the same action twice, and a caller that needs
 * each action once has to drop the repeats. The two legacy maps are not interchangeable:
 * 'ISOLATED' gives ISOLATION_PRECAUTIONS here but ISOLATED_ADMITTED as a disposition. A code that
 * is already current, such as CONTACT_TRACING_INITIATED, is not a key and gives undefined.
 */
export const LEGACY_ACTION_MAP: ReadonlyMap<string, ActionCode> = new Map([
  ['ISOLATED', 'ISOLATION_PRECAUTIONS'],
  ['MASK_GIVEN', 'ISOLATION_PRECAUTIONS'],
  ['PPE_USED', 'ISOLATION_PRECAUTIONS'],
  ['SEPARATE_INTERVIEW_ROOM', 'ISOLATION_PRECAUTIONS'],
  ['QUARANTINE_RECOMMENDED', 'ISOLATION_PRECAUTIONS'],
  ['REFERRED_CLINIC', 'REFERRAL_HEALTH_FACILITY'],
  ['REFERRED_HOSPITAL', 'REFERRAL_HEALTH_FACILITY'],
  ['SAMPLE_COLLECTED', 'SPECIMEN_COLLECTION'],
  ['ALLOWED_CONTINUE', 'NO_ACTION_REQUIRED'],
  ['ALERT_ISSUED', 'IHR_NOTIFICATION_INITIATED'],
  ['FOLLOWUP_SCHEDULED', 'CASE_INVESTIGATION'],
])

/**
 * The closing `as const` keeps each value as a literal type, and FollowupChannel is built from
 * that. Without it the values would widen to string and the type would accept any text.
 */
export const FOLLOWUP_CHANNELS = [
  { value: 'SMS', label: 'SMS' },
  { value: 'EMAIL', label: 'E-mail' },
] as const

/**
 * Indexing the tuple by number gives the union of its entries, and 'value' then picks 'SMS' |
 * 'EMAIL'. A channel added to the list joins the type without an edit here.
 */
export type FollowupChannel = (typeof FOLLOWUP_CHANNELS)[number]['value']

/** Of the wording that the traveller consents to. */
export const FOLLOWUP_CONSENT_VERSION = '2026-08-28'
