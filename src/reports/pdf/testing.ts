import { inflateSync } from 'node:zlib'
import { vi } from 'vitest'

/** The lines of text on each page of a PDF that this application wrote, in the order drawn. */
export function pdfPages(bytes: Uint8Array): string[][] {
  const file = Buffer.from(bytes).toString('latin1')
  const streams = file.matchAll(/<<\n\/Length (\d+)\n\/Filter \/FlateDecode\n>>\nstream\n/g)
  return [...streams].map(({ 0: head, 1: length, index }) => {
    const start = index + head.length
    const page = inflateSync(bytes.subarray(start, start + Number(length))).toString('latin1')
    return [...page.matchAll(/\((.*)\) Tj/g)].map(([, text = '']) => text.replace(/\\(.)/g, '$1'))
  })
}

/** Gathers what the page offers as a download from now on. */
export function catchDownloads() {
  const downloads: { name: string; pages: () => Promise<string[][]> }[] = []
  let offered = new Blob()
  URL.createObjectURL = blob => {
    if (blob instanceof Blob) offered = blob
    return 'blob:download'
  }
  URL.revokeObjectURL = () => {}
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    const blob = offered
    downloads.push({ name: this.download, pages: async () => pdfPages(await bytesOf(blob)) })
  })
  return downloads
}

function bytesOf(blob: Blob) {
  return new Promise<Uint8Array>(resolve => {
    const reader = new FileReader()
    reader.onload = () => resolve(Buffer.from(String(reader.result).split(',')[1] ?? '', 'base64'))
    reader.readAsDataURL(blob)
  })
}
