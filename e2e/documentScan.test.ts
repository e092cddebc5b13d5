/*
 * Holds documents up to a simulated camera and follows what is read through the review into the
 * capture form, or to the screen of a health pass. Most of the care goes to what must not happen:
 * data of one traveller showing up for the next, personal details in the scan records, or scanner
 * code loading with the form. What the camera shows is set apart from opening the scanner, so a
 * test chooses which comes first.
 */
import { expect, test } from 'vitest'
import { heading, field as printed, sheet, text } from '../app-server/documents/drawing'
import { isRecord } from '../src/records/guards'
import { goOffline, goTo, useApp } from './app'
import { liveCameras, refuseCamera, showToCamera } from './camera'
import { deskWithScanner, untilReadersKept } from './desks/documentScanner'

const app = useApp({ practice: true })

/**
 * Collects the scan entries from the bodies of all requests the server has had, in order of
 * arrival. A body without a list of records adds nothing.
 */
function scanRecords() {
  return app.server.requests
    .flatMap(({ body }): unknown[] =>
      isRecord(body) && Array.isArray(body.records) ? body.records : [],
    )
    .filter(isRecord)
    .filter(({ taxonomy }) => taxonomy === 'SCAN')
}

test('a passport, a card and a boarding pass fill the form without a network', async () => {
  const page = await app.open()
  const { review, openScanner, confirm, clear, read, press, field, choice, checkAccessible } =
    await deskWithScanner(page)
  // The readers have to be cached before the network goes, or there would be nothing to load them
  // from.
  await untilReadersKept(page)
  await goOffline(page)

  await showToCamera(page, null)
  await openScanner()
  await read('1080×1920')
  await checkAccessible()
  await showToCamera(page, 'passport', { sway: 3 })
  await review.getByText('Checks passed').waitFor()
  await checkAccessible()
  await confirm()
  await read('WANJIRU GRACE NJERI')
  await read(/Female · Passport · AK0512345 · Kenya/)
  await clear()

  await showToCamera(page, 'card', { sway: 3 })
  await openScanner()
  await confirm()
  await read('TAVARES RUI MIGUEL')
  await read(/Male · .* · 318452967 · Portugal/)
  await clear()

  await showToCamera(page, 'boardingPass', { sway: 3 })
  await openScanner()
  await confirm()
  // The dot takes any one character between the names, and either order passes: "WANJIRU/GRACE"
  // matches as "GRACE WANJIRU" does.
  expect(await field('Traveller full name').inputValue()).toMatch(/WANJIRU.GRACE|GRACE WANJIRU/)
  // The sex is chosen by hand here, unlike after the passport and the card, which brought it
  // along.
  await choice('Female').click()
  await press('Nowhere else')
  await read(/DR Congo.*KQ 555/)
  // Three scans have opened and closed the scanner by now, and none may leave a camera running.
  expect(await liveCameras(page)).toBe(0)

  await page.context().setOffline(false)
  // Back online, the entries arrive in the order of the scans. Waiting for all three also gives
  // the check below something to search, as an empty list would pass it.
  await expect
    .poll(() => scanRecords().map(({ message }) => message), { timeout: 15_000 })
    .toEqual(['scan ok live/auto: TD3', 'scan ok live/auto: TD1', 'scan ok live/auto: read'])
  // The scan entries may say how a reading went but not whom it concerned: no name, document
  // number or date of birth.
  expect(JSON.stringify(scanRecords())).not.toMatch(
    /WANJIRU|GRACE|TAVARES|MIGUEL|AK0512345|318452967|1990-02-14|1978-09-25/i,
  )
})

test('with the camera refused at the second traveller, nothing of the first is typed over', async () => {
  const page = await app.open()
  const { review, openScanner, confirm, clear, read, press, field, checkAccessible } =
    await deskWithScanner(page)
  await showToCamera(page, 'passport')
  await openScanner()
  await confirm()
  await clear()

  // The first traveller was read with a working camera, so there are details that could wrongly
  // return when the second is typed.
  await refuseCamera(page)
  await openScanner()
  await read('Camera permission denied')
  await press('Type details', 'Confirm')
  await field('Surname').fill('OKELLO')
  await field('Given names').fill('PETER')
  await review.getByLabel('Sex').click()
  await page.getByRole('listbox').waitFor()
  await page.keyboard.press('Escape') // Closes the list, and neither the review nor the scanner.
  await page.getByRole('listbox').waitFor({ state: 'detached' })
  await checkAccessible()
  // The value of an input is not part of the text content, so the field is checked apart from the
  // text of the review.
  expect(await field('Document no.').inputValue()).toBe('')
  expect(await review.textContent()).not.toMatch(/WANJIRU|Checks passed/)
  await confirm()
  // Surname and given names are typed apart and joined with the surname first.
  expect(await field('Traveller full name').inputValue()).toBe('OKELLO PETER')
  expect(await page.locator('body').textContent()).not.toMatch(/WANJIRU|AK0512345/)
})

/** No zone, two columns, and a line to sign on. */
const HOME_CARD = sheet(1000, 630, '#e9f0f7', [
  heading(40, 60, 'REPUBLIC OF KAVELIA', '#23457a'),
  heading(40, 110, 'NATIONAL REGISTRATION CARD', '#23457a'),
  printed(60, 170, 'NRC No.', '246810/12/3'),
  printed(560, 170, 'Nationality', 'ZIMBABWE'),
  printed(60, 260, 'Surname', 'MOYO'),
  printed(560, 260, 'Names', 'TENDAI'),
  printed(60, 350, 'Date of birth', '14.02.1990'),
  printed(560, 350, 'Sex', 'F'),
  printed(60, 440, 'Date of issue', '12.01.2018'),
  printed(560, 440, 'Date of expiry', '11.01.2039'),
  text(560, 590, 26, 'Holder Signature'),
])

