/*
 * Takes self-screening passes from the camera to the server: a picture is shown to a simulated
 * camera, a card gives the verdict, and the server's state tells what was recorded. The tests
 * share one practice server, so a pass recorded in one test cannot serve as a fresh one in
 * another. Delays, errors and lost answers are set on the server before the step that is to meet
 * them. Several tests also check that no camera is left running once the scanner is closed.
 */
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { codePicture } from '../app-server/documents/pictures'
import { PRACTICE_DOCUMENTS } from '../app-server/documents/practiceDocuments'
import { NAMED_PASSES } from '../app-server/practice/data/passes'
import { issueNamedPass } from '../app-server/practice/passes'
import { rowsOf } from '../app-server/state'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, signIn, useApp } from './app'
import { liveCameras, refuseCamera, showToCamera } from './camera'
import { caseDesk } from './desks/caseDesk'
import { screeningDesk } from './desks/screeningDesk'

const app = useApp({ practice: true })
const SCANNER = '/self-screening/scan'
const WAIT = { timeout: 15_000 }

/**
 * A card is found by its whole name, while press accepts part of one, in either case. A name given
 * to press must therefore fit only one button on the page.
 */
const card = (page: Page, name: string) => page.getByRole('dialog', { name, exact: true })
const press = (page: Page, name: string) => page.getByRole('button', { name }).click()

/**
 * A token is a reference, a dot and a code, and a screening keeps the reference as public_ref. So
 * "QVWA5M8R3KWC6X" finds the token that begins with it. Screenings without a reference are left
 * out first, as they belong to no pass.
 */
function screeningsOf({ token }: { token: string }) {
  const screenings = rowsOf(app.server.state, 'primary_screenings')
  return screenings.filter(({ public_ref }) => public_ref && token.startsWith(public_ref))
}

async function openAs(username: string) {
  const page = await app.open()
  await signIn(page, username)
  // Without the browser's own detector the page has to use the reader it brings along. The removal
  // lasts only as long as the document, so a reload would bring the detector back where the
  // browser has one.
  await page.evaluate(() => Reflect.deleteProperty(window, 'BarcodeDetector'))
  return page
}

test('a feverish pass is referred, fills in the case form, and its case reaches the server', async () => {
  const page = await openAs('screener')
  const desk = caseDesk(page)
  await showToCamera(page, 'feverishPass')
  await goTo(page, SCANNER)
  await card(page, 'Symptoms reported').getByText('39.2 °C').waitFor()
  await expectAccessible(page)
  // Reading a pass must not record anything yet; that happens only with the officer's press below.
  expect(screeningsOf(NAMED_PASSES.feverish)).toEqual([])

  await press(page, 'Start secondary screening')
  await page.getByText('Declared by traveller · QVF4X7T2RMW9KD').waitFor()
  expect(await liveCameras(page)).toBe(0)
  await desk.press('Save & continue')
  await desk.atStep(2)
  // Nothing is ticked by hand in this step, so the vomiting and the contact found on the server at
  // the end must have come from the pass.
  await desk.press('Next', 'Analyse →')
  await desk.button('Review complete — Disposition →').last().click()
  await desk.isolateAndFile()

  const [screening] = screeningsOf(NAMED_PASSES.feverish)
  // Searches again at each call, because the case arrives later by sync. The case points to its
  // screening by the uuid that the client gave it.
  const filed = () =>
    rowsOf(app.server.state, 'secondary_screenings').find(
      held => held.primary_screening_id === screening?.client_uuid,
    )
  // A case can be on the server before it has been filed, so the wait is for its disposition and
  // not just for the case.
  await vi.waitFor(() => expect(filed()?.final_disposition).toBeTruthy(), WAIT)
  expect(filed()).toMatchObject({
    traveler_full_name: 'Odile Kabongo',
    temperature_value: 39.2,
    symptoms: expect.arrayContaining([expect.objectContaining({ symptom_code: 'vomiting' })]),
    exposures: [{ exposure_code: 'CONTACT_PERSON_INFECTIOUS', response: 'YES' }],
  })
})

