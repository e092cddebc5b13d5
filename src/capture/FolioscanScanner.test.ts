import { mount, type VueWrapper } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { logger } from '@/records/logger/logger'
import { find, press, pressBackKey, shown, textOf, told, type } from '@/shell/testing'
import { cap } from './engine/state'
import FolioscanScanner from './FolioscanScanner.vue'
import { officerEdit } from './passes/refreshDraft'
import { found, holdBack, pass, type StandInCamera, standInCamera, zone } from './testing'

let camera: StandInCamera
let host: VueWrapper
let records: string[]
/**
 * One button serves all tests; it stands for the control that opened the scanner.
 */
const opener = document.createElement('button')

beforeEach(async () => {
  camera = standInCamera()
  records = []
  // Each message is kept with its level, so a test can compare the entire log of a scan and notice
  // a second record.
  for (const level of ['info', 'warn'] as const) {
    vi.spyOn(logger, level).mockImplementation(message => void records.push(`${level} ${message}`))
  }
  document.body.append(opener)
  // Focused before the scanner mounts, so that a test can check that the focus returns here.
  opener.focus()
  // The scanner asks to be closed through `update:open`. The prop has to follow, as it would with
  // `v-model`, or the scanner would stay open.
  const close = () => host.setProps({ open: false })
  host = mount(FolioscanScanner, {
    props: { open: true, poeName: 'Northgate', 'onUpdate:open': close },
  })
  await pass()
})
afterEach(() => {
  host.unmount()
  // Toasts are looked for in the whole document, and one that is left there could be found by the
  // next test.
  for (const toast of document.querySelectorAll('ion-toast')) toast.remove()
})

/**
 * Each emission is recorded as a list of arguments; `flat` turns these into a plain list of
 * results, empty when there was none.
 */
const results = () => host.emitted('result')?.flat() ?? []
const isOpen = () => document.querySelector('.scanner') !== null
/**
 * Goes from the text of a label to the input it belongs to; undefined when no label has that text.
 */
const field = (label: string) =>
  [...document.querySelectorAll('label')].find(element => textOf(element) === label)?.control

/**
 * The answer stays set, so every frame or photo read later in the test gives the same texts.
 */
async function photograph(...texts: string[]) {
  camera.ocr.mockResolvedValue(found(texts))
  await camera.events.emit('volumeKey', undefined)
  await press('Use')
}

/**
 * The default target is whatever has the focus at the time of the call. The event bubbles so that
 * listeners further up receive it too.
 */
async function pressKey(key: string, target = document.activeElement) {
  target?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  await pass()
}

