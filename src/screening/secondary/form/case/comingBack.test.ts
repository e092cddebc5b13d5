/*
 * Fills in the form, breaks the work off and checks that what comes back, and what is filed in the
 * end, is what the officer last saw. Every test lays down its referral with `refer`, and a stored
 * case where it needs one, before `openForm` reads them. The breaks are leaving with a kept draft,
 * a reload, a start without the draft and a change of the signed-in officer. `stored` then reads
 * the case and its rows, while the other checks look at the form itself.
 */
import { beforeEach, expect, it } from 'vitest'
import { acceptAll, keepRecord } from '@/records/sync/testing'
import { appears, goTo, press, setOnline, shown, textOf, type } from '@/shell/testing'
import { signInAs } from '../../../../../app-server/testing'
import {
  analyse,
  answerButton,
  atStep,
  chosenDisposition,
  decideToIsolate,
  fieldValue,
  file,
  keepCase,
  openForm,
  openStep,
  REFERRAL,
  refer,
  reload,
  startDesk,
  stored,
  withChips,
} from '../testing'

/** What the officer corrects on a form that the screening and a declaration have filled. */
const SCREENING = {
  temperature_value: 36.8,
  ...withChips('bleeding', 'cough'),
}
/**
 * The first country is removed and Zimbabwe added later, so KE and UG have to end as UG and ZW.
 */
const DECLARATION = { phone: '0970 123 456', visited_country_codes: ['KE', 'UG'] }

beforeEach(() => {
  startDesk()
})

/** The answers of the first three steps, each changed in another way. */
async function correct() {
  // An emptied field is an answer too: it must be filed as null and not fall back to the declared
  // number.
  await type('Phone Number', '')
  await press('Remove country 1', 'Add Country', 'Country 2', /Zimbabwe/)
  await openStep(2)
  await type('Temperature (°C)', '39.5')
  // A press goes from none to Yes, to No and back to none. The screening has marked bleeding and
  // cough, so two presses clear the bleeding and one turns the cough into No, while headache and
  // jaundice become Yes.
  await press('Headache', 'Jaundice (Yellow Eyes/Skin)', 'Bleeding', 'Bleeding', 'Cough')
  await openStep(3)
  answerButton('dead body', 'Yes')?.click()
}

/** Those of the last two, which are stored by filing alone. */
async function decide() {
  await openStep(4)
  await type('Search suspected disease', 'yellow')
  await press(/^Yellow.* T\d/)
  await decideToIsolate()
  await press(/^Traveller consents/)
}

async function keepDraft() {
  // Not awaited yet, because leaving waits for the answer to its question.
  const leaving = goTo('/home')
  await press('Keep draft')
  await leaving
  await openForm()
}

/** The session ends with the application; the case then holds no more than its saved steps. */
async function saveAndRestart() {
  await openStep(1)
  await press('Save & continue')
  await atStep('Symptoms')
  await press('Next')
  await atStep('Exposures')
  await analyse()
  // With the draft gone, the reload has only the stored case to start from. Left in place, it
  // could cover up an answer that the saved steps had missed.
  sessionStorage.removeItem(`ss_draft_full_${REFERRAL}`)
  await reload()
}

const stay = async () => {}

