/*
 * Recognises a vaccination certificate by weighted words, then gathers its values from several
 * searches of the same page. Labelled entries are read first, because the birth date among them
 * must be known before the table's dates are sifted. The findings are then listed in order of
 * precedence, since firstValues keeps the first value for a key: a labelled entry beats a printed
 * phrase or a derived date.
 */
import { addDaysIso } from '../poeClock'
import { holderLines } from '../printed/holder/holderLines'
import { collapseBlanks } from '../textMatching'
import { certificateEntries, VALID_FOR_LIFE } from './certificateEntries'
import {
  ICVP_MARKERS,
  ICVP_NOT_CERTIFICATE,
  YELLOW_FEVER_SPELT_RIGHT,
  YELLOW_FEVER_VACCINES,
  YELLOW_FEVER_WORDS,
} from './data/icvpWords'
import { type DocumentFamilyResult, type Finding, firstValues } from './documentFamily'
import { type FoldedPage, foldedPage, markerScore, phrases } from './foldedPage'
import { vaccinationDates } from './vaccinationDates'

/**
 * Equal to the penalty for words that speak against a certificate, so a page that scores just 4
 * falls to 0 when they occur.
 */
const LEAST_SCORE = 4
const DAYS_UNTIL_VALID = 10

const LIFELONG = phrases(
  /LIFE OF (?:THE )?PERSON|POUR LA VIE|A VIE\b|VALID FOR LIFE|LIFELONG|TOUTE LA VIE/,
)
const CENTRE = phrases(
  /\b(?:CENTRE|CENTER|CLINIC)\b|HOSPITAL|PORT HEALTH|VACCINATION CENT/,
  /MINISTRY OF HEALTH|MINISTERE DE LA SANTE/,
)
/**
 * These headings can contain words such as "centre" and would otherwise be taken for the place of
 * vaccination.
 */
const COLUMN_HEAD = phrases(
  /ADMINISTERING CENT|OFFICIAL STAMP|SUPERVISING|SIGNATURE/,
  /VACCINE OR PROPHYLAXIS|CENTRE HABILITE/,
)

function diseaseOf({ lines }: FoldedPage): Finding[] {
  const line = lines.find(({ folded }) => YELLOW_FEVER_WORDS.test(folded))
  if (!line) return []
  const confidence = YELLOW_FEVER_SPELT_RIGHT.test(line.folded) ? 0.9 : 0.65
  return [['disease', 'Yellow fever', line.printed, confidence]]
}

/**
 * Derives the start of validity from the dose: 2019-06-12 gives 2019-06-22. With several dates,
 * firstValues keeps the pair of the first one, unless an entry already gave validFrom.
 */
function doseOf({ date, raw }: { date: string; raw: string }): Finding[] {
  const validFrom = addDaysIso(date, DAYS_UNTIL_VALID)
  return [
    ['vaccinationDate', date, raw, 0.45],
    ['validFrom', validFrom, 'vaccination date + 10 days (IHR Annex 7)', 0.45],
  ]
}

function centreOf({ lines }: FoldedPage): Finding[] {
  const line = lines.find(({ folded }) => CENTRE.test(folded) && !COLUMN_HEAD.test(folded))
  return line ? [['vaccinationCentre', collapseBlanks(line.printed), line.printed, 0.4]] : []
}

function notesOn(dateCount: number): string[] {
  return [
    dateCount > 1 &&
      `${dateCount} dates found in the vaccination table — confirm which one is the yellow fever dose.`,
    'Yellow fever certificate: handwritten entries are read by OCR — confirm name, dates and batch against the card, and check the clinician signature and the centre stamp by eye (a stamp is not a substitute for the signature, IHR Annex 6 §4).',
  ].filter(note => note !== false)
}

/** The International Certificate of Vaccination or Prophylaxis: the "yellow card". */
export function readYellowFeverCertificate(page: FoldedPage): DocumentFamilyResult | null {
  const { lines, text } = page
  const score = markerScore([...ICVP_MARKERS, [-4, ICVP_NOT_CERTIFICATE]], text)
  if (score < LEAST_SCORE) return null
  // holderLines works on plain strings, so its result is folded anew. Dates, disease and centre
  // still come from the page's own lines.
  const holders = foldedPage(holderLines(lines.map(({ printed }) => printed)))
  const entries = certificateEntries(holders.lines)
  // Without a table heading, dates are sought from the top of the page, where the birth date would
  // pass for a dose.
  const birth = firstValues(entries).find(({ key }) => key === 'dateOfBirth')
  const dates = vaccinationDates(lines, birth?.value)
  const vaccine = YELLOW_FEVER_VACCINES.find(({ words }) => words.test(text))?.vaccine
  return {
    family: 'icvp',
    label: 'International Certificate of Vaccination (yellow fever)',
    category: 'health_certificate',
    score,
    values: firstValues([
      ...entries,
      ['validUntil', LIFELONG.test(text) ? VALID_FOR_LIFE : null, 'printed', 0.7],
      ...diseaseOf(page),
      ['vaccine', vaccine, 'printed', 0.7],
      ...dates.flatMap(doseOf),
      ...centreOf(page),
    ]),
    notes: notesOn(dates.length),
  }
}
