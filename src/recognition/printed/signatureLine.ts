/** What stands behind HOLDER where no name does: the holder signs there. */
export const isSignatureLine = (text: string) => /^SIGN(?:ATURE)?\b/i.test(text)
