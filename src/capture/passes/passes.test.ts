/*
 * Plays the capture flow from end to end: tests emit scanner events or act as the officer, then
 * check the shared capture state and the intake made from its draft. Every test begins with its
 * own camera and a started scanner. Camera answers can be held back and released once the scan has
 * moved on, and pass() lets time run, so that late results and time limits occur in a fixed order.
 * Calls marked void are left running on purpose, because the test has to act before they end.
 */
import { beforeEach, describe, expect, it, onTestFinished } from 'vitest'
import { boardingPassText } from '@/recognition/barcodes/testPayloads'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { onAppEvent } from '@/records/appEvents'
import { toScreeningIntake } from '@/screening/primary/documents/screeningIntake'
import { passIsDone } from '@/selfscreen/heldPass'
import { referenceOf } from '@/selfscreen/passText'
import { startScanner, stopScanner } from '../engine/controller'
import { HEALTH_PASS_EVENT } from '../engine/events'
import { capPulse } from '../engine/feedback'
import { resumeScanning } from '../engine/resumeScanning'
import { closeEditor } from '../engine/shots'
import { cap } from '../engine/state'
import { saveCaptureSettings } from '../settings/captureSettings'
import { found, holdBack, pass, type StandInCamera, standInCamera, zone } from '../testing'
import { addDocument, removeAttached } from './accompanying'
import { captureDecision, capturePhoto } from './captureDecision'
import { awaitEnrichment } from './liveZone'
import { applyPastedMrz, startManual } from './manualDrafts'
import { chooseFamily, officerEdit } from './refreshDraft'

const TOKEN = 'QVB3N8W5DYJ6FG.5f0c9a7e41d2b863'
/**
 * The spaces around the token matter: the tests expect the bare token, so it has to come out
 * trimmed.
 */
const healthPass = { format: 'QR_CODE', rawValue: ` ${TOKEN} ` }
const boardingPass = { format: 'PDF417', rawValue: boardingPassText() }
/**
 * An empty name leaves the name line out, which gives a certificate that tells nobody's name.
 */
const certificateOf = (name: string, ...more: string[]) => [
  'INTERNATIONAL CERTIFICATE OF VACCINATION',
  'OR PROPHYLAXIS',
  'YELLOW FEVER',
  ...(name && [`Name: ${name}`]),
  ...more,
]
/**
 * Read as x, y pairs, these are the corners of a rectangle 0.8 wide and 0.4 high.
 */
const PAGE = [0.1, 0.3, 0.9, 0.3, 0.9, 0.7, 0.1, 0.7]
/**
 * The lines hold no letters, so that just their number counts: manyLines(2) gives "~~ 0" and "~~
 * 1".
 */
const manyLines = (count: number) => Array.from({ length: count }, (_, line) => `~~ ${line}`)

let camera: StandInCamera
beforeEach(async () => {
  camera = standInCamera()
  await startScanner()
})

/**
 * Names the readings asked for, in order and without the scan's prefix: "s3-main-raw" with
 * barcodeOnly set becomes "main-raw codes".
 */
const requests = () =>
  camera.ocr.mock.calls.map(
    ([{ requestId, barcodeOnly }]) =>
      requestId.replace(/^s\d+-/, '') + (barcodeOnly ? ' codes' : ''),
  )

