import { expect, vi } from 'vitest'
import { dbGet, dbGetAll, dbPut } from '@/records/database/operations'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { initCountries } from '@/reference/countries'
import { appears, closeScreens, openScreen, press, setOnline, shown, textOf } from '@/shell/testing'
import { signInAs } from '../../../../app-server/testing'
import { readCaseRows } from './case/caseRows'

export const REFERRAL = 'referral-1'

/** A phone of the secondary officer; without a network unless the test turns it on. */
export function startDesk(options?: Parameters<typeof startPhone>[0]) {
  const server = startPhone(options)
  sessionStorage.clear()
  signInAs(server, 'secondary')
  initCountries()
  setOnline(false)
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  return server
}

/** A traveller referred on this phone, with all that filing needs to know of who they are. */
export async function refer(screening: object = {}, referral: object = {}) {
  await keepRecord('primary_screenings', 'screening-1', {
    traveler_full_name: 'Grace Okello',
    gender: 'FEMALE',
    traveler_age_years: 34,
    traveler_nationality_country_code: 'TZ',
    symptoms_present: 1,
    ...screening,
  })
  const waiting = { primary_screening_id: 'screening-1', status: 'OPEN', priority: 'HIGH' }
  await keepRecord('notifications', REFERRAL, { ...waiting, ...referral })
}

export const withChips = (...chips: string[]) => ({ quick_symptoms_json: JSON.stringify(chips) })

export const keepCase = (fields: object = {}, uuid = 'case-1') =>
  keepRecord('secondary_screenings', uuid, {
    notification_id: REFERRAL,
    primary_screening_id: 'screening-1',
    ...fields,
  })

/** The lower sections of step 1 come a moment after the upper ones. */
const wholeStep = () =>
  vi.waitFor(() => expect(textOf()).not.toMatch(/Traveler Identity(?!.*Journey Information)/))

export async function openForm(uuid = REFERRAL) {
  const router = await openScreen(`/secondary-screening/${uuid}`)
  // On a busy machine the form's files alone can take seconds to load.
  const isThere = () => expect(textOf()).toMatch(/^(?!.*Loading case).*Secondary Screening/)
  await vi.waitFor(isThere)
  await wholeStep()
  return router
}

/** The page ends as it does at a reload, and the session stays. */
export async function reload(uuid = REFERRAL) {
  window.dispatchEvent(new Event('pagehide'))
  closeScreens()
  await openForm(uuid)
}

export async function openStep(n: number) {
  await press(new RegExp(`^Section ${n}:`))
  await wholeStep()
}

export const atStep = (label: string) =>
  vi.waitFor(() => {
    expect(shown('[aria-current=step]')[0]).toContain(label)
    expect(document.querySelector('[aria-label="Close without screening"]:disabled')).toBeNull()
  })

export function answerButton(question: string, response: string) {
  const buttons = document.querySelectorAll<HTMLElement>(
    `fieldset[aria-label*="${question}"] button`,
  )
  return [...buttons].find(button => textOf(button) === response)
}

/** Answers a harmless question where none is answered yet, and runs the analysis. */
export async function analyse() {
  await openStep(3)
  if (textOf().includes('Answer at least one exposure')) {
    const no = answerButton('Flea bites', 'No')
    if (no?.getAttribute('aria-pressed') === 'false') no.click()
  }
  await press('Analyse →')
  await atStep('Analysis')
}

export async function decideToIsolate() {
  await openStep(5)
  await press(/^Isolation \/ infection prevention/, 'Isolated / admitted for case management')
}

export async function file() {
  await press('Save & Disposition', 'File disposition')
  await appears('Share case summary (PDF)')
}

export const fieldValue = (label: string) =>
  [...document.querySelectorAll('input')].find(input =>
    [...(input.labels ?? [])].some(element => textOf(element).startsWith(label)),
  )?.value

export const chosenDisposition = () =>
  shown('[aria-label="Final Disposition"] label:has(:checked)')[0]

/** The one case on the phone, with its rows, its referral and the alerts. */
export async function stored() {
  const [secondaryCase, other] = (await dbGetAll('secondary_screenings')).filter(
    row => !row.deleted_at,
  )
  if (!secondaryCase || other) throw new Error('The phone should hold exactly one case')
  const rows = await readCaseRows(secondaryCase.client_uuid)
  return {
    ...rows,
    secondaryCase,
    presence: Object.fromEntries(rows.symptoms.map(row => [row.symptom_code, row.is_present])),
    referral: await dbGet('notifications', String(secondaryCase.notification_id)),
    alerts: await dbGetAll('alerts'),
  }
}

/** What the sync engine or the queue does to the case behind the form's back. */
export async function changeStoredCase(fields: object) {
  await dbPut('secondary_screenings', { ...(await stored()).secondaryCase, ...fields })
}

/** The next write to a store fails, and with it its transaction. */
export function failNextPut(store: string) {
  const { put } = IDBObjectStore.prototype
  const spy = vi.spyOn(IDBObjectStore.prototype, 'put')
  spy.mockImplementation(function (this: IDBObjectStore, ...record) {
    if (this.name !== store) return put.apply(this, record)
    spy.mockRestore()
    throw new Error('The disk is full')
  })
}
