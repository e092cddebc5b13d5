/*
 * Checks the CSV file that a browser downloads, character by character, along with its name and
 * the returned result. Replacements for the object URL and for the click on the link catch the
 * file and its name, so nothing is really downloaded.
 */
import { expect, test, vi } from 'vitest'
import { type CsvColumn, exportListCsv } from './csv'

interface Row {
  name: string | null
  age?: number
}

const columns: CsvColumn<Row>[] = [
  { label: 'Name, full', value: 'name' },
  { label: 'Age', value: row => row.age },
]

// An age of 0 is written as 0, whereas a null name or a missing age leaves its field empty.
// Without rows, the header is followed by one blank line.
test.each<[string, Row[], string]>([
  [
    'quotes what would break a line or a column',
    [{ name: 'Mwale "Jo"', age: 0 }, { name: 'a\nb' }, { name: 'c\rd' }, { name: null }],
    '\uFEFF"Name, full",Age\n"Mwale ""Jo""",0\n"a\nb",\nc\rd,\n,\n',
  ],
  ['keeps an empty line without rows', [], '\uFEFF"Name, full",Age\n\n'],
])('the file %s', async (_, rows, text) => {
  const files: Blob[] = []
  const names: string[] = []
  URL.createObjectURL = file => {
    if (file instanceof Blob) files.push(file)
    return 'blob:1'
  }
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    names.push(this.download)
  })
  const result = await exportListCsv(rows, columns, 'cases 1.csv')
  expect(result).toEqual({ shared: true, target: 'browser-download', rows: rows.length })
  expect(names).toEqual(['cases 1.csv'])
  expect(await readText(files[0])).toBe(text)
})

/** The bytes as they are, because decoding would drop the mark at the start. */
function readText(file: Blob | undefined) {
  return new Promise(resolve => {
    const reader = new FileReader()
    reader.onload = () => {
      // Despite its name, `ignoreBOM: true` keeps the mark in the decoded text.
      const decoder = new TextDecoder('utf-8', { ignoreBOM: true })
      resolve(reader.result instanceof ArrayBuffer ? decoder.decode(reader.result) : null)
    }
    if (file) reader.readAsArrayBuffer(file)
  })
}
