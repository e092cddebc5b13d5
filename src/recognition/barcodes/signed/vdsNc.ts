/*
 * Turns the parsed JSON of an ICAO VDS-NC seal into an identity draft. The header's type and the
 * presence of a message decide whether the payload is taken; null lets the caller try another
 * decoder. The holder's details come from `pid`, while vaccinations and test results are flattened
 * into texts among the extras.
 */
import { trimmedText } from '@/records/values'
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import {
  barcodeDraft,
  isoOfPrinted,
  normalizeNameText,
  setIssuingState,
  sexOf,
} from '../barcodeDraft'
import { listOf, memberAt, textAt } from '../payloadValues'

/** @english */
const PROOF_LABELS = new Map([
  ['icao.vacc', 'ICAO VDS-NC proof of vaccination'],
  ['icao.test', 'ICAO VDS-NC proof of testing'],
])

const LONGEST_TEST_TEXT = 300

function describeVaccination(event: unknown): string {
  const doses = listOf(memberAt(event, 'vd')).map(
    dose => `${textAt(dose, 'dvc')}#${textAt(dose, 'seq')}`,
  )
  // Two doses end the text as "2021-06-01#1,2021-07-01#2"; without doses it would end in a blank,
  // which trim removes.
  return `${textAt(event, 'des')} ${textAt(event, 'nam')} ${doses.join(',')}`.trim()
}

/** ICAO's seal in JSON, as a proof of vaccination or of a test. */
export function decodeVdsNc(json: unknown, text: string): IdentityDraft | null {
  const type = textAt(json, 'data', 'hdr', 't')
  const message = memberAt(json, 'data', 'msg')
  if (!message || !/^icao\./i.test(type)) return null
  // The type was matched in either letter case, so the lookup needs lower case; an unlisted type
  // is shown in its own spelling.
  const label = PROOF_LABELS.get(type.toLowerCase()) ?? `ICAO VDS-NC (${type})`
  const holder = (key: string) => textAt(message, 'pid', key)
  const testResult = memberAt(message, 'tr')
  const draft = {
    ...barcodeDraft(label, 'health_certificate', 'ICAO_VDS_NC', text),
    fullName: normalizeNameText(holder('n')),
    dateOfBirth: isoOfPrinted(holder('dob'), 'dob'),
    sex: sexOf(holder('sex')),
    documentNumber: holder('i') || null,
    extra: statedTexts({
      additionalIdentifier: holder('ai'),
      vaccinations: listOf(memberAt(message, 've')).map(describeVaccination).join('; '),
      tests: testResult ? JSON.stringify(testResult).slice(0, LONGEST_TEST_TEXT) : null,
    }),
    notes: ['VDS-NC signature NOT verified offline.'],
  }
  return setIssuingState(draft, trimmedText(memberAt(json, 'data', 'hdr', 'is')))
}
