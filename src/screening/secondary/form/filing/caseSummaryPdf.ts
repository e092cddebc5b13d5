/*
 * Lays a filed case out as a PDF and hands it over for saving or sharing. The summary supplies the
 * words for name, disposition and risk, the stored case adds its times and syndrome, and the two
 * lists get a section only when they are not empty. Without a stored case the PDF is still made,
 * with dashes for what is missing.
 */
import type { SessionUser } from '@/records/access/session'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { spaced } from '@/records/values'
import type { FiledCaseSummary } from './filedSummary'

interface FiledCase {
  summary: FiledCaseSummary
  secondaryCase: SecondaryCase | null
  presentCodes: readonly string[]
  user: SessionUser
}

/** Hands the summary to the share sheet, or to a download; throws what the user is to be told. */
export async function buildCaseSummaryPdf({
  summary,
  secondaryCase,
  presentCodes,
  user,
}: FiledCase) {
  // Loaded when a PDF is asked for, so that the form itself does not have to carry the PDF code.
  const { createPdf } = await import('@/reports/pdf/createPdf')
  const post = user.poe_code ?? ''
  const officer = user.full_name || user.username || ''
  const uuid = secondaryCase?.client_uuid ?? ''
  const pdf = await createPdf({
    title: 'Secondary screening — case summary',
    // The PDF has no middle dot.
    subtitle: [summary.name, post].filter(Boolean).join(' - '),
    scope: { label: post },
    officer: { name: officer },
    filters: [
      ['Disposition', summary.disposition],
      ['Risk', summary.risk],
      ['Case', uuid],
    ],
  })

  pdf.section('Case')
  pdf.table(
    [
      ['Traveller', summary.name],
      ['Disposition', summary.disposition],
      ['Risk level', summary.risk],
      ['Syndrome', secondaryCase?.syndrome_classification || '—'],
      ['Opened', inUtc(secondaryCase?.opened_at)],
      ['Dispositioned', inUtc(secondaryCase?.dispositioned_at)],
      ['Officer', officer || '—'],
    ],
    { headers: ['Field', 'Value'], columnWidths: [130, 385] },
  )
  if (summary.suspected.length > 0) {
    pdf.section('Suspected diseases')
    // The place in the list is the rank, so the order of the suspected diseases has to be kept:
    // place 0 prints as 1.
    const ranked = summary.suspected.map((name, place) => [String(place + 1), name])
    pdf.table(ranked, { headers: ['#', 'Disease'], columnWidths: [40, 475] })
  }
  if (presentCodes.length > 0) {
    pdf.section('Symptoms present')
    pdf.table(
      presentCodes.map(code => [spaced(code)]),
      { headers: ['Symptom'] },
    )
  }
  // The first eight characters of the uuid name the file; without a case it is case-summary.pdf,
  // as the word summary has only seven.
  await pdf.saveOrShare(`case-${(uuid || 'summary').slice(0, 8)}.pdf`, {
    title: 'Case summary',
    dialogTitle: 'Share case summary',
  })
}

/** The page's own date is local time, so the stored ones say what they are. */
const inUtc = (time: string | null | undefined) => (time ? `${time} UTC` : '—')
