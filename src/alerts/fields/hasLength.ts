/** The least that explains anything. */
const REASON_LENGTH = 10

/** Blanks around a text do not count, though it is sent as typed. */
export const hasLength = (text: string, least = REASON_LENGTH) => text.trim().length >= least