describe('a photo', () => {
  it.each([
    ['thin beside the live text', found(manyLines(4)), ['main', 'main-raw', 'pass1', 'pass2']],
    ['without a code', found(manyLines(12)), ['main', 'main-raw codes', 'pass1', 'pass2']],
    ['complete', found(manyLines(12), { barcodes: [boardingPass] }), ['main', 'pass1', 'pass2']],
  ])('whose crop is %s is read in these passes', async (_, answer, expected) => {
    // Ten live lines are what the crop is compared with. Four fall short, so main-raw is read in
    // full; twelve without a code leave main-raw to be read for codes; twelve with a code make it
    // needless.
    await camera.events.emit('ocrText', found(manyLines(10)))
    camera.ocr.mockResolvedValue(answer)
    await captureDecision(true)
    expect(requests()).toEqual(expected)
  })

  it('gives its draft before the further frames are read, and survives their failure', async () => {
    camera.ocr
      .mockResolvedValueOnce(found([], { mrz: zone() }))
      .mockRejectedValueOnce(new Error('lost'))
    const letRead = holdBack(camera.ocr)
    void captureDecision(true)
    await pass()
    // The surname is shown while reading still stands at 2, so the draft has not waited for the
    // rest. The lost reading must not spoil the ok at the end.
    expect(cap).toMatchObject({ busy: true, reading: 2, draft: { surname: 'WANJIRU' } })
    await letRead()
    expect([cap.busy, cap.reading, capPulse.kind]).toEqual([false, 0, 'ok'])
  })

  it('of the shutter is deleted on a retake, and the camera goes on', async () => {
    // Not awaited, because the photo waits in the editor until closeEditor is called.
    void capturePhoto()
    await pass()
    expect([cap.editor !== null, cap.busy]).toEqual([true, false])
    // Null means a retake, so the picture has to go; handing back cap.editor, as a later test
    // does, keeps it.
    closeEditor(null)
    await pass()
    expect([camera.pictures.size, cap.paused]).toEqual([0, false])
  })

  it('under review is deleted by a stop, which leaves the next scan alone', async () => {
    void capturePhoto()
    await pass()
    // Neither the stop nor the new start has finished when the manual draft begins. Late clearing
    // up by the old scan would wipe that draft if it touched the shared state.
    void stopScanner()
    const starting = startScanner()
    startManual('other')
    await starting
    expect([camera.pictures.size, cap.editor, cap.draft?.source]).toEqual([0, null, 'manual'])
  })

  it.each([
    ['a new scan', () => stopScanner().then(() => startScanner())],
    ['"Try again"', resumeScanning],
  ])('that is still being read shows nothing after %s', async (_, goOn) => {
    const letRead = holdBack(camera.ocr)
    void captureDecision(true)
    await pass()
    await goOn()
    // The answer comes after the scan has moved on, so it may neither set a draft nor pause the
    // camera again.
    await letRead()
    expect([cap.draft, cap.paused]).toEqual([null, false])
  })

  it('of a stopped camera does not end the next decision', async () => {
    const letFirst = holdBack(camera.capture)
    void captureDecision(true)
    await stopScanner()
    await startScanner()
    holdBack(camera.capture)
    void captureDecision(true)
    // The first picture arrives while the second decision waits for its own. It must be deleted
    // without clearing busy, which by now belongs to the second.
    await letFirst()
    expect([cap.busy, cap.paused, camera.pictures.size]).toEqual([true, false, 0])
  })
})

describe('the live text before a photo', () => {
  // Of the texts in this group only this one has a date of birth, so a date in the draft proves
  // that the live text was used.
  const GRACE = certificateOf('GRACE BANDA', 'Date of birth: 14.02.1990', 'Sex: F')
  const JOSEPH = ['Surname: PHIRI', 'First names: JOSEPH', 'Card No: 246810/12/1']
  const seeText = (lines: string[]) => camera.events.emit('ocrText', found(lines))
  async function loseOutline(frames: number) {
    for (let frame = 0; frame < frames; frame++) {
      await camera.events.emit('docQuad', { found: false })
    }
  }

  // Four frames without an outline pass as a flicker and five drop the live text. In the last row
  // the photo names nobody, so the latest named live text, JOSEPH PHIRI, decides whose document it
  // is; GRACE BANDA shares no word with it, and her date is left out.
  it.each<[string, string[], () => unknown, string | null]>([
    ['of a certificate held steadily', certificateOf('GRACE BANDA'), () => {}, '1990-02-14'],
    ['over a flicker of the outline', certificateOf(''), () => loseOutline(4), '1990-02-14'],
    ['before an empty frame', certificateOf(''), () => seeText([]), null],
    ['before the outline was lost', certificateOf(''), () => loseOutline(5), null],
    ['of another holder by the photo', JOSEPH, () => {}, null],
    [
      'of another holder by a later frame',
      certificateOf(''),
      () => seeText(certificateOf('JOSEPH PHIRI')),
      null,
    ],
  ])('%s', async (_, photographed, meanwhile, dateOfBirth) => {
    // Otherwise the steady outline could set off a photo before the test has shown its frames.
    await saveCaptureSettings({ autoCapture: false })
    await camera.events.emit('docQuad', { found: true, p: PAGE })
    await seeText(GRACE)
    await meanwhile()
    camera.ocr.mockResolvedValue(found(photographed))
    await captureDecision(true)
    expect(cap.draft?.dateOfBirth).toBe(dateOfBirth)
  })

  it('is not of the document that is added', async () => {
    await seeText(GRACE)
    // The zone makes the main document, so the text seen before it may not lend its date to the
    // one added next.
    await camera.events.emit('mrz', zone())
    await addDocument()
    await captureDecision(true)
    expect(cap.attached).toMatchObject([{ role: 'supporting', draft: { dateOfBirth: null } }])
  })
})

