/*
 * Files cases through the form as an officer would, and checks what is then stored on the device,
 * or at the server where a test goes online. Most tests start from examineGraveCase, which refers,
 * analyses and decides, and then disturb one thing before or during the filing: an answer, the
 * stored case or a write. Case, referral, actions and alert are expected to change together or not
 * at all.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { dbGetAll, dbPut } from '@/records/database/operations'
import { catchDownloads } from '@/reports/pdf/testing'
import { appears, find, press, setOnline, shown, textOf, told, type } from '@/shell/testing'
import type { AppServer } from '../../../../../app-server/appServer'
import { travellerNamed } from '../../../../../app-server/practice/namedTravellers'
import {
  analyse,
  atStep,
  changeStoredCase,
  decideToIsolate,
  failNextPut,
  file,
  keepCase,
  openForm,
  openStep,
  REFERRAL,
  refer,
  startDesk,
  stored,
  withChips,
} from '../testing'

/**
 * Replaced before each test; only the test with another phone's referral swaps in a practice
 * server of its own.
 */
let server: AppServer
beforeEach(() => {
  server = startDesk()
})

/**
 * The given screening is spread last, so a null in it takes out an answer. The function ends at
 * the decision, ready for the file button.
 */
async function examineGraveCase(screening: object = {}) {
  await refer({ temperature_value: 37.8, ...withChips('bleeding'), ...screening })
  await openForm()
  await analyse()
  await decideToIsolate()
}

