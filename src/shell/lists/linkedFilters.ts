/**
 * Lets a link set some of a list's filters until the list is opened without it. `release` then gives
 * back what the link has changed; what the officer chose, before it or on top of it, stays.
 */
export function linkedFilters<Filters extends object>(filters: Filters) {
  let link: { before: Filters; set: Filters } | null = null

  function release() {
    if (!link) return
    const { before, set } = link
    for (const name in set) if (filters[name] === set[name]) filters[name] = before[name]
    link = null
  }

  function narrow(asked: Partial<Filters>) {
    release()
    link = { before: { ...filters }, set: { ...filters, ...asked } }
    Object.assign(filters, asked)
  }

  return { narrow, release }
}