describe('a live zone', () => {
  it('is shown before its photo is taken; a confirmation waits six seconds at most', async () => {
    // The photo is never delivered, which leaves the time limit as the one thing that can end the
    // wait.
    holdBack(camera.capture)
    await camera.events.emit('mrz', zone())
    expect(cap.draft).toMatchObject({ documentNumber: 'AK0512345', confidence: 'validated' })
    let hasWaited = false
    void awaitEnrichment().then(() => (hasWaited = true))
    // The limit is 6000 ms: after 5999 the confirmation still waits, and one more millisecond
    // frees it.
    await pass(5999)
    expect(hasWaited).toBe(false)
    await pass(1)
    expect(hasWaited).toBe(true)
  })

  it('whose photo comes after "Try again" leaves the camera running', async () => {
    const letTake = holdBack(camera.capture)
    await camera.events.emit('mrz', zone())
    await resumeScanning()
    // By now the session is another and no main document is held, so enrichAfterLiveMrz releases
    // the shot without pausing the camera.
    await letTake()
    expect([cap.paused, cap.evidence, camera.pictures.size]).toEqual([false, null, 0])
  })

  it('keeps the officer’s word through every later reading', async () => {
    const letRead = holdBack(camera.ocr)
    await camera.events.emit('mrz', zone())
    officerEdit('surname', 'WANJIKO')
    // A second edit of the same field replaces the first.
    officerEdit('surname', 'WANJIKU')
    // Clearing a field is an edit as well: the zone's nationality may not come back with a later
    // refresh.
    officerEdit('nationality', null)
    chooseFamily('diplomatic_passport')
    // Lets the enrichment finish, which fuses the draft again; the extended text below does so
    // once more.
    await letRead()
    const lines = [{ text: 'Иванова', script: 'Cyrillic' }]
    await camera.events.emit('ocrExtended', {
      lines,
      scripts: ['Latin', 'Cyrillic'],
      requestId: 'r',
    })
    // Latin is left out, since onExtendedText lists the other scripts alone.
    expect(cap.scripts).toEqual(['Cyrillic'])
    expect(cap.draft).toMatchObject({
      surname: 'WANJIKU',
      nationality: null,
      docLabel: 'Diplomatic passport',
      fields: { surname: { status: 'edited' } },
    })
  })
})

