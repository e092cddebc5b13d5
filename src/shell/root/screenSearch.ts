import { t } from '@/shell/language/translate'
import { matchesSearch } from '@/shell/lists/matchesSearch'
import type { MenuGroup } from './menu'

const MAX_HITS = 8

export interface ScreenHit {
  id: string
  label: string
  group: string
  route: string
}

/** The first screens of the menu whose name or description holds the query, in menu order. */
export function findScreens(menu: readonly MenuGroup[], query: string): ScreenHit[] {
  return menu
    .flatMap(({ title, items }) => items.map(item => ({ ...item, group: title ?? '' })))
    .filter(({ label, sub }) => matchesSearch(query, [`${t(label)} ${t(sub)}`]))
    .slice(0, MAX_HITS)
}
