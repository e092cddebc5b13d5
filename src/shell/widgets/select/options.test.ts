// @vitest-environment node
import { expect, test } from 'vitest'
import { filterSheetOptions, type SelectSheetOption, sheetSections } from './options'

/**
 * The value repeats the label unless `more`, spread last, replaces it.
 */
const option = (label: string, more: Partial<SelectSheetOption> = {}) => ({
  value: label,
  label,
  ...more,
})

const OPTIONS = [
  option('— Country —', { placeholder: true, value: '' }),
  option('Renewal Centre'),
  option('Papua New Guinea'),
  option('New Zealand'),
  option('São Tomé and Príncipe', { value: 'ST' }),
  option('South Africa'),
  option('South Sudan', { disabled: true }),
]

const found = (query: string) => filterSheetOptions(OPTIONS, query).map(match => match.option.label)

// For "new", New Zealand starts with it, Papua New Guinea has it at a later word and Renewal
// Centre only inside one, hence the order. "st" is found through the value ST alone, and "country"
// fits just the placeholder, which a search leaves out.
test.each([
  ['new', ['New Zealand', 'Papua New Guinea', 'Renewal Centre']],
  [' SAO  tome', ['São Tomé and Príncipe']],
  ['st', ['São Tomé and Príncipe']],
  ['south af', ['South Africa']],
  ['country', []],
  ['south', ['South Africa', 'South Sudan']],
])('the query "%s" finds %j', (query, labels) => {
  expect(found(query)).toEqual(labels)
})

test('headings stand only while nothing is searched', () => {
  const groups = ['Near', 'Near', undefined, 'Near']
  const matches = filterSheetOptions(
    groups.map((group, n) => option(`Place ${n}`, { group })),
    '',
  )
  const shape = (query: string) =>
    sheetSections(matches, query).map(({ label, start, rows }) => [label, start, rows.length])
  // A blank query counts as none. The row without a group parts the "Near" rows into two runs,
  // starting at 0 and 3.
  expect(shape(' ')).toEqual([
    ['Near', 0, 2],
    [undefined, 2, 1],
    ['Near', 3, 1],
  ])
  expect(shape('place')).toEqual([[undefined, 0, 4]])
})
