export interface SelectSheetOption {
  value: unknown
  label: string
  disabled?: boolean
  /** The heading under which it stands while nothing is searched. */
  group?: string
  /** The leading row that only asks the user to choose. */
  placeholder?: boolean
}

export interface SheetMatch {
  option: SelectSheetOption
  /** Where the option stands among all options. */
  index: number
}

export interface SheetSection {
  label?: string
  /** The place of the section's first row in the list of matches. */
  start: number
  rows: SheetMatch[]
}

export function collapseSpaces(text: string | null | undefined) {
  return (text ?? '').replace(/\s+/g, ' ').trim()
}

/** How texts are compared in a search: without accents, letter case and surplus blanks. */
export function normalizeSearchText(text: string | null | undefined) {
  const withoutMarks = (text ?? '').normalize('NFD').replace(/[\u0300-\u036f]/g, '')
  return collapseSpaces(withoutMarks.toLowerCase())
}

/**
 * The options that hold every word of the query in their label or value, those whose label starts
 * with the first word before those that have it at the start of a later word, and these before the
 * others.
 */
export function filterSheetOptions(options: SelectSheetOption[], query: string): SheetMatch[] {
  const matches = options.map((option, index) => ({ option, index }))
  const terms = normalizeSearchText(query).split(' ').filter(Boolean)
  const [first] = terms
  if (!first) return matches

  const tiers: [SheetMatch[], SheetMatch[], SheetMatch[]] = [[], [], []]
  for (const match of matches) {
    const { label, value, placeholder } = match.option
    const name = normalizeSearchText(label)
    const code = ['string', 'number'].includes(typeof value) ? normalizeSearchText(`${value}`) : ''
    if (placeholder || !terms.every(term => `${name} ${code}`.includes(term))) continue
    tiers[name.startsWith(first) ? 0 : name.includes(` ${first}`) ? 1 : 2].push(match)
  }
  return tiers.flat()
}

/** Runs of rows under one heading; a search shows them all in one list without headings. */
export function sheetSections(matches: SheetMatch[], query: string): SheetSection[] {
  if (query.trim()) return matches.length ? [{ start: 0, rows: matches }] : []
  const sections: SheetSection[] = []
  for (const [position, match] of matches.entries()) {
    const section = sections.at(-1)
    if (section && section.label === match.option.group) section.rows.push(match)
    else sections.push({ label: match.option.group, start: position, rows: [match] })
  }
  return sections
}
