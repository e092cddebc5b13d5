/*
 * Puts a user and a moment into the words that head the welcome screen: role, purpose, greeting
 * and date. The role key picks a row of texts, and a key outside the table gets the texts for an
 * incomplete profile. Texts are kept in English and translated when asked for, with place and name
 * filled in at that point. Nothing is stored between calls.
 */
import { isRole, type Role, userScope } from '@/records/access/roles'
import type { SessionUser } from '@/records/access/session'
import { t, tf } from '@/shell/language/translate'

interface RoleTexts {
  name: string
  /** What the user is here for, and where. */
  lead: (user: SessionUser) => string
  sub: string
}

/**
 * The post and the full stop are added after translation, so the words must come without them.
 * With a post: "Secondary screening desk · Northgate Land Post."; without one: "Secondary
 * screening desk."
 */
const atPost = (words: string) => (user: SessionUser) =>
  `${t(words)}${user.poe_code ? ` · ${user.poe_code}` : ''}.`

const CAPTURE_EVERYONE =
  'Capture every arriving, departing and transiting traveller. Fever + any symptom → refer.'

/**
 * Keyed by Role, so a role added to that type does not compile until it has its texts here.
 */
const ROLE_TEXTS: Record<Role, RoleTexts> = {
  NATIONAL_ADMIN: {
    name: 'National Admin',
    lead: () => t('National oversight is active.'),
    sub: 'You see everything country-wide. Use the admin panel for configuration.',
  },
  PHEOC_OFFICER: {
    name: 'PHEOC Officer',
    // Must be a function, since place and language are known only once there is a user to address.
    lead: user =>
      tf('PHEOC command centre — {place} at a glance.', {
        place: userScope(user).code ?? t('your province'),
      }),
    sub: 'Your region is visible end-to-end. Escalate to national when thresholds trigger.',
  },
  DISTRICT_SUPERVISOR: {
    name: 'District Supervisor',
    lead: user =>
      tf('District supervision — {place}.', { place: userScope(user).code ?? t('your district') }),
    sub: 'Watch alerts across your district. Intelligence and history are one tap away.',
  },
  POE_ADMIN: {
    name: 'POE Administrator',
    lead: atPost('POE administration'),
    sub: 'You manage this POE — users, contacts, and the operational picture.',
  },
  POE_PRIMARY: {
    name: 'Primary Screener',
    lead: atPost('Primary screening station ready'),
    sub: CAPTURE_EVERYONE,
  },
  POE_SECONDARY: {
    name: 'Secondary Officer',
    lead: atPost('Secondary screening desk'),
    sub: 'Work the referral queue. Elevated referrals first. Every case creates an IHR-ready record.',
  },
  POE_DATA_OFFICER: {
    name: 'Data Officer',
    lead: atPost('Data officer — aggregated reporting'),
    sub: 'Submit aggregated reports on schedule. Overdue templates block compliance.',
  },
  SCREENER: {
    name: 'Screener',
    lead: atPost('Screening station ready'),
    sub: CAPTURE_EVERYONE,
  },
}

const NO_ROLE: Omit<RoleTexts, 'name'> = {
  lead: () => t('Profile incomplete — your account has no role assigned.'),
  sub: 'Sign out and back in to refresh your session, or contact your administrator if this persists.',
}

/** The user's role, and in two sentences what it is for. */
export interface Briefing {
  role: string
  lead: string
  sub: string
}

export function briefingFor(user: SessionUser): Briefing {
  const { lead, sub } = isRole(user.role_key) ? ROLE_TEXTS[user.role_key] : NO_ROLE
  return { role: roleName(user.role_key), lead: lead(user), sub: t(sub) }
}

/** A role that the application does not know keeps the server's word for it. */
function roleName(roleKey: SessionUser['role_key']): string {
  // A missing or empty key becomes "Officer"; an unknown one such as BORDER_GUARD becomes "Border
  // Guard".
  const key = roleKey?.toUpperCase()
  if (!key) return t('Officer')
  if (isRole(key)) return t(ROLE_TEXTS[key].name)
  return key
    .split('_')
    .map(word => word.slice(0, 1) + word.slice(1).toLowerCase())
    .join(' ')
}

/** The greeting before an hour of the day; after the last it is night again. */
const GREETINGS: [beforeHour: number, words: string][] = [
  [5, 'Good night, {name}'],
  [12, 'Good morning, {name}'],
  [17, 'Good afternoon, {name}'],
  [21, 'Good evening, {name}'],
]

export function greeting({ full_name, name, username }: SessionUser, at: Date): string {
  // The first row whose hour lies above the current one wins, so the rows must stay in ascending
  // order. 12:00 is already afternoon, and from 21:00 no row matches.
  const words =
    GREETINGS.find(([beforeHour]) => at.getHours() < beforeHour)?.[1] ?? 'Good night, {name}'
  // Uses || so that empty names are passed over as well as missing ones. Splitting an empty text
  // still gives one empty word, which then becomes "Officer".
  const [firstName] = (full_name || name || username || '').trim().split(/\s+/)
  return tf(words, { name: firstName || t('Officer') })
}

/** The day as a headline, in the language of the phone. */
export function longDate(day: Date): string {
  return day.toLocaleDateString([], { weekday: 'long', day: 'numeric', month: 'short' })
}