// biome-ignore format: a way a line
it.each([
  ['without an interruption', stay, stay],
  ['after "Keep draft"', keepDraft, keepDraft],
  ['after a reload', reload, reload],
  ['after saved steps and a new start', saveAndRestart, reload],
])('what is filed is what the officer last saw, %s', async (_, comeBack, comeBackDecided) => {
  await refer(SCREENING, { self_screen: DECLARATION })
  await openForm()
  // The break comes once after the corrections and once after the decision. In the last row the
  // second one is a plain reload: the decision is not in the stored case yet, so it could not come
  // back without the draft.
  await correct()
  await comeBack()
  await analyse()
  await decide()
  await comeBackDecided()
  await openStep(5)
  await file()
  const { secondaryCase, presence, travel, ...rows } = await stored()
  expect(secondaryCase).toMatchObject({
    phone_number: null,
    temperature_value: 39.5,
    risk_level: 'CRITICAL',
    syndrome_classification: 'ACUTE_JAUNDICE_SYNDROME',
  })
  expect(secondaryCase.followup_consent_at).toBeUndefined()
  // The reading of 39.5 answers both fevers, No for the lower and Yes for the high one. The
  // cleared bleeding has no row at all, unlike the cough, which keeps its No.
  expect(presence).toEqual({ fever: 0, high_fever: 1, headache: 1, jaundice: 1, cough: 0 })
  expect(travel.map(row => row.country_code).sort()).toEqual(['UG', 'ZW'])
  expect(rows).toMatchObject({
    exposures: [{ exposure_code: 'CONTACT_DEAD_BODY', response: 'YES' }],
    actions: [{ action_code: 'ISOLATION_PRECAUTIONS' }],
    suspected: [{ disease_code: 'yellow_fever', source: 'OFFICER' }],
  })
})

it('the disagreement with a non-case comes back with its reason, and without a release', async () => {
  await refer()
  await openForm()
  await openStep(2)
  await type('Temperature (°C)', '36.8')
  await analyse()
  await press('Officer Override — I disagree')
  await type('textarea', 'Looks ill')
  await reload()
  await openStep(5)
  // The reason survives the reload, but no disposition is chosen for the officer; it has to be
  // decided anew.
  expect(chosenDisposition()).toBeUndefined()
  await decideToIsolate()
  await file()
  expect((await stored()).secondaryCase).toMatchObject({
    final_disposition: 'ISOLATED_ADMITTED',
    officer_notes: 'Non-case overridden: Looks ill',
  })
})

it('declared diseases wait for the next analysis when another answer was changed after them', async () => {
  await refer({ temperature_value: 38.2, ...withChips('bleeding') })
  await openForm()
  await analyse()
  await type('Search suspected disease', 'ebola')
  await press(/^Viral.* T\d/)
  await openStep(2)
  // Changes the grounds of the analysis after the disease was declared: bleeding goes from Yes to
  // No and headache to Yes.
  await press('Bleeding', 'Headache')
  await reload()
  await openStep(4)
  await appears('Analysis not yet run')
  await openStep(2)
  // Two presses lead from No over no answer to Yes, so the next analysis has the bleeding again.
  await press('Bleeding', 'Bleeding')
  await analyse()
  await appears('Suspected VHF — critical alert.')
})

it('a colleague’s newer answer stays, and the officer’s other changes come back beside it', async () => {
  // Started a second time to get hold of the server, which the `beforeEach` does not keep.
  const server = startDesk()
  await refer()
  // Already sent, so these values count as what the officer has seen and not as changes that wait.
  await keepCase({ traveler_occupation: 'Nurse', phone_number: '0970', sync_status: 'SYNCED' })
  await openForm()
  await type('Occupation', 'Midwife')
  await type('Phone Number', '')
  await openStep(2)
  await press('Cough', 'Headache')
  // Tells the form that the page is going away while its answers are still unsaved, before the
  // colleague's case is there to be read.
  window.dispatchEvent(new Event('pagehide'))
  acceptAll(server, '/secondary-screenings/by-notification/', {
    id: 7,
    client_uuid: 'case-1',
    record_version: 5,
    case_status: 'IN_PROGRESS',
    traveler_occupation: 'Doctor',
    phone_number: '0970',
    symptoms: [{ symptom_code: 'cough', is_present: false }],
  })
  setOnline(true)
  await reload()
  await openStep(1)
  // The occupation went from Nurse to Doctor without the officer knowing, so Midwife gives way.
  // The phone number is still the 0970 that the officer saw and emptied, so the empty field
  // stands.
  expect([fieldValue('Occupation'), fieldValue('Phone Number')]).toEqual(['Doctor', ''])
  await openStep(2)
  expect(shown('li > .choice').filter(card => / (Yes|No)$/.test(card))).toEqual([
    'Cough No',
    'Headache Yes',
  ])
})

