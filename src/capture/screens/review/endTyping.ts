/** A tapped button does not take the focus on every phone, and an input counts only once it is left. */
export function endTyping({ currentTarget }: Event) {
  if (currentTarget instanceof HTMLElement) currentTarget.focus()
}