describe('a live code', () => {
  it('gives its draft even when the photo fails', async () => {
    // With no picture to read, the draft has to come from the code itself, which onBarcode hands
    // over as the seed.
    camera.capture.mockRejectedValue(new Error('no memory'))
    await camera.events.emit('barcode', boardingPass)
    expect(toScreeningIntake(cap.draft)).toMatchObject({ kind: 'bcbp' })
  })

  it('of a boarding pass does not rename the passport that it lies in', async () => {
    // The passport's zone names someone other than the boarding pass does, and the intake must
    // follow the passport.
    camera.ocr.mockResolvedValue(
      found([], { mrz: zone({ surname: 'TAVARES', givenNames: 'RUI' }) }),
    )
    await camera.events.emit('barcode', boardingPass)
    expect(toScreeningIntake(cap.draft)).toMatchObject({ doc: { name: 'TAVARES RUI' } })
  })

  it('of a boarding pass takes the name that the officer corrects', async () => {
    await camera.events.emit('barcode', boardingPass)
    const read = toScreeningIntake(cap.draft)
    officerEdit('surname', 'OKELLO')
    // The given name from the code stays when the surname alone is corrected.
    expect(toScreeningIntake(cap.draft)).toMatchObject({ payload: { name: 'GRACE OKELLO' } })
    officerEdit('givenNames', 'PAUL MR')
    // Narrows the type, so that the payload can be spread below.
    if (!read.ok || read.kind !== 'bcbp') throw new Error('No boarding pass')
    const payload = { ...read.payload, name: 'PAUL OKELLO' }
    // The title MR is dropped from the name, and everything else in the payload equals what was
    // read before the edits.
    expect(toScreeningIntake(cap.draft)).toEqual({ ...read, payload })
  })

  it('that names nobody is only remarked on', async () => {
    await camera.events.emit('barcode', { format: 'QR_CODE', rawValue: 'https://shop.example/x' })
    // An empty frame right after the code must not push the remark away at once.
    await camera.events.emit('docQuad', { found: false })
    expect(cap.hint.text).toMatch(/ · not a health pass or ID · keep the camera on the document$/)
    // After 2.5 seconds the remark has given way to the usual prompt.
    await pass(2500)
    expect([cap.hint.text, cap.draft]).toEqual(['Place the document in the frame', null])
  })
})

describe('a health pass', () => {
  it('goes to who listens, also from a later frame of a photo', async () => {
    const taken: unknown[] = []
    // Removes the listener when the test ends; otherwise it would also take the pass in the next
    // test, which needs one that nobody takes.
    onTestFinished(
      onAppEvent(HEALTH_PASS_EVENT, (detail, event) => {
        taken.push(detail)
        // Cancelling the event is how a listener takes the pass, and divertHealthPass then makes
        // no draft.
        event.preventDefault()
      }),
    )
    // The pass appears in pass1 alone. Once it is found there, pass2 is no longer asked for.
    camera.ocr.mockImplementation(async ({ requestId }) =>
      found([], { barcodes: requestId.endsWith('pass1') ? [healthPass] : [] }),
    )
    await captureDecision(true)
    expect([taken, cap.draft, camera.pictures.size]).toEqual([[{ token: TOKEN }], null, 0])
    expect(requests()).not.toContain('pass2')
  })

  it('that nobody takes stays a pass, whatever is typed into its draft', async () => {
    await camera.events.emit('barcode', healthPass)
    // The typed surname must not turn the pass into an ordinary document: the intake still carries
    // the token.
    officerEdit('surname', 'OKELLO')
    expect([cap.draft?.docLabel, cap.paused]).toEqual(['Health pass', true])
    expect(toScreeningIntake(cap.draft)).toEqual({ ok: true, kind: 'health_pass', token: TOKEN })
  })
})