describe('the host', () => {
  it('hands over a confirmed passport once, and keeps nothing of it', async () => {
    // The photo's reading is held back, so both presses come while it is still under way. Neither
    // may give a result before it ends.
    const letRead = holdBack(camera.ocr)
    await camera.events.emit('mrz', zone())
    await press('Confirm', '…')
    expect(results()).toEqual([])
    await letRead()

    // The lists must be equally long, so this also proves that the passport is handed over once.
    expect(results()).toMatchObject([
      { kind: 'passport', doc: { name: 'WANJIRU GRACE NJERI' }, mrz: passportLines() },
    ])
    expect(records).toEqual(['info scan ok live/auto: TD3'])
    expect([isOpen(), cap.draft, camera.pictures.size]).toEqual([false, null, 0])
    // No camera listener remains, and the focus is back on the button that had it.
    expect([camera.events.listeners, document.activeElement]).toEqual([0, opener])
    expect(host.emitted('dismissed')).toHaveLength(1)
  })

  // An untouched draft is a choice of the officer: it is logged as "no-document" and raises no
  // toast, unlike the scans in the next test.
  it('gives no result for an untouched "No document"', async () => {
    await press('No document', 'Confirm')
    expect([results(), isOpen()]).toEqual([[], false])
    expect(records).toEqual(['warn scan failed live/auto: no-document'])
    expect(document.querySelector('ion-toast')).toBe(null)
  })

  it.each<[string, () => Promise<void>]>([
    ['a card without name and number', () => photograph('NAMIBIA', 'Date of birth: 14/02/1990')],
    ['a photo without any text', () => photograph()],
    [
      'a traveller without a document or a name',
      async () => {
        // Entering the sex makes the draft a touched one, so the reason is "no-identity" and not
        // "no-document".
        await press('No document')
        officerEdit('sex', 'F')
      },
    ],
  ])('says that nothing can be taken over from %s', async (_, scan) => {
    await scan()
    await press('Confirm')
    expect([results(), isOpen()]).toEqual([[], false])
    expect(records).toEqual(['warn scan failed live/auto: no-identity'])
    await told('Nothing could be taken over from this document. Please type the details.')
  })

  // The print gives "OKELO" and the officer's "OKELLO" replaces it. Without a readable code there
  // are no flight legs, yet the result is still a boarding pass.
  it('takes the corrected name from a boarding pass whose code cannot be read', async () => {
    await photograph('BOARDING PASS', 'NAME: OKELO/PAUL MR', 'FLIGHT NO. ET0863', 'SEAT 23C')
    await press('Edit')
    await type('Surname', 'OKELLO')
    await press('Confirm')
    expect(results()).toMatchObject([{ kind: 'bcbp', name: 'PAUL OKELLO', legs: [] }])
  })

  it.each([
    ['the back key', pressBackKey],
    ['Escape', () => pressKey('Escape')],
  ])('closes a sheet first on %s, and then itself', async (_, goBack) => {
    // Each turn opens a sheet and goes back once, which may close the sheet but not the scanner.
    for (const button of ['No document', 'Type details']) {
      await press(button)
      await goBack()
      expect([isOpen(), shown('.sheet')]).toEqual([true, []])
    }
    await goBack()
    expect(isOpen()).toBe(false)
    // Removing the host after the scan was cancelled must not add a second record.
    host.unmount()
    expect(records).toEqual(['info scan failed live/auto: cancelled'])
  })

  it('has no picture, listener or timer left after fifty scans, however they end', async () => {
    // The endings take turns by remainder: 0 is confirmed, 1 is tried again and left, 2 is closed
    // by the host.
    for (let scan = 0; scan < 50; scan += 1) {
      await host.setProps({ open: true })
      await pass()
      // With remainders 1 and 2 the picture arrives after the scan has ended, and must still be
      // removed.
      const letTake = holdBack(camera.capture)
      await camera.events.emit('mrz', zone())
      if (scan % 3 === 0) await letTake()
      if (scan % 3 === 0) await press('Confirm')
      else if (scan % 3 === 1) await press('Try again', 'Back')
      else await host.setProps({ open: false })
      await letTake()
    }
    await pass(2500)
    // Remainder 0 occurs for 0, 3, up to 48, which makes 17 confirmed scans out of 50.
    expect(results()).toHaveLength(17)
    expect([camera.pictures.size, camera.events.listeners, vi.getTimerCount()]).toEqual([0, 0, 0])
    expect(camera.stop).toHaveBeenCalledTimes(50)
  }, 20_000)

  // The host goes away without closing the scanner first; that counts as cancelled and must end
  // the run.
  it('records a scan that it is removed in', () => {
    host.unmount()
    expect([records, cap.running]).toEqual([['info scan failed live/auto: cancelled'], false])
  })
})

describe('the scan screen', () => {
  it('tells what it sees of a zone', async () => {
    // Only the composite check differs between the two events: a failed one is named, a passed one
    // leaves the zone "stabilising".
    const partial = { layout: 'TD3', issuingState: 'KEN', documentNumber: 'AK05' } as const
    await camera.events.emit('mrzPartial', { ...partial, checks: { composite: false } })
    expect(textOf()).toContain('TD3 KEN AK05 — Check digits failed for: composite')
    await camera.events.emit('mrzPartial', { ...partial, checks: { composite: true } })
    expect(textOf()).toContain('TD3 KEN AK05 — stabilising')
  })

  it('cycles the enhancement, and has no automatic capture for barcodes', async () => {
    // The label carries the current mode, so each press finds its button only if the one before
    // has moved on to the next mode.
    for (const mode of ['Auto', 'Colour', 'Grey', 'B&W', 'Original'])
      await press(`Enhancement: ${mode}`)
    await press('Barcode')
    expect(shown('.chip')).toEqual(['Grid', 'Auto'])
  })

  it('takes a pasted zone, and keeps a text that is none', async () => {
    await press('Type details')
    // The volume key takes a photo elsewhere, but must not do so behind an open sheet; the last
    // line of this test checks that no picture exists.
    await camera.events.emit('volumeKey', undefined)
    await type('textarea', 'nonsense')
    await press('Confirm')
    expect(shown('[role=alert]')).toEqual(['Could not parse an MRZ from that text.'])
    // A readable zone is accepted even though the passport has expired; the expiry is shown with
    // the checks.
    await type('textarea', passportLines({ expiry: '200630' }).join('\n'))
    await press('Confirm')
    expect(textOf()).toMatch(/Checks passed \d+ y Expired 30 Jun 2020/)
    expect(camera.pictures.size).toBe(0)
  })
})