it('a draft of an earlier version, which tells no changes, only fills gaps', async () => {
  await refer({ temperature_value: 36.8 })
  const draft = {
    profile: { traveler_full_name: 'Somebody Else', traveler_occupation: 'Nurse' },
    vitals: { temperature_value: 39.5 },
    symptoms: { cough: { is_present: 1 } },
  }
  sessionStorage.setItem(`ss_draft_full_${REFERRAL}`, JSON.stringify(draft))
  await openForm()
  await reload()
  await analyse()
  // Name and temperature are known from the referral, so the draft's values for them are ignored.
  // Occupation and cough had no answer and are filled from it.
  expect(await stored()).toMatchObject({
    secondaryCase: {
      traveler_full_name: 'Grace Okello',
      traveler_occupation: 'Nurse',
      temperature_value: 36.8,
    },
    presence: { cough: 1 },
  })
})

it('unsaved answers of another officer come back under their name, until they are saved', async () => {
  const server = startDesk()
  await refer()
  await openForm()
  await type('Occupation', 'Nurse')
  await reload()
  expect(fieldValue('Occupation')).toBe('Nurse')
  expect(textOf()).not.toContain('entered answers here')

  signInAs(server, 'data')
  await reload()
  expect(fieldValue('Occupation')).toBe('Nurse')
  await appears(/^.*\w+ \w+ entered answers here that are not saved yet/)
  // Saving makes the answers part of the case, whoever typed them, so the notice has to go.
  await press('Save & continue')
  await atStep('Symptoms')
  expect(textOf()).not.toContain('entered answers here')
})

it('a colleague at the same phone neither loses nor hides what the first has not saved', async () => {
  const server = startDesk()
  await refer(SCREENING)
  await openForm()
  await openStep(2)
  await type('Temperature (°C)', '39.6')
  await press('Headache')

  signInAs(server, 'data')
  await reload()
  await goTo('/home')
  await openForm()
  await openStep(1)
  // Saves the first step only. The temperature and the headache belong to the second, so the first
  // officer's answers are still unsaved and the notice remains.
  await press('Save & continue')
  await atStep('Symptoms')
  await appears(/entered answers here that are not saved yet/)
  await openStep(1)
  await type('Occupation', 'Nurse')
  await openStep(2)
  await type('Temperature (°C)', '36.5')
  // Turns the first officer's Yes into No. Discarding must take back this and the 36.5, but leave
  // the first officer's answers beneath.
  await press('Headache')
  const leaving = goTo('/home')
  await press('Discard edits')
  await leaving

  signInAs(server, 'secondary')
  await openForm()
  expect(fieldValue('Occupation')).toBe('')
  await openStep(2)
  expect(fieldValue('Temperature')).toBe('39.6')
  expect(shown('li > .choice')).toContain('Headache Yes')
})

it('the screener’s findings are named on the next phone until somebody has answered them', async () => {
  await refer({ ...SCREENING, temperature_value: 38.6 })
  await keepCase({ temperature_value: 38.6, traveler_nationality_country_code: 'CD' })
  const answer = { secondary_screening_id: 'case-1', is_present: 1 } as const
  // The stored case has a row for the headache alone, so the screener's cough and bleeding are
  // still unanswered in it.
  await keepRecord('secondary_symptoms', 'row-1', { ...answer, symptom_code: 'headache' })
  await openForm()
  const notice = 'Marked at primary screening, not answered here: '
  await openStep(2)
  await appears(`${notice}Cough, Bleeding`)
  await press('Cough')
  await analyse()
  await appears(`${notice}Bleeding`)
  await openStep(2)
  // Leads over Yes to No. A No is an answer as well, so the notice ends although the sign is not
  // confirmed.
  await press('Bleeding', 'Bleeding')
  expect(textOf()).not.toContain(notice)
})
