import { t } from '@/shell/language/translate'
import { runsOnPhone } from '@/shell/plugins/sandbox'
import { offerDownload, refusedFile, sharePdf } from '@/shell/plugins/share'
import {
  type BarListOptions,
  barList,
  kpiGrid,
  note,
  type PdfBar,
  type PdfCard,
  type PdfTableRow,
  section,
  type TableOptions,
  table,
} from './blocks'
import { type ChartOptions, type ChartSource, embedChart } from './embedChart'
import { drawHead, type PdfReportOptions, pdfFooters } from './frame'
import { toPdfText } from './pdfText'
import type { Sheet } from './sheet'
import { newDocument } from './writer'

export type PdfReportBuilder = Awaited<ReturnType<typeof createPdf>>

interface ShareTexts {
  title?: string
  text?: string
  dialogTitle?: string
}

/**
 * Begins a branded A4 report. Add its blocks in reading order, await each `embedChart`, and end
 * with one `save` or `saveOrShare`. Reports are written in English.
 */
export async function createPdf(options: PdfReportOptions = {}) {
  const sheet: Sheet = { doc: await newDocument('pt', toPdfText), y: 0 }
  drawHead(sheet, options)

  function finish(filename: string) {
    pdfFooters(sheet.doc, options)
    const slug = (options.title || 'report').toLowerCase().replace(/\s+/g, '-')
    return { blob: sheet.doc.output('blob'), name: filename || `${slug}-${Date.now()}.pdf` }
  }

  function save(filename = '') {
    const { blob, name } = finish(filename)
    offerDownload(blob, name)
  }

  /** A download in a browser, the share sheet on a phone. Its errors are worded for the user. */
  async function saveOrShare(filename = '', { title, text = '', dialogTitle }: ShareTexts = {}) {
    if (!runsOnPhone('premiumPdf')) {
      save(filename)
      return { shared: true, target: 'browser-download' } as const
    }
    const { blob, name } = finish(filename)
    if (!blob?.size)
      throw new Error(t('The report was built but came back empty. Please try again.'))
    const result = await sharePdf(blob, {
      filename: name,
      title: title || options.title || 'Screening report',
      text,
      dialogTitle: dialogTitle || t('Share report'),
    })
    if (!result.shared) throw refusedFile()
    return result
  }

  return {
    section: (title: string, keepWith?: number) => section(sheet, title, keepWith),
    kpiGrid: (cards: readonly PdfCard[]) => kpiGrid(sheet, cards),
    barList: (bars: readonly PdfBar[], look?: BarListOptions) => barList(sheet, bars, look),
    table: (rows: readonly PdfTableRow[], columns?: TableOptions) => table(sheet, rows, columns),
    note: (text: string) => note(sheet, text),
    embedChart: (source: ChartSource, look?: ChartOptions) => embedChart(sheet, source, look),
    save,
    saveOrShare,
    cursor: () => sheet.y,
    setCursor(y: number) {
      sheet.y = y
    },
    /** The writer's own document, for what the blocks do not offer. */
    raw: sheet.doc,
  }
}
