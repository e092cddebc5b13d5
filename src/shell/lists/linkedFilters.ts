/**
 * Lets a link set some of a list's filters until the list is opened without it. `release` then gives
 * back what the link has changed; what the officer chose, before it or on top of it, stays. The fields
 * that stand `together` are one choice: half of a period would be another one.
 */
export function linkedFilters<Filters extends object>(
  filters: Filters,
  together: readonly (keyof Filters)[] = [],
) {
  let link: { before: Filters; set: Filters } | null = null

  /** The officer's own choices, without what a link has set. */
  function chosen(): Filters {
    const own = { ...filters }
    if (!link) return own
    const { before, set } = link
    const isUntouched = (name: keyof Filters) => filters[name] === set[name]
    for (const name in set) {
      const choice = together.includes(name) ? together : [name]
      if (choice.every(isUntouched)) own[name] = before[name]
    }
    return own
  }

  function release() {
    if (link) Object.assign(filters, chosen())
    link = null
  }

  function narrow(asked: Partial<Filters>) {
    release()
    link = { before: { ...filters }, set: { ...filters, ...asked } }
    Object.assign(filters, asked)
  }

  return { chosen, narrow, release }
}
