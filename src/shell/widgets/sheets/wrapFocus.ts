/** @english */
const STOPS = ':is(a[href], button, input, select, textarea, [role=listbox]):not(:disabled)'
/** @english */
const OUT_OF_REACH = '[inert] *, [role=option]'

/** For the Tab key: keeps the focus inside a dialog. False when the browser may move it as usual. */
export function wrapFocus({ target, shiftKey }: KeyboardEvent, dialog: HTMLElement | null) {
  const stops = [...(dialog?.querySelectorAll<HTMLElement>(STOPS) ?? [])].filter(
    stop => !stop.matches(OUT_OF_REACH),
  )
  const [first] = stops
  const last = stops.at(-1)
  const isAtStart = target instanceof Node && target.contains(first ?? null)
  const leaves = shiftKey ? isAtStart : target === last
  if (leaves) (shiftKey ? last : first)?.focus()
  return leaves
}
