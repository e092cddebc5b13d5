/*
 * Turns assessed figures into a finished PDF and hands it to the share plugin. The place is
 * settled first, because the band, several sections, the footer and the file name use it. The
 * sections then draw one after another on a shared ReportPages, whose cursor each leaves for the
 * next. Footers come last, and then the document is output as a blob.
 */
import type { AuthSession } from '@/records/access/session'
import { formatDateTime } from '@/records/time/timeText'
import { handOverPdf } from '@/shell/plugins/share'
import { box, onEveryPage, type Rgb, write } from '../../pdf/writer'
import { daysText } from '../../periodRange'
import { areaOfUser, type ReportScope } from '../../reportScope'
import type { Assessment } from '../signals/assess'
import type { LoadedPeriod } from '../useScreeningDashboard'
import { INKS, LEFT, ReportPages } from './pages'
import { accountability, alertIntelligence, referralPipeline } from './responseSections'
import { epidemiologicalProfile, executiveSummary, weeklyReport } from './screeningSections'
import { recommendations, signalAssessment, signOff } from './signalSections'

const WHITE: Rgb = [255, 255, 255]
const PALE_BLUE: Rgb = [186, 214, 240]

interface Coverage extends LoadedPeriod {
  /** When the server confirmed the figures, if that is known. */
  asOf: string | null
}

/** Writes the intelligence report, a section a page, and hands it over. Gives the file's name. */
export async function generatePDFReport(
  figures: Assessment,
  user: AuthSession,
  coverage: Coverage,
): Promise<string> {
  const { poe_code, district_code, country_code } = figures.sum.scope
  // An empty code falls through as well: first the scope's post, then the user's own, and without
  // either the user's area.
  const post = poe_code || user.poe_code
  const place: ReportScope = post ? { level: 'POE', label: post } : areaOfUser(user)
  const band = post ? [post, district_code, country_code] : [place.label, country_code]
  // One reading of the clock serves the printed date, the time and the file name.
  const now = new Date()
  const date = now.toLocaleDateString(undefined, { day: '2-digit', month: 'long', year: 'numeric' })
  const time = now.toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' })

  const pages = await ReportPages.begin()
  drawBand(pages, band.join('  ·  '), `${date} ${time}`)
  pages.paragraph(coverageText(coverage))
  pages.y += 4
  executiveSummary(pages, figures, place)
  // The sections are wrapped in functions so that each draws after the loop has added its page.
  // Their order must match the numbers written in the headings, such as 3, 4 and 5.
  const laterSections = [
    () => signalAssessment(pages, figures, place),
    () => referralPipeline(pages, figures),
    () => epidemiologicalProfile(pages, figures.epi),
    () => alertIntelligence(pages, figures.alertsData),
    () => weeklyReport(pages, figures.weekly),
    () => accountability(pages, figures),
    () => recommendations(pages, figures),
  ]
  for (const draw of laterSections) {
    pages.newPage()
    draw()
  }
  signOff(pages, place, date)
  // This has to follow the last section, since the page count is not known before. At 290 mm the
  // footer sits below the 268 mm at which turnIfFull starts a new page.
  onEveryPage(pages.doc, (page, count) => {
    const footer = `Halvern ZUR Eveduzode · IHR Art.23 · Page ${page}/${count} · ${place.label} · ${date} · OFFICIAL`
    write(pages.doc, footer, [LEFT, 290], { size: 6.5, colour: INKS.grey })
  })

  // Keeps ASCII letters, digits, underscores and hyphens, so "Northgate Land Post" becomes
  // "Northgate_Land_Post".
  const placeInName = place.label.replace(/[^\w-]/g, '_')
  const name = `POE_Intelligence_${placeInName}_${now.toISOString().slice(0, 10)}.pdf`
  await handOverPdf(pages.doc.output('blob'), name)
  return name
}

function coverageText({ englishLabel, range, asOf }: Coverage) {
  const loadedAt = formatDateTime(asOf)
  const age = loadedAt && ` - Figures as of ${loadedAt}`
  return `Period: ${englishLabel} (${daysText(range)})${age}`
}

function drawBand(pages: ReportPages, place: string, written: string) {
  // The box goes down before the text, which it would otherwise cover. The advances below take the
  // cursor from 10 to 52 mm (10 + 12 + 8 + 8 + 14), clear of the 44 mm band.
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
