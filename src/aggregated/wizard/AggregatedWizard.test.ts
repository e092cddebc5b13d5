/*
 * Walks the report wizard as a national user through its steps: purpose, starting point, columns,
 * validation and publishing. The screen tests check what the test server stored, where the wizard
 * leads afterwards and whether the design is still kept on the phone. Two tables call the rules
 * for limits and for suggestions directly, without going through the screen. The server and the
 * router are made anew before each test, and the clock is a fake one that tests move forward by
 * hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readSession } from '@/records/access/session'
import { appears, goTo, openScreen, press, shown, told, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { rowsOf } from '../../../app-server/state'
import { readColumn } from '../model/template'
import { HUB_PATH, TEMPLATES_PATH, WIZARD_PATH } from '../paths'
import { publishTemplate, sheetOpens, startReporting, valueIn } from '../testing'
import { areLimitsSound, keptDesign, readDesign, type WizardStep } from './design'
import { coreColumns } from './startingColumns'
import { suggestionsFor } from './suggestionRules'

let server: AppServer
let router: Awaited<ReturnType<typeof openScreen>>

beforeEach(async () => {
  server = startReporting()
  router = await openScreen(WIZARD_PATH, 'national')
})
afterEach(() => vi.useRealTimers())

/**
 * Designs are kept by user, so the id of the session decides which one is read.
 */
const kept = () => keptDesign(readSession()?.id ?? '')
const arrivesAt = (path: string) =>
  vi.waitFor(() => expect(router.currentRoute.value.path).toBe(path))

/**
 * Ends on the columns step: one Next leaves the purpose, then the preset is chosen and the second
 * Next leaves the starting point. The code made from this name is WEEKLY_VHF_SURVEILLANCE_V1,
 * without the colon and the exclamation mark.
 */
async function startFrom(preset: RegExp) {
  await type('Report name *', 'Weekly VHF: Surveillance!')
  await press('Next', preset, 'Next')
}

it('publishes a design of its own, and begins empty the next time', async () => {
  await startFrom(/^Blank/)
  await press('+ Add custom')
  await sheetOpens()
  // Even a blank start brings the five totals, and total_male is one of them.
  await type('Key', 'total_male')
  await press('Add column')
  await appears('A column with this key already exists.')
  await type('Key', 'coverage')
  await type('Label', 'Coverage')
  await type('Type', 'PERCENT')
  await press('Add column', 'Next')
  // Zero is a real limit: it has to reach the server as 0, while the Min left empty arrives as
  // null.
  await type('Max', '0')
  await press('Next', 'Publish to all POEs')
  await told('Published to all POEs')
  await arrivesAt(HUB_PATH)

  expect(rowsOf(server.state, 'aggregated_templates')).toMatchObject([
    { template_code: 'WEEKLY_VHF_SURVEILLANCE_V1', status: 'PUBLISHED', country_code: 'QV' },
  ])
  const columns = rowsOf(server.state, 'aggregated_template_columns')
  expect(columns[0]).toMatchObject({ is_core: 1, min_value: null, max_value: 0 })
  // The added column comes sixth, after the five totals. Choosing PERCENT has made its aggregation
  // an average.
  expect(columns[5]).toMatchObject({ column_key: 'coverage', aggregation_fn: 'AVG' })
  // Gives a save that was still waiting time to run: it must not bring the published design back.
  await vi.advanceTimersByTimeAsync(1000)
  expect(kept().at).toBe('')
  await goTo(WIZARD_PATH)
  await vi.waitFor(() => expect(valueIn('Report name')).toBe(''))
})

it('lets no column out of the rules that no figure could pass', async () => {
  await startFrom(/^Blank/)
  await press('Next')
  // No figure is both at least 50 and at most 10. Raising the maximum to 100 leaves 50 to 100, and
  // the step lets go.
  await type('Min', '50')
  await type('Max', '10')
  await press('Next')
  await told('Total screened: the minimum lies above the maximum')
  expect(shown('.field__error')).toEqual(['The minimum lies above the maximum'])
  await type('Max', '100')
  await press('Next')
  await appears('Publish to all POEs')
})

// Equal limits still let one figure pass. A maximum of -1 fails without any minimum, since counts
// do not go below zero, and a percentage cannot reach 101. For TEXT the limits do not matter, even
// when crossed.
it.each([
  [{ min_value: '', max_value: '10' }, true],
  [{ min_value: '10', max_value: 10 }, true],
  [{ min_value: 50, max_value: '10' }, false],
  [{ max_value: '-1' }, false],
  [{ data_type: 'PERCENT', min_value: '101' }, false],
  [{ data_type: 'TEXT', min_value: 50, max_value: 10 }, true],
])('the limits of %o let figures pass: %s', (fields, expected) => {
  expect(areLimitsSound(readColumn({ data_type: 'INTEGER', ...fields }))).toBe(expected)
})