describe('a health pass that is recorded already', () => {
  const onPhoto = () => camera.ocr.mockResolvedValue(found([], { barcodes: [healthPass] }))

  // Runs after the outer beforeEach, so the scanner is already started when the pass is marked as
  // recorded.
  beforeEach(() => passIsDone(referenceOf(TOKEN)))

  it('is passed over while it is held up, also on a photo that the camera takes by itself', async () => {
    for (let seconds = 0; seconds < 10; seconds += 1) {
      await camera.events.emit('barcode', healthPass)
      await pass(1000)
    }
    // A slow phone reads a picture for longer than a pass is away before it counts again.
    const takenAt = Date.now()
    await pass(6000)
    // The code arrives six seconds late but carries the time of its picture, and isStillHeldUp is
    // given that time. The delay in reading therefore does not count as absence.
    await camera.events.emit('barcode', { ...healthPass, takenAt })
    expect(cap.draft).toBeNull()
    onPhoto()
    const letRead = holdBack(camera.ocr)
    void captureDecision(true)
    // The photo takes just as long to read, and its pass must still be passed over.
    await pass(6000)
    await letRead()
    expect([cap.draft, cap.paused]).toEqual([null, false])
    expect(cap.hint.text).toBe('Already scanned — next traveller')
  })

  // Shows an outline every 100 ms and the code at multiples of readEveryMs. With the default, ms %
  // Infinity is ms itself, so the code is read once, at 0, and not again during that hold.
  const hold = async (seconds: number, readEveryMs = Number.POSITIVE_INFINITY) => {
    for (let ms = 0; ms < 1000 * seconds; ms += 100) {
      if (ms % readEveryMs === 0) await camera.events.emit('barcode', healthPass)
      await camera.events.emit('docQuad', { found: true, p: PAGE })
      await pass(100)
    }
  }

  it('gives way to a document that takes its place', async () => {
    // The code is read with each of the 20 frames, and the camera takes no photo by itself.
    await hold(2, 100)
    expect(camera.capture).not.toHaveBeenCalled()
    camera.ocr.mockResolvedValue(found(certificateOf('GRACE BANDA')))
    // The outline stays but the code is read just once more, so the camera photographs what now
    // lies there.
    await hold(3)
    expect(cap.draft).toMatchObject({ fullName: 'GRACE BANDA' })
  })

  it('is photographed once at most while it stays, however seldom it can be read', async () => {
    onPhoto()
    // Ten readings in 30 seconds, at 0, 3000 and so on up to 27000 ms. The gaps between them bring
    // about one photo, not one each.
    await hold(30, 3000)
    expect([cap.draft, camera.capture.mock.calls.length]).toEqual([null, 1])
  })

  it('counts once it has been away, and on a photo that the officer takes', async () => {
    onPhoto()
    void capturePhoto()
    await pass()
    // Accepts the picture. A photo that the officer takes counts even though the pass is recorded
    // and has not been away.
    closeEditor(cap.editor)
    await pass()
    expect(cap.draft?.docLabel).toBe('Health pass')
    await resumeScanning()
    // Five seconds without a reading are enough for the pass to count as new.
    await pass(5000)
    await camera.events.emit('barcode', healthPass)
    expect(cap.draft?.docLabel).toBe('Health pass')
  })
})

