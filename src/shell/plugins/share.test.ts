/*
 * Drives sharePdf and handOverPdf through the native share sheet, the browser's share and the
 * download. Fake Capacitor plugins read their behaviour from one shared `phone` object, which the
 * tests switch between success, a refused Documents folder and a closed sheet. The sandboxes in
 * share.ts are module state and outlive a single test, so changing the platform takes a fresh
 * import.
 */
import { Capacitor } from '@capacitor/core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CAPABILITY_KEYS, setEnabled } from '../capabilities'
import { handOverPdf, sharePdf } from './share'

/**
 * vi.mock factories are lifted above the imports, so the state they use has to be lifted too.
 */
const phone = vi.hoisted(() => ({
  files: new Map<string, string>(),
  shared: [] as object[],
  closesSheet: false,
  /** As Android 10 and older, which asks for a right that the application does not declare. */
  refusesDocuments: false,
}))

vi.mock('@capacitor/filesystem', () => ({
  Directory: { Documents: 'DOCUMENTS', Cache: 'CACHE' },
  Filesystem: {
    async writeFile({ path, data, directory }: Record<'path' | 'data' | 'directory', string>) {
      if (phone.refusesDocuments && directory === 'DOCUMENTS') {
        throw new Error('Unable to do file operation, user denied permission request.')
      }
      phone.files.set(path, data)
      return { uri: `file:///${directory.toLowerCase()}/${path}` }
    },
  },
}))
vi.mock('@capacitor/share', () => ({
  Share: {
    async share(options: object) {
      if (phone.closesSheet) throw new Error('Share canceled')
      phone.shared.push(options)
    },
  },
}))

const csv = new Blob(['a,é\n'], { type: 'text/csv;charset=utf-8' })

beforeEach(() => {
  localStorage.clear()
  // Object.assign changes the object in place, since the fakes hold a reference to it; `files` is
  // left as it was.
  Object.assign(phone, { shared: [], closesSheet: false, refusesDocuments: false })
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
})
afterEach(() => {
  Reflect.deleteProperty(navigator, 'share')
})

test('a phone keeps the file and opens its share sheet', async () => {
  const filename = 'Report 2026/01 (final).pdf'
  // Each run of other characters becomes one underscore: the space, the slash, the pair ` (` and
  // the `)` give four.
  const uri = 'file:///documents/Report_2026_01_final_.pdf'
  expect(await sharePdf(csv, { filename })).toEqual({ shared: true, target: 'native', uri })
  // atob gives one character per byte, so the two UTF-8 bytes of é appear as Ã©, which shows that
  // the data URL prefix was cut and the bytes kept.
  expect(atob(phone.files.get('Report_2026_01_final_.pdf') ?? '')).toBe('a,Ã©\n')
  expect(phone.shared).toMatchObject([{ files: [uri], dialogTitle: 'Share report' }])

  phone.closesSheet = true
  expect(await sharePdf(csv, { filename })).toMatchObject({ target: 'native-file-only' })
})

test('an older phone shares from its cache, and without that has nothing to show', async () => {
  phone.refusesDocuments = true
  const uri = 'file:///cache/report.pdf'
  expect(await sharePdf(csv)).toEqual({ shared: true, target: 'native', uri })
  phone.closesSheet = true
  // The copy in the cache does not count as kept, so with the sheet closed there is no file to
  // report, unlike in Documents.
  expect(await sharePdf(csv)).toEqual({ shared: false, reason: 'no-channel' })
})

test('a file that cannot be read is not shared, and nothing is thrown', async () => {
  // The throw happens inside the promise executor of toBase64, so it becomes a rejection that the
  // sandbox turns into its fallback.
  vi.spyOn(FileReader.prototype, 'readAsDataURL').mockImplementation(() => {
    throw new Error('no memory')
  })
  expect(await sharePdf(csv)).toEqual({ shared: false, reason: 'no-channel' })
})

test('a report that need not be kept is shared from the cache, and a failure is passed on', async () => {
  await handOverPdf(csv, 'week.pdf')
  expect(phone.shared.at(-1)).toEqual({
    title: 'week.pdf',
    files: ['file:///cache/week.pdf'],
    dialogTitle: 'Save or Share Report',
  })
  phone.closesSheet = true
  await expect(handOverPdf(csv, 'week.pdf')).rejects.toThrow('Share canceled')
})

test('with the switch off the browser shares the file with its own type', async () => {
  // This one switch gates both plugins, so nothing is written and navigator.share is next.
  setEnabled(CAPABILITY_KEYS.PDF_SHARE, false)
  const types: string[] = []
  const share = async ({ files = [] }: ShareData) => {
    types.push(...files.map(file => file.type))
  }
  Object.defineProperty(navigator, 'share', { value: share, configurable: true })
  for (const blob of [csv, new Blob(['x'])]) {
    expect(await sharePdf(blob)).toEqual({ shared: true, target: 'web-share' })
  }
  expect(types).toEqual(['text/csv;charset=utf-8', 'application/pdf'])
})

test('without any share a browser offers the file as a download; a phone downloads nothing', async () => {
  setEnabled(CAPABILITY_KEYS.PDF_SHARE, false)
  const names: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    names.push(this.download)
  })
  URL.createObjectURL = () => 'blob:1'
  URL.revokeObjectURL = () => {}
  expect(await sharePdf(csv)).toEqual({ shared: false, reason: 'no-channel' })

  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('web')
  // The platform is probed once per sandbox and remembered, so only a newly loaded module notices
  // the change to web.
  vi.resetModules()
  const inBrowser = await import('./share')
  expect(await inBrowser.sharePdf(csv)).toEqual({ shared: true, target: 'download' })
  expect(names).toEqual(['report.pdf'])

  URL.createObjectURL = () => {
    throw new Error('no memory')
  }
  expect(await inBrowser.sharePdf(csv)).toEqual({ shared: false, reason: 'no-channel' })
})