test('the first scan ever works without a network, and is recorded once', async () => {
  const page = await openAs('screener')
  // This is the part of the token after the dot, which must not turn up in any log or storage at
  // the end.
  const [, code = ''] = NAMED_PASSES.well.token.split('.')
  const logs: string[] = []
  page.on('console', message => logs.push(message.text()))
  const keptFiles = () =>
    page.evaluate(async () => {
      const [name = ''] = await caches.keys()
      return (await (await caches.open(name)).keys()).map(({ url }) => url).join()
    })
  // The reader has to be in the cache before the network goes, since this page has not scanned
  // anything that would have loaded it.
  await vi.waitFor(async () => expect(await keptFiles()).toMatch(/zxing_reader.*wasm/), WAIT)

  await goOffline(page)
  await showToCamera(page, 'pass')
  await goTo(page, SCANNER)
  await card(page, 'No connection · nothing recorded yet').waitFor()
  await showToCamera(page, null)
  await press(page, 'Save · record when online')
  await card(page, 'Saved · will sync').waitFor()
  await press(page, '1 scans waiting to sync')
  // Gives any late step of the scanner time to show itself: afterwards the address must still be
  // the sync screen and no camera may be on.
  await page.waitForTimeout(3000)
  expect(page.url()).toMatch(/#\/sync$/)
  expect(await liveCameras(page)).toBe(0)

  // To the phone a lost answer looks like a failure, so it sends again. More than one request but
  // a single screening shows that the repeat is not recorded twice. This must be set before the
  // network returns.
  app.server.fail('/self-screenings', { loseAnswer: true })
  await page.context().setOffline(false)
  const sendings = () => app.server.requests.filter(({ path }) => path.includes('J6FG/route'))
  await vi.waitFor(() => expect(sendings().length).toBeGreaterThan(1), WAIT)
  expect(screeningsOf(NAMED_PASSES.well)).toHaveLength(1)

  const uploaded = app.server.requests.filter(({ path }) => path === '/client-logs')
  const kept = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))
  const everyLog = JSON.stringify([logs, uploaded, kept])
  // Shows that the collected logs really include this scan; without it, the absence of the code
  // below would prove little.
  expect(everyLog).toContain('scan queued offline')
  expect(everyLog).not.toContain(code)
})

test('who is recorded after the officer has gone back leaves the form, and a referral or failure is told there', async () => {
  const page = await openAs('screener')
  const desk = screeningDesk(page)
  const { flagged, byPassport } = NAMED_PASSES
  const temperature = page.locator('#ps-temp')
  await goTo(page, '/PrimaryScreening')
  await desk.choice('→ Entry').click()

  // Types 39.4 first, then scans from step 1 and goes back while the recording is still on its
  // way. This works only if the caller has made the server slow beforehand.
  async function recordAndGoBack({ token }: { token: string }) {
    await desk.press('Type instead')
    await page.getByRole('button', { name: /^Step 4/ }).click()
    await temperature.fill('39.4')
    await page.getByRole('button', { name: /^Step 1/ }).click()
    await showToCamera(page, { svg: await codePicture(token) })
    await press(page, 'Scan document')
    await card(page, 'Symptoms reported').waitFor()
    await press(page, 'Start secondary screening')
    await page.goBack()
  }

  // The two entries are meant for two requests in turn: the one that follows the scan is answered
  // at once, and the recording takes four seconds, so that going back comes first.
  app.server.fail('/self-screenings', { delayMs: 0 })
  app.server.fail('/self-screenings', { delayMs: 4000 })
  await recordAndGoBack(flagged)
  // Proves that the recording was still open when the officer went back; otherwise the lines below
  // would test the ordinary case.
  expect(screeningsOf(flagged)).toEqual([])
  await desk.read('Type instead')
  await desk.read(/^Referred for screening · .+ · QV/)
  expect(screeningsOf(flagged)).toHaveLength(1)

  app.server.fail('/self-screenings', { delayMs: 0 })
  app.server.fail('/self-screenings', { delayMs: 4000, status: 500 })
  await recordAndGoBack(byPassport)
  await desk.read(/^Screening not recorded · QVH7/)
  // After a failure the traveller is still to be dealt with, so the temperature typed before the
  // scan must stay on the form.
  expect(await temperature.inputValue()).toBe('39.4')
})

