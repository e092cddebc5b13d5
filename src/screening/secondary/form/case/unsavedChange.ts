/*
 * Turns the draft kept for a referral into a change holding only what officers entered themselves.
 * The draft's unsaved entries say which paths were touched, while its per-kind answers supply the
 * values. Each path is first tested against the stored case and rows, and against whether the
 * temperature is possible. The surviving paths then select the fields, rows and givers of the
 * result, so prefilled answers never get in on their own. Nothing is written here.
 */
import { isRecord } from '@/records/guards'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { newClientUuid } from '@/records/recordEnvelope'
import { calendarDate, isFlagSet, looseText, readCount } from '@/records/values'
import { TRAVEL_ROLE_OPTIONS } from '../data/identityOptions'
import { RESPONSE_OPTIONS } from '../exposures/useExposures'
import { caseIdentityOf, profileOfCase, readProfile } from '../identity/profile'
import { codeAmong } from '../options'
import { isPossibleReading, readingToStore, readUnit } from '../symptoms/readings'
import {
  type AnswerPath,
  type Answers,
  asRecord,
  decidedBy,
  isOverruled,
  nameOnCase,
  type UnsavedAnswer,
} from './answers'
import type { CaseRows } from './caseRows'
import type { CaseChange } from './caseWrites'

/**
 * A kind missing from this list would yield no rows or fields, since own is built from it alone.
 */
const KINDS = ['profile', 'travel', 'vitals', 'symptoms', 'exposures', 'actions', 'decision']

/** What a draft can overrule, as it would hold it. */
function answersOn(stored: SecondaryCase, rows: CaseRows): Answers {
  // Rows become objects keyed by code, to match the shape of a draft. Should two travel rows share
  // a country_code, the later one's role wins.
  const { temperature_value, temperature_unit, officer_notes } = stored
  return {
    profile: { ...profileOfCase(stored) },
    travel: Object.fromEntries(rows.travel.map(row => [row.country_code, row.travel_role])),
    vitals: { temperature_value: readCount(temperature_value), temperature_unit },
    symptoms: Object.fromEntries(
      rows.symptoms.map(({ symptom_code, is_present }) => [symptom_code, { is_present }]),
    ),
    exposures: Object.fromEntries(
      rows.exposures.map(({ exposure_code, response, details }) => [
        exposure_code,
        { response, details },
      ]),
    ),
    decision: { officer_notes },
  }
}

/** The form fills in the day of an onset that the case does not tell, so that says nothing here. */
const readUnsaved = (unsaved: unknown): [AnswerPath, UnsavedAnswer][] =>
  (Array.isArray(unsaved) ? unsaved : []).map(([path, answer]) => [
    path,
    { ...answer, known: answer.known.map(withoutOnset) },
  ])

/**
 * Works on a copy, so the draft's own answer keeps its onset_date.
 */
const withoutOnset = (answer: unknown) =>
  isRecord(answer) ? { ...answer, onset_date: undefined } : answer

/**
 * What officers have entered in a draft, as a change to a case that ends without another save; null
 * when they have not. What the form had filled in by itself stays out, and so does a temperature that
 * cannot be.
 */
export function unsavedChange(
  draft: unknown,
  stored: SecondaryCase,
  rows: CaseRows,
): CaseChange | null {
  const { unsaved, ...kinds } = asRecord(draft)
  const own = Object.fromEntries(KINDS.map(kind => [kind, asRecord(kinds[kind])]))
  // Entries must be pairs of a path and an answer with a known array, as useDraft writes them. A
  // draft without an unsaved list gives an empty map, and so null in the end.
  const entered = new Map(readUnsaved(unsaved))
  // Value and unit are judged together, so an impossible reading leaves out both.
  const reading = {
    temperature_value: readCount(own.vitals?.temperature_value),
    temperature_unit: readUnit(own.vitals?.temperature_unit),
  }
  const isLeftOut = (path: AnswerPath) =>
    decidedBy(path).startsWith('vitals.') && !isPossibleReading(reading)
  const held = answersOn(stored, rows)
  const kept = [...entered.keys()].filter(
    path => !isLeftOut(path) && !isOverruled(path, entered, own, held),
  )
  // Must come before the change is built: its actions always carry over stored rows, so it would
  // not look empty.
  if (kept.length === 0) return null
  // These names pick the fields, replace stored actions and key the givers.
  const names = kept.map(nameOnCase)
  /** With what follows from another answer, and without those that were taken back. */
  const given = (kind: string) =>
    Object.entries(own[kind] ?? {}).filter(([key]) =>
      kept.some(path => path === `${kind}.${key}` || path === decidedBy(`${kind}.${key}`)),
    )

  const identity = Object.entries(caseIdentityOf(readProfile(own.profile)))
  // Travel, symptoms and exposures list only entered rows, but actions are merged with the stored
  // ones. With A and B stored and B entered, A stays and B gets a new row; if the draft no longer
  // holds B, only A remains. A false spread adds no field, so untouched ones are absent rather
  // than null.
  return {
    fields: {
      ...Object.fromEntries(identity.filter(([field]) => names.includes(field))),
      ...(names.includes('temperature_value') && readingToStore(reading)),
      ...(names.includes('officer_notes') && {
        officer_notes: looseText(own.decision?.officer_notes) || null,
      }),
    },
    rows: {
      travel: given('travel').map(([country_code, role]) => ({
        client_uuid: newClientUuid(),
        country_code,
        travel_role: codeAmong(TRAVEL_ROLE_OPTIONS, role) || 'VISITED',
        arrival_date: null,
        departure_date: null,
      })),
      symptoms: given('symptoms').map(([symptom_code, answer]) => ({
        client_uuid: newClientUuid(),
        symptom_code,
        is_present: isFlagSet(asRecord(answer).is_present) ? 1 : 0,
        onset_date: calendarDate(asRecord(answer).onset_date) || null,
        details: null,
      })),
      exposures: given('exposures').map(([exposure_code, answer]) => ({
        client_uuid: newClientUuid(),
        exposure_code,
        response: codeAmong(RESPONSE_OPTIONS, asRecord(answer).response) || 'UNKNOWN',
        details: looseText(asRecord(answer).details) || null,
      })),
      actions: [
        ...rows.actions.filter(row => !names.includes(row.action_code)),
        ...given('actions').map(([action_code]) => ({
          client_uuid: newClientUuid(),
          action_code,
          is_done: 1 as const,
          details: null,
        })),
      ],
    },
    givers: new Map(names.map(name => [name, 'officer'])),
  }
}