it('checks name and code, and leaves a typed code alone', async () => {
  // The code is typed before the name, so a code derived from the name would show up here by
  // overwriting it.
  await type('Code *', '1st')
  await type('Report name *', 'Ab')
  await press('Next')
  expect(shown('.field__error')).toEqual([
    'At least 3 characters.',
    'UPPERCASE letters, digits and _ only; must start with a letter.',
  ])
  await type('Code *', 'MINE')
  await type('Report name *', 'Abc')
  expect(valueIn('Code')).toBe('MINE')
  // The first Next leaves the purpose, the second is refused because no preset has been chosen.
  await press('Next', 'Next')
  await told('Pick a starting point')
})

it('waits for the chosen preset, and drops one that comes late', async () => {
  // Rash is switched off, which makes five of six enabled and tells this preset apart from the
  // blank one, with five of five.
  publishTemplate(server, 'WHO_BASELINE_POE_V1', {
    column_key: 'rash',
    column_label: 'Rash',
    is_enabled: 0,
  })
  server.fail('/aggregated-templates', { delayMs: 2000 }, 2)
  await startFrom(/^WHO AFRO/)
  await appears('Preparing columns…')
  await vi.advanceTimersByTimeAsync(2100)
  await appears('5 of 6 enabled.')
  // Blanks around the word and capitals must not keep the search from finding the column.
  await type('Search columns…', ' RASH ')
  expect(shown('.card.divided li')).toEqual(['Rash rash · INTEGER'])

  // The slow preset is chosen again and at once given up for the blank one. If its late answer
  // were used, six columns would show instead of five.
  await press('2 Start from', /^WHO AFRO/, /^Blank/, 'Next')
  await vi.advanceTimersByTimeAsync(2100)
  await appears('5 of 5 enabled.')
})

it.each([
  [
    'columns',
    'Save as draft',
    { drop: true },
    'Saved without these columns: total_screened, total_male',
  ],
  ['publish', 'Publish to all POEs', { status: 500 }, 'Saved as draft (publish failed: Fault 500)'],
])('keeps the design when the request for %s fails', async (path, button, fault, warning) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The template about to be created gets the next id, so the fault strikes the request that
  // follows the creation and not the creation itself. For columns it strikes twice, which is why
  // the warning names two of the five.
  server.fail(`/aggregated-templates/${server.state.lastId + 1}/${path}`, fault, 2)
  await startFrom(/^Blank/)
  await press('Next', 'Next', button)
  await told(warning)
  await arrivesAt(TEMPLATES_PATH)
  await vi.waitFor(() => expect(kept().form.id).toBe(1))
})

it('stays on the last step when the template cannot be created', async () => {
  // Takes the very code that the wizard makes from the name, so the server refuses the new
  // template; the same template also serves as the source of the clone.
  publishTemplate(server, 'WEEKLY_VHF_SURVEILLANCE_V1')
  await startFrom(/^Clone/)
  await appears('5 of 5 enabled.')
  await press('Next', 'Next', 'Save as draft')
  await appears('A template with this code already exists.')
  // The status says success but the body is no JSON and holds no template, which must count as a
  // failure too.
  server.fail('/aggregated-templates', { status: 200, body: '<html>' })
  await press('Save as draft')
  await appears('Could not create template')
})

it('keeps the work on leaving, until it is discarded', async () => {
  await startFrom(/^Blank/)
  await press('Exit', 'Keep draft & leave')
  await arrivesAt(HUB_PATH)
  // Another user on the same phone must not see the draft; the first user finds it again on coming
  // back.
  await openScreen(WIZARD_PATH, { id: 99 })
  expect(valueIn('Report name')).toBe('')
  router = await openScreen(WIZARD_PATH, 'national')
  await appears(/5 of 5 enabled.*Draft saved .* on this device/)
  await press('Exit', 'Discard draft')
  await arrivesAt(HUB_PATH)
  await vi.advanceTimersByTimeAsync(1000)
  expect(kept().at).toBe('')
})

// Each row gives the step, the form fields that differ from an empty design, the number of columns
// and the titles expected, in their order. The whole list is compared, so a suggestion too many
// fails as well as one too few.
it.each<[WizardStep, object, number, string[]]>([
  ['purpose', {}, 0, ['Name your report', 'Add a description']],
  [
    'purpose',
    { template_name: 'Count', description: 'Of the Yellow-fever outbreak' },
    0,
    [
      'Name looks short',
      'Consider EVENT frequency',
      'Consider DAILY frequency',
      'IHR Tier 1/2 disease detected',
    ],
  ],
  ['start', { preset: 'BLANK' }, 0, []],
  [
    'columns',
    { reporting_frequency: 'EVENT' },
    2,
    ['Too few enabled columns', 'Gender breakdown is incomplete'],
  ],
  ['validation', {}, 5, ['Add at least one max limit']],
  ['validation', {}, 0, ['Mark at least 2 fields required']],
  ['publish', { preset: 'CLONE' }, 5, ['Publishing propagates instantly', 'This is a clone']],
])('advises on %s of %o with %d columns', (step, form, count, titles) => {
  // readDesign fills in the fields that a row leaves out. The columns are cut from the front, so 2
  // keeps the first two totals and leaves the gender breakdown incomplete.
  const suggestions = suggestionsFor(step, readDesign({ form }).form, coreColumns().slice(0, count))
  expect(suggestions.map(({ title }) => title)).toEqual(titles)
})
