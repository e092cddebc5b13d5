/** Longer than a double tap takes, shorter than reading a question. */
export const UNREAD_MS = 400

/**
 * For a moment no finger and no mouse reaches anything, so that the second half of a double tap
 * answers no question that nobody has read, and presses nothing that lay beneath the answered one.
 * Keys and scripts go on as ever.
 */
export function ignoreTaps() {
  const pane = document.createElement('div')
  pane.className = 'tap-pane'
  document.body.append(pane)
  setTimeout(() => pane.remove(), UNREAD_MS)
}
