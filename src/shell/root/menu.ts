/*
 * Holds the application's menu as one fixed table and cuts it down to what a given user may open.
 * Entries name the permission they need, and menuFor drops those that the user lacks, then the
 * groups that this leaves empty. The order of the table is kept throughout. The search for screens
 * is given the same filtered groups, so it offers nothing that the menu withholds.
 */
import { type Feature, hasPermission } from '@/records/access/permissions'
import type { AuthSession } from '@/records/access/session'
import type { IconName } from '@/shell/widgets/icons'

/**
 * What the menu and the search get to know of an entry; the conditions for showing it are kept
 * apart in MenuEntry.
 */
export interface MenuItem {
  /**
   * Has to be unique across all groups, not just within its own, because the tests flatten the
   * groups and tell items apart by it.
   */
  id: string
  /**
   * English text; nothing in this module translates it.
   */
  label: string
  /** What one finds there: for the tooltip, screen readers and the search. */
  sub: string
  icon: IconName
  /**
   * The path as the router knows it, capitals included. It is a plain string here, so a path that
   * matches no route goes unnoticed by the type check.
   */
  route: string
  /**
   * For items whose label alone says too little when read out: "Primary screening" becomes
   * "Primary screening — capture a traveller".
   */
  ariaLabel?: string
  /** Lets a guided tour point at the item. */
  anchorId?: string
}

export interface MenuGroup {
  /**
   * Whether a group is closed is stored on the phone under this id, for each user. With a new id,
   * a group that someone had closed would show up open again.
   */
  id: string
  /** Groups without a title always show their items. */
  title?: string
  items: MenuItem[]
}

/**
 * An entry of the table below, with the conditions for showing it. The result of menuFor is typed
 * without them, though the objects still carry them.
 */
interface MenuEntry extends MenuItem {
  /**
   * The permission that the item needs. Without one the item is there for everybody, even when
   * nobody is signed in, so leave it out only for screens that are open to all roles.
   */
  feature?: Feature
  /** Screeners go without the welcome guide. */
  notForScreeners?: boolean
}

/**
 * The order here is the order on the screen, and an empty search lists its hits in it too.
 * "administer" is also named in collapsedGroups.ts, which starts with that group closed for roles
 * beginning with "POE_", so the two have to change together. App settings need no permission: that
 * group is therefore never left out, and an officer at the border finds this single item in it.
 */
