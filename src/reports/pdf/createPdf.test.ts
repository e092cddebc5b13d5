/*
 * Builds small PDFs through createPdf and reads them back: layout is checked by where the cursor
 * stands, wording by the strings found in the written file. The link's click is replaced, so a
 * save ends in the list of downloads, which is made anew before each test.
 */
import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { CAPABILITY_KEYS, setEnabled } from '@/shell/capabilities'
import { createPdf, type PdfReportBuilder } from './createPdf'
import { toPdfText } from './pdfText'
import { catchDownloads } from './testing'

let downloads: ReturnType<typeof catchDownloads>
beforeEach(() => {
  downloads = catchDownloads()
})

/**
 * Saving also draws the footers, so a builder should pass through here once; a second save would
 * print them again over the first.
 */
async function pagesOf(pdf: PdfReportBuilder) {
  pdf.save('report.pdf')
  return (await downloads.at(-1)?.pages()) ?? []
}

// In the fourth case ≮ is not in the folding list and is no letter, so it is dropped whole; split
// by NFD it would leave a bare "<", the opposite meaning.
test.each([
  ['Fever ≥ 38.0 °C', 'Fever >= 38.0 deg C'],
  ['Daily volume — last 14 days', 'Daily volume - last 14 days'],
  ['José Araújo, Côte d’Ivoire', "Jose Araujo, Cote d'Ivoire"],
  ['a ≠ b ≮ c \u2714 Ω😀\u007f', 'a != b  c OK '],
  [null, ''],
])('%s prints as "%s"', (text, printed) => {
  expect(toPdfText(text)).toBe(printed)
})

test('the head names scope and officer, and falls back without them', async () => {
  const named = await createPdf({
    title: 'Primary report',
    scope: { level: 'NATIONAL', label: 'All POEs' },
    officer: { name: 'Inês', role: 'NATIONAL_ADMIN' },
    filters: Array.from({ length: 7 }, (_, n) => ['Filter', n] as const),
  })
  // The context box begins at 130 and takes 78 + 12, which gives 220. Seven filters in three
  // columns make three rows: 26 + 3 × 14 + 14 = 82 more.
  expect(named.cursor()).toBe(302)
  expect((await pagesOf(named))[0]).toEqual(
    expect.arrayContaining([
      'NATIONAL VIEW - all POEs - All POEs',
      'Ines - NATIONAL_ADMIN',
      'Ines (NATIONAL_ADMIN)',
      'Filter: 0',
      'Primary report - All POEs',
    ]),
  )

  const bare = await createPdf()
  expect(bare.cursor()).toBe(220)
  expect((await pagesOf(bare))[0]).toEqual(
    expect.arrayContaining(['POE: N/A', 'ZUR Eveduzode system', 'Kavelia', 'Surveillance report']),
  )
})

test('blocks that do not fit go on on a new page, and the footers count the pages', async () => {
  const pdf = await createPdf()
  pdf.setCursor(700)
  pdf.kpiGrid([1, 2, 3, 4, 5, null].map(value => ({ label: 'Fever ≥ 38.0 °C', value })))
  // Cards 1 to 3 still fit at 700; the other three move to a new page, from its margin at 40 down
  // to 118.
  expect(pdf.cursor()).toBe(118)
  pdf.table([], { headers: ['Never drawn'] })
  pdf.table([['Fever', null]], { headers: ['Field', 'Value'] })
  pdf.barList([
    { label: 'None', value: 0, pct: 0 },
    { label: 'Some', value: 7 },
  ])
  pdf.setCursor(760)
  pdf.note('one\ntwo\nthree')

  const [first, second, third] = await pagesOf(pdf)
  expect(first?.slice(-4)).toEqual(['3', 'FEVER >= 38.0 deg C', 'Report', 'Page 1 of 3'])
  // The four strings skipped are the values 4 and 5 with their labels. The empty table has left no
  // header, and a bar without `pct` prints its value alone.
  expect(second?.slice(4).join('|')).toBe(
    '-|FEVER >= 38.0 deg C|FIELD|VALUE|Fever|-|None|0  (0%)|Some|7|one|two|Report|Page 2 of 3',
  )
  expect(third).toEqual(['three', 'Report', 'Page 3 of 3'])
})

test('a label of two lines keeps clear of the next bar', async () => {
  const pdf = await createPdf()
  const heightOf = (label: string) => {
    const top = pdf.cursor()
    pdf.barList([{ label, value: 1 }])
    return pdf.cursor() - top
  }
  expect(heightOf('SEVERE ACUTE RESPIRATORY INFECTION') - heightOf('NO SYNDROME')).toBe(11)
})

test('a chart that the writer refuses keeps its place, an empty one takes none', async () => {
  const pdf = await createPdf()
  const toDataURL = () => 'data:image/png;base64,AAAA'
  await pdf.embedChart({ width: 0, height: 0, toDataURL }, { caption: 'Empty' })
  expect(pdf.cursor()).toBe(220)
  await pdf.embedChart({ width: 1000, height: 1000, toDataURL }, { caption: 'Daily volume' })
  // At the content width of 515 the square would be 515 high, so it is cut to 200. The failed
  // image still moves the cursor, and the caption adds 16.
  expect(pdf.cursor()).toBe(220 + 200 + 4 + 16)
})

test('a browser downloads the file; a phone that takes it in no way says so', async () => {
  const pdf = await createPdf({ title: 'Primary Screening Report' })
  expect(await pdf.saveOrShare()).toEqual({ shared: true, target: 'browser-download' })
  expect(downloads[0]?.name).toMatch(/^primary-screening-report-\d{13}\.pdf$/)

  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  setEnabled(CAPABILITY_KEYS.PDF_SHARE, false)
  URL.createObjectURL = () => {
    throw new Error('no memory')
  }
  await expect((await createPdf()).saveOrShare('a.pdf')).rejects.toThrow(
    'This device would not accept the file for saving or sharing.',
  )
})
