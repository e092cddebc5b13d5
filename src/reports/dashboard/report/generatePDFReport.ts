import { handOverPdf } from '@/shell/plugins/share'
import { box, onEveryPage, type Rgb, write } from '../../pdf/writer'
import type { Assessment } from '../signals/assess'
import { INKS, LEFT, ReportPages } from './pages'
import { accountability, alertIntelligence, referralPipeline } from './responseSections'
import { epidemiologicalProfile, executiveSummary, weeklyReport } from './screeningSections'
import { recommendations, signalAssessment, signOff } from './signalSections'

const WHITE: Rgb = [255, 255, 255]
const PALE_BLUE: Rgb = [186, 214, 240]

/** Writes the intelligence report, a section a page, and hands it over. Gives the file's name. */
export async function generatePDFReport(figures: Assessment): Promise<string> {
  const { sum, signals } = figures
  const { poe_code, district_code, country_code } = sum.scope
  const poe = poe_code || 'POE'
  const now = new Date()
  const date = now.toLocaleDateString(undefined, { day: '2-digit', month: 'long', year: 'numeric' })
  const time = now.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })

  const pages = await ReportPages.begin()
  drawBand(pages, [poe, district_code, country_code].join('  ·  '), `${date} ${time}`)
  executiveSummary(pages, sum, poe)
  const laterSections = [
    () => signalAssessment(pages, signals, poe),
    () => referralPipeline(pages, figures),
    () => epidemiologicalProfile(pages, figures.epi),
    () => alertIntelligence(pages, figures.alertsData),
    () => weeklyReport(pages, figures.weekly),
    () => accountability(pages, figures),
    () => recommendations(pages, signals),
  ]
  for (const draw of laterSections) {
    pages.newPage()
    draw()
  }
  signOff(pages, poe, date)
  onEveryPage(pages.doc, (page, count) => {
    const footer = `Halvern ZUR Eveduzode · IHR Art.23 · Page ${page}/${count} · ${poe} · ${date} · OFFICIAL`
    write(pages.doc, footer, [LEFT, 290], { size: 6.5, colour: INKS.grey })
  })

  const name = `POE_Intelligence_${poe.replace(/[^\w-]/g, '_')}_${now.toISOString().slice(0, 10)}.pdf`
  await handOverPdf(pages.doc.output('blob'), name)
  return name
}

function drawBand(pages: ReportPages, place: string, written: string) {
  box(pages.doc, [0, 0, 210, 44], INKS.navy)
  pages.y = 10
  pages.line(
    'Halvern POE CASTREL · WHO IHR 2005 · CONFIDENTIAL',
    { size: 8, colour: PALE_BLUE },
    12,
  )
  pages.line('ZUR Eveduzode Intelligence Report', { size: 17, font: 'bold', colour: WHITE }, 8)
  pages.line(place, { size: 11, colour: WHITE }, 8)
  const issue = `Report Date: ${written}   |   Classification: OFFICIAL`
  pages.line(issue, { size: 9, colour: PALE_BLUE }, 14)
}
