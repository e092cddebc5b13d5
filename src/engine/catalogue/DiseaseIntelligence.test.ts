/*
 * Drives the disease catalogue screen through its visible buttons and texts, with the real engine
 * loaded once for all tests. A test opens the screen, waits until loading is over, presses buttons
 * by name and compares card counts or texts. The helpers depend on one another: press looks in an
 * open sheet before the page, so a sheet has to be closed before a button of the page can be
 * reached. Two tests change what the screen finds on loading, once without the questionnaire and
 * once with a load that fails.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeAll, expect, test, vi } from 'vitest'
import { openScreen, textOf as textIn, type } from '@/shell/testing'
import * as engineLoader from '../loadDiseaseEngine'

beforeAll(async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  await engineLoader.loadDiseaseEngine()
})

async function openCatalogue() {
  await openScreen('/DiseaseInteligence', 'national')
  // Loading that failed ends the busy state as well, which the last test relies on.
  await vi.waitFor(() => expect(document.querySelector('[aria-busy]')).toBeNull())
}

const page = () => document.querySelector('#disease-catalogue')
const sheet = () => document.querySelector('ion-modal.show-modal')
/**
 * A card hidden by an inline style stays in the document, so only those still displayed count.
 */
const cards = () =>
  [...document.querySelectorAll<HTMLElement>('.catalogue-card')].filter(
    card => card.style.display !== 'none',
  ).length

/**
 * A missing element reads as empty text, so an expectation fails with a readable difference
 * instead of throwing.
 */
const textOf = (element: Element | null) => (element ? textIn(element) : '')

/** Presses the button of that name in the open sheet, else on the page. */
async function press(name: string) {
  const buttons = [...(sheet() ?? document).querySelectorAll('button')]
  const nameOf = (button: Element) => button.getAttribute('aria-label') ?? textOf(button)
  // The start of a name is enough, as in 'HIGH Resident of or travel', and the first match wins.
  // An aria-label goes before the visible text.
  const button = buttons.find(candidate => nameOf(candidate).startsWith(name))
  if (!button) throw new Error(`No button ${name}`)
  button.click()
  await flushPromises()
}

const sheetShows = (text: string) =>
  vi.waitFor(() => expect(textOf(document.querySelector('ion-modal.show-modal h2'))).toBe(text))

async function openDisease(name: string) {
  await press(`Open ${name}`)
  await sheetShows(name)
}

async function closeSheet() {
  await press('Close')
  // The closing takes time, and until the sheet is gone press would still search in it.
  await vi.waitFor(() => expect(sheet()).toBeNull())
}

test('counts what the engine knows and lists it under three tabs', async () => {
  await openCatalogue()
  expect(textOf(document.querySelector('.stats'))).toBe(
    '56 Diseases 5 IHR Tier 1 19 Exposures 83 Symptoms 9 Override Rules',
  )
  expect(cards()).toBe(56)
  await press('Exposures tab')
  // These 19 come from the questionnaire; the engine's own list is longer and used only without
  // it.
  expect(cards()).toBe(19)
  await press('Triage Rules tab')
  expect(cards()).toBe(9)
  expect(textOf(page())).toContain('contact dead body healthcare exposure rodent exposure +2')
})

test('a search without a match says what to do, and its button brings all diseases back', async () => {
  await openCatalogue()
  await type('Search diseases', 'zebra')
  expect(cards()).toBe(0)
  expect(textOf(page())).toContain('Try a different search term or clear the filter.')
  await press('Clear')
  expect(cards()).toBe(56)
})

// The texts also pin down how values are worded: an incubation that ends in a digit gets a d, as
// in 2-3d, while "4 weeks" keeps its unit, and onset keys read 3–7 or 7+ days.
test.each<[name: string, tab: string, texts: string[]]>([
  [
    'Cholera',
    'Overview',
    ['1% Case Fatality With treatment', 'Typical 2-3d', 'WHO CASE DEFINITION'],
  ],
  ['Ancylostomiasis (hookworm)', 'Overview', ['Without treatment', 'Typical 4 weeks']],
  [
    'Smallpox',
    'Gates & Scoring',
    [
      'soft-fail −18 if any missing Fever (≥38.0°C)',
      'standard −12pt rule',
      'Vesicular / pustular rash (blisters) -24',
      'VESICULOPUSTULAR RASH +16 pts',
    ],
  ],
  [
    'Yellow fever',
    'Exposures',
    [
      'YELLOW FEVER VACCINE',
      'documented valid -14 pts documented invalid or expired -4 pts',
      '3–7 +4 pts',
    ],
  ],
  ['Malaria (Uncomplicated)', 'Exposures', ['7+ days +5 pts']],
  ['Brucellosis', 'Exposures', ['livestock raw dairy abattoir +18']],
  ['Brucellosis', 'Actions', ['DISTRICT → PHEOC (standard IDSR)', 'MEDIUM']],
  ['Cluster of deaths in the community', 'Gates & Scoring', ['No hard gate rules', 'MINIMAL']],
])('%s, %s', async (name, tab, texts) => {
  await openCatalogue()
  await openDisease(name)
  await press(`${tab} tab`)
  // Collects the texts that are absent, so a failure lists exactly those.
  expect(texts.filter(text => !textOf(sheet()).includes(text))).toEqual([])
  await closeSheet()
})

test('an exposure leads on to its diseases, as far as the catalogue holds them', async () => {
  await openCatalogue()
  await press('Exposures tab')
  await press('HIGH Resident of or travel')
  await vi.waitFor(() => expect(textOf(sheet())).toContain('21 days'))
  // The exposure names mpox but the catalogue has no such disease, so the press leaves the
  // exposure sheet open.
  await press('mpox')
  expect(textOf(sheet())).toContain('Exposure Signal')
  await press('Cholera')
  // The disease sheet opens 150 ms after the exposure sheet is told to close, so its heading has
  // to be waited for.
  await sheetShows('Cholera')
  await closeSheet()
})

test('without the questionnaire it lists the exposures that the engine weighs', async () => {
  const questionnaire = globalThis.EXPOSURES
  globalThis.EXPOSURES = undefined
  await openCatalogue()
  // The lists are filled while the screen opens, so the global can be put back before the checks.
  globalThis.EXPOSURES = questionnaire
  await press('Exposures tab')
  expect(cards()).toBe(26)
  await press('MODERATE Close contact')
  // Rows made from the engine's list carry no lookback or category, hence the dashes, and all have
  // the risk MODERATE.
  await vi.waitFor(() => expect(textOf(sheet())).toContain('Lookback window — days Category —'))
  await closeSheet()
})

test('an engine that does not load can be tried again', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  // Only the first call fails; the retry reaches the real loader.
  vi.spyOn(engineLoader, 'loadDiseaseEngine').mockRejectedValueOnce(new Error('no network'))
  await openCatalogue()
  expect(textOf(page())).toContain('could not be loaded')
  await press('Try again')
  expect(cards()).toBe(56)
})