describe('typed details', () => {
  async function photograph(texts: string[]) {
    camera.ocr.mockResolvedValue(found(texts))
    await captureDecision(true)
  }

  it.each([
    ['a typed draft', () => startManual('other')],
    ['a traveller without a document', () => startManual('none')],
    ['a photo with nothing to read', () => photograph([])],
    ['a photo of an unknown document', () => photograph(['Date of birth: 14/02/1990'])],
  ])('reach the form from %s', async (_, begin) => {
    await begin()
    officerEdit('surname', 'OKELLO')
    // The first edit settles the confidence, whatever it was before: startManual('none') begins
    // with 'none'.
    expect(cap.draft?.confidence).toBe('manual')
    expect(toScreeningIntake(cap.draft)).toMatchObject({ doc: { name: 'OKELLO' } })
  })

  it('replace a whole name that was misread', async () => {
    // The code gives one whole name, so surname and given names have no values of their own to
    // correct.
    const rawValue = JSON.stringify({ name: 'JOHN DOF', passportNumber: 'A1234567' })
    await camera.events.emit('barcode', { format: 'QR_CODE', rawValue })
    expect(cap.draft?.fullName).toBe('JOHN DOF')
    officerEdit('surname', 'DOE')
    officerEdit('givenNames', 'JOHN')
    // The form's name is put together from the typed parts, and the misread whole name is gone.
    expect(toScreeningIntake(cap.draft)).toMatchObject({ doc: { name: 'DOE JOHN' } })
  })

  it('may be no more than a number', () => {
    startManual('none')
    officerEdit('documentNumber', 'A1234567')
    expect(toScreeningIntake(cap.draft)).toMatchObject({ doc: { passport_no: 'A1234567' } })
  })

  it('may be a pasted zone, whose checks count', () => {
    // The elements are evaluated in order, so the draft is looked at after the failed call: a text
    // without a zone must leave the state as it was.
    expect([applyPastedMrz('hello'), cap.draft]).toEqual([false, null])
    expect(applyPastedMrz(passportLines().join('\n'))).toBe(true)
    expect(cap.draft).toMatchObject({ source: 'manual', confidence: 'validated' })
  })

  it('keep the number of a zone as it was typed, and offer the repair', () => {
    const [name, data] = passportLines({ issuer: 'GBR', number: '501234567' })
    // Replaces the first character of the data line, making 501234567 into S01234567, a common
    // confusion of 5 and S. The check digit then fails for the number while the one for the birth
    // date still holds.
    applyPastedMrz(`${name}\nS${data.slice(1)}`)
    expect(cap.draft).toMatchObject({
      documentNumber: 'S01234567',
      confidence: 'extracted',
      checks: { documentNumber: false, dateOfBirth: true },
    })
    // The repaired number is merely offered as an alternative; the typed one is not overwritten.
    const offered = cap.draft?.fields?.documentNumber?.alternatives
    expect(offered?.map(({ value }) => value)).toContain('501234567')
  })

  it.each<[string, () => unknown, object]>([
    ['typed details', () => startManual('other'), { passport_no: '', checksums: null }],
    ['no document', () => startManual('none'), { passport_no: '', checksums: null }],
    [
      'a pasted zone',
      () => applyPastedMrz(passportLines({ number: 'BX7700112' }).join('\n')),
      { passport_no: 'BX7700112', document_number_alternatives: [] },
    ],
  ])('begin from nothing, whatever the camera reads meanwhile: %s', async (_, begin, doc) => {
    const letRead = holdBack(camera.ocr)
    await camera.events.emit('mrz', zone())
    // Kept from before begin() replaces the document, so that the late text below can name the
    // session it was read in.
    const { session } = cap
    begin()
    officerEdit('surname', 'OKELLO')
    officerEdit('givenNames', 'PETER')
    // Releases the readings of the abandoned document once the officer has typed the new details.
    await letRead()
    const late = { lines: [{ text: 'Surname: WANJIRU' }], scripts: [], requestId: 'r', session }
    await camera.events.emit('ocrExtended', late)
    expect(toScreeningIntake(cap.draft)).toMatchObject({ doc: { name: 'OKELLO PETER', ...doc } })
    expect([cap.evidence, camera.pictures.size, cap.reading]).toEqual([null, 0, 0])
    // Searches the whole draft, so that the old number cannot hide in a field or among the
    // alternatives.
    expect(JSON.stringify(cap.draft)).not.toContain('AK0512345')
  })

  it('of a review that is gone do not reach the next traveller', async () => {
    startManual('other')
    await resumeScanning()
    // No draft is open here, so the edit has to vanish instead of waiting for the next one.
    officerEdit('surname', 'OKELLO')
    await camera.events.emit('mrz', zone())
    expect(cap.draft?.surname).toBe('WANJIRU')
  })
})

describe('an accompanying document', () => {
  it('is attached with its own photo, and never mixed with the main one', async () => {
    const letRead = holdBack(camera.ocr)
    // The first reading is answered and the others stay held back, so the main document is still
    // being read when another is added.
    camera.ocr.mockResolvedValueOnce(found([], { mrz: zone() }))
    await camera.events.emit('mrz', zone())
    const { evidence } = cap
    await addDocument()
    await letRead()
    expect([cap.draft, cap.paused]).toEqual([null, false])

    await camera.events.emit('barcode', boardingPass)
    // The missing birth date shows that nothing of the passport has run into the boarding pass.
    expect(cap.attached).toMatchObject([{ role: 'boarding', draft: { dateOfBirth: null } }])
    // The main document is back under review with the very evidence it had before.
    expect(cap).toMatchObject({ evidence, draft: { documentNumber: 'AK0512345' } })
    removeAttached(0)
    expect(camera.pictures.size).toBe(4)
  })

  it('that cannot be photographed brings the main one back', async () => {
    await camera.events.emit('mrz', zone())
    await addDocument()
    // Set after the main document is in place, so that the failure strikes the added one alone.
    camera.capture.mockRejectedValue(new Error('no memory'))
    await capturePhoto()
    expect(cap).toMatchObject({ paused: true, attached: [], draft: { surname: 'WANJIRU' } })
  })
})