test('a card without a zone is read column by column, as far as its frames agree', async () => {
  const page = await app.open()
  const { review, openScanner, confirm, read } = await deskWithScanner(page)
  await showToCamera(page, { svg: HOME_CARD })
  await openScanner()
  await review.waitFor({ timeout: 60_000 })
  // The review can open before the frames have settled on all fields, so its text is polled until
  // name and expiry are both there. The printed 11.01.2039 is read day first, as 11 Jan 2039.
  await expect
    .poll(() => review.textContent(), { timeout: 30_000 })
    .toMatch(/TENDAI MOYO.*11 Jan 2039/)
  // The date of issue, 12.01.2018, would show the card as expired if it were taken for the expiry.
  // The line to sign on must not end up as a value either.
  expect(await review.textContent()).not.toMatch(/Expired|SIGNATURE/)
  await confirm()
  // The review puts the given name first and the form the surname, so "TENDAI MOYO" becomes "MOYO
  // TENDAI".
  await read('MOYO TENDAI')
  await read(/Female · ID · 246810\/12\/3 · Zimbabwe/)
})

test('a passport that is read behind the typing sheet does not go under the typed name', async () => {
  const page = await app.open()
  const { openScanner, confirm, press, field } = await deskWithScanner(page)
  await showToCamera(page, null)
  await openScanner()
  // The typing sheet opens before the passport is shown, so the reading happens behind it.
  await press('Type details')
  await showToCamera(page, 'passport')
  // It has been read.
  await page.locator('.flash.ok').waitFor({ state: 'attached', timeout: 60_000 })
  const typing = page.getByRole('dialog', { name: 'Type details' })
  await typing.getByRole('button', { name: 'Confirm' }).click()
  await field('Surname').fill('OKELLO')
  await field('Given names').fill('PETER')
  await confirm()
  // The typed name wins as a whole, and the check below makes sure that neither the surname nor
  // the number of the passport shows beside it.
  expect(await field('Traveller full name').inputValue()).toBe('OKELLO PETER')
  expect(await page.locator('body').textContent()).not.toMatch(/WANJIRU|AK0512345/)
})

test('a health pass goes to its own screen, shown as a code or found by the passport', async () => {
  const page = await app.open()
  const { scanner, openScanner, confirm, read, press } = await deskWithScanner(page)
  await showToCamera(page, 'flaggedPass')
  // The button is pressed directly because `openScanner` would wait for a dialog, while this code
  // leads straight on to the screen of the pass.
  await page.getByRole('button', { name: 'Scan document' }).first().click()
  await read('Samuel Otieno')
  expect(await scanner.count()).toBe(0)

  await showToCamera(page, 'passportWithPass')
  await goTo(page, '/PrimaryScreening')
  await openScanner()
  await confirm()
  await read('Camille Moreau')
  await page.waitForURL('**/#/self-screening/scan*')

  // The same passport again: the pass is used, so it fills the form.
  await press('Record · cleared')
  // Recording the pass brings the scanner back by itself, so it is awaited here without being
  // opened.
  await scanner.waitFor()
  await confirm()
  await read('Already presented')
  await press('Record by hand')
  await read('MOREAU CAMILLE')
})

test('the form loads nothing of the scanner; its first photo is checked, turned and read', async () => {
  // A service worker could fetch or answer for scripts on its own, which would blur what the form
  // itself asks for.
  const page = await app.open({ serviceWorkers: 'block' })
  const scripts = new Set<string>()
  page.on('request', request => request.resourceType() === 'script' && scripts.add(request.url()))
  // The page had loaded before the listener was attached, so it loads again to have its scripts
  // counted from the start.
  await page.reload()
  const { scanner, review, openScanner, choice, press, read, checkAccessible } =
    await deskWithScanner(page)
  // Scripts that the form fetches late have to be in the set before it is searched.
  await page.waitForLoadState('networkidle')

  // Of the screens, the camera, the taking in of frames and the reading of print.
  const marks = [
    'Place the document in the frame',
    'camera-no-picture',
    '`family-',
    'LIEU DE NAISSANCE',
  ]
  async function marksLoaded() {
    const code = (
      await Promise.all([...scripts].map(async url => (await fetch(url)).text()))
    ).join()
    // The filter keeps the order of `marks`, so a full result equals the list itself.
    return marks.filter(mark => code.includes(mark))
  }
  expect(await marksLoaded()).toEqual([])
  await showToCamera(page, null)
  await openScanner()
  // Finding all the marks now shows that they do occur in the loaded code, which gives the empty
  // result before the opening its meaning.
  expect(await marksLoaded()).toEqual(marks)

  await press('Auto')
  await choice('Photo').click()
  await showToCamera(page, 'passport')
  await read('Capturing')
  await press('Photo', 'Rotate', 'Rotate')
  await checkAccessible()
  await scanner.getByRole('button', { name: 'Use' }).click()
  await review.getByRole('heading', { name: 'GRACE NJERI WANJIRU' }).waitFor()
})