const MENU: readonly (MenuGroup & { items: MenuEntry[] })[] = [
  {
    id: 'top',
    items: [
      {
        id: 'welcome',
        label: 'Welcome briefing',
        sub: 'Role-aware guide · what you can do',
        icon: 'star',
        route: '/welcome',
        notForScreeners: true,
      },
      {
        id: 'dashboard',
        label: 'Home',
        sub: 'Operational summary · sync status',
        icon: 'home',
        route: '/home',
      },
      {
        id: 'sync-centre',
        label: 'Sending records',
        sub: 'What has been sent and what is still on this phone',
        icon: 'cloud',
        route: '/sync',
      },
    ],
  },
  {
    id: 'capture',
    title: 'Capture',
    items: [
      {
        id: 'primary-new',
        label: 'Primary screening',
        sub: 'Capture traveller · temperature · symptoms',
        icon: 'thermometer',
        route: '/PrimaryScreening',
        feature: 'screening.capture',
        ariaLabel: 'Primary screening — capture a traveller',
      },
      {
        id: 'self-screen-scan',
        label: 'Scan health pass',
        sub: 'Verify a traveller QR pass · ISSUED / USED / REVOKED',
        icon: 'scan',
        route: '/self-screening/scan',
        feature: 'self.screening.view',
      },
      {
        id: 'secondary-queue',
        label: 'Secondary queue',
        sub: 'Open referrals · pick up a case',
        icon: 'queue',
        route: '/NotificationsCenter',
        feature: 'secondary.queue',
      },
      {
        id: 'followup-queue',
        label: 'Follow-up queue',
        sub: 'Daily check-ins · silent travellers · record outcome',
        icon: 'calendar',
        route: '/FollowUpQueue',
        feature: 'followup.queue',
      },
    ],
  },
  {
    id: 'review',
    title: 'Review',
    items: [
      {
        id: 'alerts-mycases',
        label: 'My cases',
        sub: 'Quick triage · acknowledge · close',
        icon: 'person',
        route: '/my-cases',
        feature: 'alerts.mycases',
      },
      {
        id: 'alerts-active',
        label: 'Active alerts',
        sub: 'Open · acknowledge · escalate · route',
        icon: 'bell',
        route: '/alerts',
        feature: 'alerts.active',
      },
      {
        id: 'secondary-records',
        label: 'Case records',
        sub: 'All secondary cases · clinical findings · disposition',
        icon: 'clipboard',
        route: '/primary-screening/records',
        feature: 'screening.records',
      },
      {
        id: 'primary-records',
        label: 'Primary records',
        sub: 'Every primary screening · search · filter · sync state',
        icon: 'document',
        route: '/secondary-screening/records',
        feature: 'secondary.records',
      },
      {
        id: 'self-screening',
        label: 'Self-screenings',
        sub: 'Traveller submissions · risk · health-pass status',
        icon: 'phone',
        route: '/self-screening',
        feature: 'self.screening.view',
      },
    ],
  },
  {
    id: 'analyse',
    title: 'Analyse',
    items: [
      {
        id: 'screening-dashboard',
        label: 'Screening intelligence',
        sub: 'Surveillance · trends · referral funnel · AI signals',
        icon: 'pulse',
        route: '/screening-dashboard',
        feature: 'screening.intelligence',
      },
      {
        id: 'primary-report',
        label: 'Primary report',
        sub: 'Stats · trends · symptom mix · PDF export',
        icon: 'chart',
        route: '/primary-screening/report',
        feature: 'screening.records',
      },
      {
        id: 'secondary-report',
        label: 'Secondary report',
        sub: 'Risk distribution · disposition · syndromes · PDF',
        icon: 'chart',
        route: '/secondary-screening/report',
        feature: 'secondary.records',
      },
      {
        id: 'agg-hub',
        label: 'Aggregated reports',
        sub: 'Browse & submit · daily · weekly · ad-hoc',
        icon: 'document',
        route: '/aggregated-data',
        feature: 'aggregated.reports',
      },
      {
        id: 'agg-history',
        label: 'Submission history',
        sub: 'Past reports · details · sync state',
        icon: 'clock',
        route: '/aggregated-data/history',
        feature: 'aggregated.history',
      },
    ],
  },
  {
    id: 'administer',
    title: 'Administer',
    items: [
      {
        id: 'poe-management-create-poe',
        label: 'Points of entry',
        sub: 'Add · edit · assign district & PHEOC · set status',
        icon: 'pin',
        route: '/POEs',
        feature: 'admin.poes',
      },
      {
        id: 'disease-management',
        label: 'Tracked diseases',
        sub: 'Diseases the system screens for',
        icon: 'flask',
        route: '/DiseaseInteligence',
        feature: 'admin.diseases',
      },
      {
        id: 'user-management-create-user',
        label: 'Users',
        sub: 'Create · assign role · activate / deactivate',
        icon: 'people',
        route: '/Users',
        feature: 'admin.users',
      },
      {
        id: 'agg-wizard',
        label: 'New report template',
        sub: '5-step wizard · publish to all POEs',
        icon: 'plus',
        route: '/admin/aggregated-wizard',
        feature: 'admin.aggregated.wizard',
      },
      {
        id: 'agg-template',
        label: 'Report templates',
        sub: 'Edit columns · retire · version',
        icon: 'edit',
        route: '/admin/aggregated-templates',
        feature: 'admin.aggregated.templates',
      },
      {
        id: 'agg-contacts',
        label: 'Notification contacts',
        sub: 'POE escalation · email recipients',
        icon: 'mail',
        route: '/admin/poe-contacts',
        feature: 'admin.poe-contacts',
      },
      {
        id: 'app-settings',
        label: 'App settings',
        sub: 'Profile · sync · staff directory · preferences · help',
        icon: 'settings',
        route: '/settings',
        anchorId: 'tour-anchor-settings',
      },
    ],
  },
]

/** What a user finds in the menu; groups with nothing for them are left out. */
export function menuFor(user: AuthSession | null): MenuGroup[] {
  // Both conditions must hold. The permission is only asked for where an entry names a feature, so
  // Home passes for a missing user as well. The second condition is tied to the exact role
  // "SCREENER": a screener loses the welcome guide but keeps the other two items at the top, while
  // a missing user has no role and keeps all three.
  const isShown = ({ feature, notForScreeners }: MenuEntry) =>
    (!feature || hasPermission(feature, user)) &&
    !(notForScreeners && user?.role_key === 'SCREENER')
  // Items are filtered before groups, since a group can only be found empty afterwards: a user
  // with none of the permissions under "Analyse" does not see its title either. Groups and lists
  // are made anew and the table stays whole for the next user, but the items themselves are shared
  // with it, so callers must not change them.
  return MENU.map(group => ({ ...group, items: group.items.filter(isShown) })).filter(
    group => group.items.length > 0,
  )
}
