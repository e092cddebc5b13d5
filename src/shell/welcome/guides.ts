import type { Router } from 'vue-router'
import { hasPermission } from '@/records/access/permissions'
import type { SessionUser } from '@/records/access/session'
import type { HelpDocument } from '@/shell/help/helpMarkdown'
import type { IconName } from '@/shell/widgets/icons'

const MAX_GUIDES = 6
/** A new screen needs a moment until its parts stand where they stay. */
const SETTLE_MS = 350

/** The emoji of our own guides in the product's drawing, the same on every phone. */
const DRAWN_EMOJI = new Map<string, IconName>([
  ['📘', 'document'],
  ['🚨', 'bell'],
  ['🧭', 'help'],
  ['🩺', 'thermometer'],
  ['📋', 'queue'],
  ['📑', 'chart'],
  ['🔄', 'cloud'],
])

export interface WelcomeGuideEntry {
  emoji: string
  icon?: IconName
  title: string
  description: string
  /** A screen, and after "#" the part of it to show. */
  route?: string
}

/** The guides of a help document that are meant for this user. */
export function guidesFor({ sections }: HelpDocument, user: SessionUser): WelcomeGuideEntry[] {
  return sections
    .filter(({ meta }) => isMeantFor(user, meta))
    .slice(0, MAX_GUIDES)
    .map(({ title, description, meta }) => {
      const emoji = meta.get('emoji') ?? '📘'
      return { emoji, icon: DRAWN_EMOJI.get(emoji), title, description, route: meta.get('route') }
    })
}

function isMeantFor(user: SessionUser, meta: Map<string, string>) {
  const [only, not, perm] = ['only', 'not', 'perm'].map(key => meta.get(key))
  if (only && only !== user.role_key) return false
  if (not && not === user.role_key) return false
  return !perm || hasPermission(perm, user)
}

export async function openGuide(router: Router, route: string) {
  const [path = '', part] = route.split('#', 2)
  await router.push(path)
  if (!part) return
  const showPart = () =>
    document.getElementById(part)?.scrollIntoView({ behavior: 'smooth', block: 'start' })
  setTimeout(showPart, SETTLE_MS)
}
