/** Makes dates of the given years as YYYY-MM-DD, and null of a day that no calendar has. */
function realDatesOf(firstYear: number, lastYear: number) {
  return (year: number, month: number, day: number): string | null => {
    if (year < firstYear || year > lastYear) return null
    const date = new Date(Date.UTC(year, month - 1, day))
    const isReal =
      date.getUTCFullYear() === year &&
      date.getUTCMonth() === month - 1 &&
      date.getUTCDate() === day
    return isReal ? date.toISOString().slice(0, 10) : null
  }
}

/** A date inside an identity number: some registers reach back to 1800. */
export const calendarDate = realDatesOf(1800, 2199)

/** A date on a document in use. */
export const isoDateFromParts = realDatesOf(1900, 2100)
