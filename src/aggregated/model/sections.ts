import { t } from '@/shell/language/translate'

/** In the order in which the categories are shown. */
const REPORT_SECTION_TITLES = new Map([
  ['CORE', 'Travellers'],
  ['GENDER', 'Travellers'],
  ['AGE', 'Age'],
  ['SYMPTOMS', 'Symptoms'],
  ['DISEASE', 'Suspected diseases'],
  ['OUTCOMES', 'What happened next'],
  ['TRAVEL', 'Travel'],
  ['CONVEYANCE', 'Aircraft, ships and vehicles'],
  ['ENVIRONMENT', 'Environment'],
  ['VACCINE', 'Vaccination'],
  ['LAB', 'Laboratory'],
  ['QUALITY', 'Report quality'],
  ['CUSTOM', 'Other'],
])

export const COLUMN_CATEGORIES = [...REPORT_SECTION_TITLES.keys()]

const MOST_COLUMNS_WITHOUT_SECTIONS = 8

interface Categorised {
  category: string
}

export function reportSectionTitle({ category }: Categorised) {
  return t(REPORT_SECTION_TITLES.get(category) ?? 'Other')
}

/** One section a title, as the columns first name them; a short report is one without a title. */
export function reportSections<Column extends Categorised>(columns: readonly Column[]) {
  if (columns.length <= MOST_COLUMNS_WITHOUT_SECTIONS) return [{ title: '', columns }]
  return [...new Set(columns.map(reportSectionTitle))].map(title => ({
    title,
    columns: columns.filter(column => reportSectionTitle(column) === title),
  }))
}

/** One group a category: the known ones in their order, then the others as they occur. */
export function groupByCategory<Column extends Categorised>(columns: readonly Column[]) {
  const categories = new Set([...COLUMN_CATEGORIES, ...columns.map(column => column.category)])
  return [...categories]
    .map(category => ({ category, columns: columns.filter(each => each.category === category) }))
    .filter(group => group.columns.length > 0)
}