describe('the review', () => {
  // Holds no name, so each test can add its own name lines.
  const card = ['REPUBLIC OF KAVELIA', 'NRC No. 246810/12/1', 'Date of birth: 14/02/1990']

  it('offers the other readings of a field', async () => {
    // The photo reads WANJIKU where the live zone had WANJIRU, which leaves two readings of the
    // surname.
    camera.ocr.mockResolvedValueOnce(found([], { mrz: zone({ surname: 'WANJIKU' }) }))
    await camera.events.emit('mrz', zone())
    expect(textOf()).toContain('Needs attention: Surname')
    // The dot accepts either spelling, so the test does not depend on which of the two is offered
    // as the other reading.
    await press(/^Surname .* 1 alt/, /^WANJI.U · MRZ · \d+%$/)
    expect(shown('.field-row')[0]).toMatch(/Officer .* Edited$/)
    expect(textOf()).not.toContain('Needs attention')
  })

  it('counts frames, of which each may hold several readings', async () => {
    // Every frame gives the surname twice, as print and in the zone.
    camera.ocr.mockResolvedValue(found(['Surname: WANJIRU'], { mrz: zone() }))
    await camera.events.emit('volumeKey', undefined)
    await press('Use')
    // `\1` repeats the first number, so all sources must agree, whatever their count.
    expect(shown('.field-row')[0]).toMatch(/^Surname MRZ · (\d)\/\1 sources agree WANJIRU Agreed$/)
  })

  // Frames that repeat the same print may repeat the same misreading, so print stays at "Confirm".
  // A name in one piece fills the surname alone, and given names are then not listed as doubtful.
  it.each([
    ['in parts', ['Surname: PHIRI', 'Names: MARY'], 'PHIRI', 'Surname, Given names'],
    ['in one piece', ['Name: MARY PHIRI'], 'MARY PHIRI', 'Surname'],
  ])(
    'has print confirmed, however many photos agree: a name %s',
    async (_, lines, name, doubts) => {
      camera.ocr.mockResolvedValue(found([...card, ...lines]))
      await camera.events.emit('volumeKey', undefined)
      await press('Use')
      expect(shown('.field-row')[0]).toBe(`Surname Printed text ${name} Confirm`)
      expect(shown('.field-row')[3]).toBe('Date of birth Printed text 14 Feb 1990 Confirm')
      expect(textOf()).toContain(
        `Needs attention: ${doubts}, Date of birth, Nationality, Document no.`,
      )
      expect(textOf()).not.toMatch(/Agreed|sources agree/)
    },
  )

  it('offers the other readings of a name in one piece', async () => {
    camera.ocr.mockResolvedValue(found([...card, 'Name: MARY PHIRI']))
    // The single answer is used up first, whatever the order of these two lines: one frame reads
    // PHIRO and the later ones PHIRI.
    camera.ocr.mockResolvedValueOnce(found([...card, 'Name: MARY PHIRO']))
    await camera.events.emit('volumeKey', undefined)
    await press('Use')
    await press(/^Surname .* 1 alt/, /^MARY PHIRO/)
    expect(shown('.field-row')[0]).toMatch(/^Surname Officer .* MARY PHIRO Edited$/)
    await press('Confirm')
    expect(results()).toMatchObject([{ doc: { name: 'MARY PHIRO' } }])
  })

  it('keeps half-typed text and the focus while the photo is read', async () => {
    // Keeps the reading pending while the officer is already typing.
    const letRead = holdBack(camera.ocr)
    await camera.events.emit('mrz', zone())
    await press('Edit')
    await type('Date of birth (YYYY-MM-DD)', '19910304')
    const input = field('Surname')
    if (!(input instanceof HTMLInputElement)) throw new Error('No input')
    input.focus()
    // The value is set with an `input` event alone, as in the middle of typing, without the
    // `change` that follows on leaving a field.
    input.value = 'WANJ'
    input.dispatchEvent(new Event('input'))
    await letRead()
    // It must be the same element, not a new one drawn in its place, or the focus and the cursor
    // would be lost.
    expect([document.activeElement, input.value]).toEqual([input, 'WANJ'])

    // `click()` does not itself move the focus, so the half-typed "WANJ" has to count without the
    // field being left.
    find('Confirm')?.click()
    await pass()
    expect(results()).toMatchObject([{ doc: { name: 'WANJ GRACE NJERI', dob_iso: '1991-03-04' } }])
  })
})

