/*
 * Decides which screens the welcome page offers a user and what each one says is waiting. One
 * fixed table describes the screens; buildWelcomeTiles filters it by permission, works out the
 * badges from the counts and splits the result by role. The order of the table is the order on the
 * page, in both halves. Counts go through two small helpers, so that a count of 0 gives no badge.
 */
import { type Feature, hasPermission } from '@/records/access/permissions'
import type { Role } from '@/records/access/roles'
import type { SessionUser } from '@/records/access/session'
import { tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import type { WelcomeCounts } from './welcomeCounts'

/**
 * Both fields come together or not at all, so a badge is not left without its tone.
 */
interface TileBadge {
  badge: string
  badgeTone: Tone
}

interface TileTemplate {
  /**
   * SCREENER_TILES picks screens by this id, so renaming one here must be followed there.
   */
  id: string
  /**
   * Decides whether the user sees the tile at all; role_pin only moves a tile that has passed this
   * check.
   */
  perm: Feature
  /**
   * Has to match a path of the router, whatever the title says; capitals and odd spellings in the
   * table are part of it.
   */
  route: string
  title: string
  description: string
  icon: IconName
  /** The roles that come here for this screen before all others. */
  role_pin: readonly Role[]
  /**
   * Left out where nothing can wait. Null means that something could, but nothing does at present.
   */
  countBadge?: (counts: WelcomeCounts) => TileBadge | null
}

/**
 * The badge function is left out and its result spread in, so the view gets plain values and needs
 * no counts.
 */
export interface WelcomeTile extends Omit<TileTemplate, 'countBadge'>, Partial<TileBadge> {}

/** The registers are crossed: the routes bear the names of each other's records. */
const WELCOME_TILES: readonly TileTemplate[] = [
  {
    id: 'primary-capture',
    perm: 'screening.capture',
    route: '/PrimaryScreening',
    title: 'Primary Screening',
    description: 'Capture travellers — direction, temperature, symptoms, referrals.',
    icon: 'thermometer',
    role_pin: ['POE_PRIMARY', 'POE_ADMIN'],
  },
  {
    id: 'primary-records',
    perm: 'screening.records',
    route: '/secondary-screening/records',
    title: 'Primary Records',
    description: 'Your station register, filtered by day / symptom / sync status.',
    icon: 'document',
    role_pin: ['POE_PRIMARY', 'POE_ADMIN'],
  },
  {
    id: 'secondary-queue',
    perm: 'secondary.queue',
    route: '/NotificationsCenter',
    title: 'Secondary Queue',
    description: 'Referral queue from primary stations. Work criticals first.',
    icon: 'queue',
    role_pin: ['POE_SECONDARY'],
    // With 7 open of which 3 are critical this shows "3 CRIT"; once none is critical it shows "7".
    countBadge: counts => urgentFirst(counts.criticalReferrals, counts.openReferrals),
  },
  {
    id: 'secondary-records',
    perm: 'secondary.records',
    route: '/primary-screening/records',
    title: 'Case Records',
    description: 'Every full secondary case — disease screens, dispositions.',
    icon: 'clipboard',
    role_pin: ['POE_SECONDARY'],
    // The text is built even for 0, but waiting then drops it.
    countBadge: ({ activeCases: n }) => waiting(n, tf('{n} active', { n })),
  },
  {
    id: 'alerts-active',
    perm: 'alerts.active',
    route: '/alerts',
    title: 'Active Alerts',
    description: 'Current IHR-grade alerts visible in your scope.',
    icon: 'bell',
    role_pin: ['DISTRICT_SUPERVISOR', 'PHEOC_OFFICER', 'POE_ADMIN'],
    // The critical alerts hide the total: 5 open with 2 critical shows "2 CRIT".
    countBadge: counts => urgentFirst(counts.criticalAlerts, counts.openAlerts),
  },
  {
    id: 'alerts-mycases',
    perm: 'alerts.mycases',
    route: '/my-cases',
    title: 'My Cases',
    description: 'Your personal triage queue — ack, close, and escalate in one tap.',
    icon: 'person',
    role_pin: [
      'POE_SECONDARY',
      'POE_DATA_OFFICER',
      'POE_ADMIN',
      'DISTRICT_SUPERVISOR',
      'PHEOC_OFFICER',
      'NATIONAL_ADMIN',
    ],
    // Counts the same open alerts as Active Alerts does, but as a plain number: 5 open with 2
    // critical shows "5" here.
    countBadge: counts => waiting(counts.openAlerts),
  },
  {
    id: 'alerts-matrix',
    perm: 'alerts.matrix',
    route: '/alerts/matrix',
    title: 'IHR Matrix',
    description: 'WHO IHR Annex-2 reference — no PII, always available.',
    icon: 'globe',
    role_pin: [],
  },
  {
    id: 'intel-dashboard',
    perm: 'screening.intelligence',
    route: '/screening-dashboard',
    title: 'Screening Intelligence',
    description: 'Analytics across primary + secondary in your scope.',
    icon: 'pulse',
    role_pin: ['POE_DATA_OFFICER', 'POE_ADMIN', 'DISTRICT_SUPERVISOR', 'PHEOC_OFFICER'],
  },
  {
    id: 'aggregated-hub',
    perm: 'aggregated.reports',
    route: '/aggregated-data',
    title: 'Aggregated Reports',
    description: 'Submit published aggregate templates (daily, weekly, event).',
    icon: 'chart',
    role_pin: ['POE_DATA_OFFICER'],
  },
  {
    id: 'aggregated-history',
    perm: 'aggregated.history',
    route: '/aggregated-data/history',
    title: 'Report History',
    description: 'Every aggregated submission with status + revisions.',
    icon: 'clock',
    role_pin: [],
  },
  {
    id: 'admin-users',
    perm: 'admin.users',
    route: '/Users',
    title: 'User Management',
    description: 'Provision, deactivate, and scope users in your area.',
    icon: 'people',
    role_pin: ['POE_ADMIN', 'DISTRICT_SUPERVISOR', 'PHEOC_OFFICER'],
  },
  {
    id: 'admin-poe-contacts',
    perm: 'admin.poe-contacts',
    route: '/admin/poe-contacts',
    title: 'POE Contacts',
    description: 'Notification roster for your POE.',
    icon: 'mail',
    role_pin: ['POE_ADMIN'],
  },
  {
    id: 'admin-poes',
    perm: 'admin.poes',
    route: '/POEs',
    title: 'POE Registry',
    description: 'Manage points of entry across Kavelia.',
    icon: 'pin',
    role_pin: ['NATIONAL_ADMIN'],
  },
  {
    id: 'admin-agg-templates',
    perm: 'admin.aggregated.templates',
    route: '/admin/aggregated-templates',
    title: 'Aggregated Templates',
    description: 'Build and publish the aggregate forms field teams fill in.',
    icon: 'edit',
    role_pin: ['NATIONAL_ADMIN'],
  },
  {
    id: 'admin-agg-wizard',
    perm: 'admin.aggregated.wizard',
    route: '/admin/aggregated-wizard',
    title: 'Template Wizard',
    description: 'Design a new aggregated template step-by-step.',
    icon: 'plus',
    role_pin: [],
  },
  {
    id: 'admin-diseases',
    perm: 'admin.diseases',
    route: '/DiseaseInteligence',
    title: 'Disease Intelligence',
    description: 'Browse the full WHO/IHR disease catalogue powering triage.',
    icon: 'flask',
    role_pin: [],
  },
  {
    id: 'directory',
    perm: 'directory',
    route: '/directory',
    title: 'Staff Directory',
    description: 'Reach anyone in your scope — one tap to call.',
    icon: 'phone',
    role_pin: [],
  },
  {
    id: 'sync',
    perm: 'sync',
    route: '/sync',
    title: 'Sending records',
    description: 'Queue · history · failed retries — push on tap.',
    icon: 'cloud',
    role_pin: [],
    // This is the total that the home page last heard of, not the count that the phone makes
    // itself.
    countBadge: counts => waiting(counts.pending),
  },
  {
    id: 'profile',
    perm: 'profile',
    route: '/profile',
    title: 'My Profile',
    description: 'Your account, POE assignment and permissions.',
    icon: 'person',
    role_pin: [],
  },
  {
    id: 'settings',
    perm: 'settings',
    route: '/settings',
    title: 'Settings',
    description: 'Capabilities, lock, haptics, and sync preferences.',
    icon: 'settings',
    role_pin: [],
  },
  {
    id: 'capabilities',
    perm: 'capabilities-help',
    route: '/capabilities-help',
    title: 'Capabilities & Help',
    description: 'Everything this device can do, with live probes + tours.',
    icon: 'help',
    role_pin: [],
  },
]

/**
 * The badge text defaults to the bare number; a caller that passes its own words still leaves the
 * check for 0 to this function.
 */
function waiting(count: number, badge = String(count)): TileBadge | null {
  if (count <= 0) return null
  return { badge, badgeTone: 'warning' }
}

/**
 * Critical work is shown alone in the danger tone, without the total. Only when there is none does
 * the open count appear, in the warning tone, and with neither there is no badge.
 */
function urgentFirst(critical: number, open: number): TileBadge | null {
  if (critical <= 0) return waiting(open)
  return { badge: tf('{n} CRIT', { n: critical }), badgeTone: 'danger' }
}

/** All that a screener is offered here: the desk's own screens open from the home page. */
const SCREENER_TILES = ['alerts-active', 'alerts-matrix']

/** The screens that a user may open, those that matter most to the role apart. */
export function buildWelcomeTiles(user: SessionUser, counts: WelcomeCounts) {
  // Permission comes first, so the screener's short list can narrow what the role may open but not
  // widen it. Spreading a null or missing badge adds no fields, which leaves such a tile without
  // one.
  const tiles = WELCOME_TILES.filter(({ perm }) => hasPermission(perm, user))
    .filter(({ id }) => user.role_key !== 'SCREENER' || SCREENER_TILES.includes(id))
    .map(({ countBadge, ...tile }): WelcomeTile => ({ ...tile, ...countBadge?.(counts) }))
  // A user whose role is missing or unknown matches no pin, so all permitted tiles land among the
  // others.
  const isPinned = ({ role_pin }: WelcomeTile) => role_pin.some(role => role === user.role_key)
  // The two filters are exact opposites: each tile lands in one list, and neither changes the
  // order.
  return { pinned: tiles.filter(isPinned), others: tiles.filter(tile => !isPinned(tile)) }
}