test('a recorded pass is not read again while its traveller holds it up, by either camera', async () => {
  const page = await openAs('screener')
  const passedOver = page.getByText('Already scanned — next traveller').first()

  /** The passes of the other tests are used up. */
  async function showNewPass(reference: string) {
    const token = `${reference}.5f0c9a7e41d2b863a05c7f19`
    // The server must know the pass before the camera shows it. It copies the answers of the well
    // pass under a token of its own.
    issueNamedPass(app.server.state, { ...NAMED_PASSES.well, token })
    await showToCamera(page, { svg: await codePicture(token) })
  }

  // The pass stays in front of the camera all the while. The notice is awaited again after five
  // seconds, so a second reading that replaced it in the meantime would be noticed.
  async function record() {
    await card(page, 'No symptoms reported').waitFor()
    await press(page, 'Record · cleared')
    await card(page, 'Screening recorded').waitFor()
    await passedOver.waitFor()
    await page.waitForTimeout(5000)
    await passedOver.waitFor()
  }
  await showNewPass('QVWA5M8R3KWC6X')
  await goTo(page, SCANNER)
  await record()
  // Only the recorded pass is passed over; a different one must be read straight away by the same
  // scanner.
  await showToCamera(page, 'otherPostPass')
  await card(page, 'Screen at Kavelia International Airport').waitFor()

  await goTo(page, '/PrimaryScreening')
  await screeningDesk(page).choice('→ Entry').click()
  await showNewPass('QVWB5M8R3KWC6X')
  await press(page, 'Scan document')
  await record()
  await showToCamera(page, 'passport')
  await page.getByText('Checks passed').waitFor()
})

test('a code in a moving hand is read within a second, also after a long wait', async () => {
  const page = await openAs('screener')
  await showToCamera(page, null)
  await goTo(page, SCANNER)
  await page.locator('[data-state=scanning]').waitFor()
  await page.waitForTimeout(10_000)
  await expectAccessible(page)
  await showToCamera(page, 'otherPostPass', { sway: 40 })
  // Either state counts as read, because verifying may already be over when the page is looked at.
  // The limit of 1000 ms is the requirement itself.
  await page.locator('[data-state=verifying], [data-state=result]').waitFor({ timeout: 1000 })
  await card(page, 'Screen at Kavelia International Airport').waitFor()

  await press(page, 'Back')
  await page.getByRole('button', { name: /Samuel Otieno/ }).waitFor()
  expect(await liveCameras(page)).toBe(0)
  await expectAccessible(page)
  await press(page, 'Samuel Otieno')
  await page.getByText('Visited an endemic / outbreak area (Guinea)').waitFor()
  await expectAccessible(page)

  // Two sheets go with their screen, and the next one can be reached.
  await press(page, 'Close alert (note required)')
  await page.getByLabel('Resolution note').waitFor()
  await goTo(page, SCANNER)
  await card(page, 'Screen at Kavelia International Airport').waitFor()
})

test('without a camera a photo serves, and a traveller without a pass gets a link', async () => {
  const page = await openAs('screener')
  // The refusal has to be in place before the scanner opens and asks for the camera.
  await refuseCamera(page)
  await goTo(page, SCANNER)
  await page.getByText('Camera permission needed').waitFor()

  async function choosePhoto(svg: string) {
    // The wait begins before the press and is awaited after it; started later, it could miss the
    // chooser.
    const chooser = page.waitForEvent('filechooser')
    await press(page, 'Scan from photo')
    const file = { name: 'photo.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(svg) }
    await (await chooser).setFiles(file)
  }
  // The two photos fail differently: a document that is no pass only gives a message, while a
  // revoked pass is recognised and refused on a card.
  await choosePhoto(await PRACTICE_DOCUMENTS.boardingPass.draw())
  await page.getByText('No pass found in that photo — use Enter code.').waitFor()
  await choosePhoto(await PRACTICE_DOCUMENTS.revokedPass.draw())
  await card(page, 'Pass cannot be used').waitFor()

  await press(page, 'No pass? Show QR')
  await page.getByRole('img', { name: 'QR code for traveller self-screening' }).waitFor()
  const link = `${app.url}staging/self-screen?poe=Northgate%20Land%20Post`
  // The link must show its full address as its name and lead to that same address, with the spaces
  // in the post's name written as %20.
  expect(await page.getByRole('link', { name: link }).getAttribute('href')).toBe(link)
  await expectAccessible(page)
})
