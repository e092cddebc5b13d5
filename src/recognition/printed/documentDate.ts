export const MONTH_ABBREVIATIONS = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ')

/** 05 Mar 1990, with "??" for a part that the document leaves out. */
export function formatDocumentDate(iso: string | null | undefined): string {
  if (!iso) return '—'
  const [year, month, day] = iso.split('-')
  if (!year) return iso
  const monthName = MONTH_ABBREVIATIONS[Number(month) - 1] ?? '??'
  return `${!day || day === '00' ? '??' : day} ${monthName} ${year}`
}
