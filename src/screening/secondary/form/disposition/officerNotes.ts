/** In characters, as the server stores them. */
export const MOST_OFFICER_NOTES = 5000

/** The reason for disagreeing with a non-case ends the notes; where room is short, they give way. */
export function notesToFile(notes: string, objection: string): string {
  const reason = objection.replace(/\s+/g, ' ').trim()
  if (!reason) return notes
  const lastLine = `Non-case overridden: ${reason}`.slice(0, MOST_OFFICER_NOTES)
  const room = Math.max(0, MOST_OFFICER_NOTES - lastLine.length - 1)
  return [notes.slice(0, room), lastLine].filter(Boolean).join('\n')
}