describe('filing', () => {
  it('closes case and referral with every answer and one alert, though no step was saved by its button', async () => {
    await examineGraveCase()
    await type('Officer notes', 'Bleeding gums')
    // Case investigation is pressed twice, on and off again, so isolation has to be the one action
    // stored below.
    await press(/^Traveller consents/, 'E-mail', /^Case investigation/, /^Case investigation/)
    // Phone and arrival are typed after the analysis and left without the step's save button, so
    // filing has to take them from the form itself.
    await openStep(1)
    await type('Phone Number', '0970 123 456')
    await type('Arrival Date/Time', '2026-03-01T08:15')
    await openStep(5)
    await file()

    const { secondaryCase, referral, alerts, actions, suspected, presence, exposures } =
      await stored()
    // The T in the typed arrival becomes a space and seconds are added, so 08:15 is stored as
    // 08:15:00. The email that nobody entered is null.
    expect(secondaryCase).toMatchObject({
      case_status: 'CLOSED',
      sync_status: 'UNSYNCED',
      traveler_full_name: 'Grace Okello',
      phone_number: '0970 123 456',
      arrival_datetime: '2026-03-01 08:15:00',
      email: null,
      temperature_value: 37.8,
      risk_level: 'CRITICAL',
      syndrome_classification: 'ACUTE_HAEMORRHAGIC_FEVER',
      final_disposition: 'ISOLATED_ADMITTED',
      followup_required: 1,
      followup_assigned_level: 'DISTRICT',
      followup_consent_version: '2026-08-28',
      followup_channel_pref: 'EMAIL',
    })
    expect(referral).toMatchObject({ status: 'CLOSED', closed_at: secondaryCase.closed_at })
    // A temperature of 37.8 counts as fever but not as high fever, which is stored as 0 and not
    // left out.
    expect(presence).toEqual({ fever: 1, high_fever: 0, bleeding: 1 })
    expect(exposures).toMatchObject([{ exposure_code: 'VECTOR_FLEA', response: 'NO' }])
    expect(actions).toMatchObject([{ action_code: 'ISOLATION_PRECAUTIONS', is_done: 1 }])
    expect(suspected.map(row => row.rank_order)).toEqual([1, 2, 3])
    expect(alerts).toMatchObject([
      {
        secondary_screening_id: secondaryCase.client_uuid,
        risk_level: 'CRITICAL',
        routed_to_level: 'NATIONAL',
        alert_details: 'Bleeding gums',
      },
    ])
    expect(sessionStorage.getItem(`ss_draft_full_${REFERRAL}`)).toBeNull()
  })

  it('sends the officer back for a missing nationality, and stores it at the second try', async () => {
    await examineGraveCase({ traveler_nationality_country_code: null })
    await press('Save & Disposition')
    await atStep('Identity')
    expect(shown('.field__error')).toEqual(['Nationality is required.'])
    await press('Nationality', /Angola/)
    await openStep(5)
    await file()
    expect((await stored()).secondaryCase.traveler_nationality_country_code).toBe('AO')
  })

  it('files somebody whom nobody can identify, and the alert goes out', async () => {
    await examineGraveCase({
      traveler_full_name: 'Unknown man',
      traveler_nationality_country_code: null,
    })
    await openStep(1)
    await press('Nationality', 'Not known or stateless')
    expect(find('Nationality')?.textContent).toBe('Not known or stateless')
    await openStep(5)
    await file()
    const { secondaryCase, alerts } = await stored()
    // XX is a stored answer where null would be a missing one, so the required field is met.
    expect(secondaryCase).toMatchObject({
      case_status: 'CLOSED',
      traveler_nationality_country_code: 'XX',
    })
    expect(alerts).toHaveLength(1)
  })

  it('refuses an analysis whose answers have changed, even when they were changed back', async () => {
    await examineGraveCase()
    await openStep(2)
    // Three presses lead through the answers back to the start, so the values are as analysed and
    // only the fact of a change is left to refuse on.
    await press('Cough', 'Cough', 'Cough')
    await openStep(5)
    await press('Save & Disposition')
    await vi.waitFor(() =>
      expect(document.querySelector('ion-toast')?.message).toContain('not filed. Analyse again'),
    )
    expect((await stored()).secondaryCase.case_status).toBe('IN_PROGRESS')
  })

  it('files nothing when the decision changed after the question was worded', async () => {
    await examineGraveCase()
    await press('Save & Disposition')
    await appears('File this disposition?')
    // The consent changes behind the open question, so the answer given to it no longer belongs to
    // the decision on the form.
    await press(/^Traveller consents/, 'File disposition')
    await told('This case was not filed. The decision changed while the question was open.')
    expect((await stored()).secondaryCase.case_status).toBe('IN_PROGRESS')
  })

  it('does not let a grave case go without isolation or referral', async () => {
    await examineGraveCase()
    // Isolation is taken away and another action recorded, so the need for at least one action is
    // met and the missing isolation or referral alone blocks.
    await press(/^Isolation \/ infection prevention/, /^Case investigation/)
    expect(find('Mark isolation or referral — the risk is high')).toHaveProperty('disabled', true)
  })

  it('changes nothing when the alert cannot be written, and files once at the next try', async () => {
    await examineGraveCase()
    failNextPut('alerts')
    await press('Save & Disposition', 'File disposition')
    await vi.waitFor(() =>
      expect(document.querySelector('ion-toast')?.message).toContain('Failed to save'),
    )
    // Nothing of the filing may remain, so the actions have to be absent as well as the alert; an
    // empty list here matches only an empty list.
    expect(await stored()).toMatchObject({
      secondaryCase: { case_status: 'IN_PROGRESS' },
      referral: { status: 'IN_PROGRESS' },
      actions: [],
      alerts: [],
    })

    await atStep('Disposition')
    const button = find('Save & Disposition')
    // Two clicks in a row must open one question and not two; a second would still be on the page
    // after the first was answered.
    button?.click()
    button?.click()
    await press('File disposition')
    await appears('Share case summary (PDF)')
    expect(shown('ion-alert')).toEqual([])
    expect((await stored()).alerts).toHaveLength(1)
  })

  it('raises no second alert, and keeps a consent that was recorded earlier', async () => {
    await keepCase({ followup_consent_at: '2026-03-01 08:00:00' })
    // Linked to the case kept above before the form opens, so filing finds an alert already there.
    await dbPut('alerts', { client_uuid: 'earlier', secondary_screening_id: 'case-1' })
    await examineGraveCase()
    await file()
    expect(await stored()).toMatchObject({
      secondaryCase: { followup_consent_at: '2026-03-01 08:00:00' },
      alerts: [{ client_uuid: 'earlier' }],
    })
  })

  it('leaves a case alone that the queue has closed meanwhile', async () => {
    await examineGraveCase()
    // Changes the database behind the open form, so filing has to look at the stored case again
    // and leave its disposition OTHER.
    await changeStoredCase({ case_status: 'CLOSED', final_disposition: 'OTHER' })
    await press('Save & Disposition', 'File disposition')
    await appears('Case already closed')
    expect(await stored()).toMatchObject({
      secondaryCase: { final_disposition: 'OTHER' },
      alerts: [],
    })
  })

  it('brings a referral of another phone to the server as a closed case with its alert', async () => {
    server = startDesk({ practice: true })
    setOnline(true)
    const held = () => travellerNamed(server.state, 'Josué Kitenge')
    await openForm(held().referral.client_uuid)
    await press('Save & continue')
    await atStep('Symptoms')
    await analyse()
    await decideToIsolate()
    await file()
    // The alert may go first, while the save of a step is still under way.
    await vi.waitFor(() => {
      expect(held().alert).toMatchObject({ routed_to_level: 'NATIONAL' })
      // The server holds ISOLATED where the device stores ISOLATED_ADMITTED.
      expect(held().secondaryCase).toMatchObject({
        case_status: 'CLOSED',
        final_disposition: 'ISOLATED',
      })
    })
    expect(held().referral.status).toBe('CLOSED')
    expect(held().secondaryCase?.suspected_diseases).toHaveLength(3)
    await appears('Uploaded')
  })

  it('hands over a summary, and then leads back to the queue', async () => {
    // Set up before the share button is pressed, so that the file is caught.
    const downloads = catchDownloads()
    await examineGraveCase()
    await file()
    await press('Share case summary (PDF)')
    await appears('Summary handed to this device.')
    const [{ client_uuid = '' } = {}] = await dbGetAll('secondary_screenings')
    expect(downloads.map(({ name }) => name)).toEqual([`case-${client_uuid.slice(0, 8)}.pdf`])
    expect((await downloads[0]?.pages())?.flat()).toEqual(
      expect.arrayContaining([
        'Grace Okello',
        'Critical',
        'ACUTE_HAEMORRHAGIC_FEVER',
        'Suspected diseases',
        'bleeding',
      ]),
    )
    await press('Back to queue')
    await vi.waitFor(() => expect(textOf()).not.toContain('Secondary Screening'))
  })
})