describe('the crop editor', () => {
  // Each test here starts with a photo that is open in the editor.
  beforeEach(() => camera.events.emit('volumeKey', undefined))

  const processed = () => camera.process.mock.calls.map(([request]) => request)

  it('turns, enhances and crops the photo that is then read', async () => {
    // The second "Grey" changes nothing and causes no request, so four remain: the turn, the grey,
    // the moved corner and the full image.
    await press('Rotate', 'Grey', 'Grey', 'Adjust')
    await pressKey('ArrowRight', find('corner 1'))
    await press('Apply', 'Adjust', 'Full image', 'Apply', 'Use')
    // The first value of `quad` belongs to corner 1. One arrow key moves it by 0.005, from 0.1 to
    // 0.105, and the full image has no corners at all.
    expect(processed().map(({ rotate, enhance, quad }) => [rotate, enhance, quad?.[0]])).toEqual([
      [90, 'auto', 0.1],
      [90, 'gray', 0.1],
      [90, 'gray', expect.closeTo(0.105, 5)],
      [90, 'gray', undefined],
    ])
    expect(cap.evidence?.quadSource).toBe('none')
    // The text is read from a picture that still exists, not from one that an edit has replaced.
    expect(camera.pictures).toContain(camera.ocr.mock.calls[0]?.[0].path)
  })

  it('refuses crossed corners, and shows a failure', async () => {
    await press('Adjust')
    // 180 steps of 0.005 add up to 0.9, which takes the corner from 0.1 across to the right edge
    // and past its neighbour.
    for (let step = 0; step < 180; step++) await pressKey('ArrowRight', find('corner 1'))
    await press('Apply')
    expect(shown('[role=alert]')).toEqual(['Drag the corners onto the document edges.'])
    camera.process.mockRejectedValue(new Error('no memory'))
    await press('Auto edges', 'Apply')
    // The single request comes from the second "Apply"; the crossed corners were refused before
    // any picture was made.
    expect([shown('[role=alert]'), processed().length]).toEqual([['no memory'], 1])
  })

  it('leaves no picture when the scanner is closed while one is being made', async () => {
    await press('Rotate')
    // The first turn is finished and the second is held, so closing meets one picture that exists
    // and one that is still to come.
    const letProcess = holdBack(camera.process)
    await press('Rotate')
    await pressBackKey()
    await letProcess()
    expect([isOpen(), camera.pictures.size]).toEqual([false, 0])
  })

  it('does not give the next traveller a picture that was still being made', async () => {
    await press('Rotate')
    const letProcess = holdBack(camera.process)
    await press('Rotate')
    await pressBackKey()
    await host.setProps({ open: true })
    await pass()
    await camera.events.emit('volumeKey', undefined)
    // The editor of the next traveller, kept to compare after the late picture arrives.
    const { editor } = cap
    await letProcess()
    // Without this check, two missing editors would also pass as the same.
    expect(editor).not.toBeNull()
    expect(cap.editor).toBe(editor)
  })
})
