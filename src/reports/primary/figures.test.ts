// @vitest-environment node
import { expect, test } from 'vitest'
import { primaryFigures } from './figures'
import { PRIMARY_REPORT_DEFAULTS, rowsInScope } from './filters'
import { toScreeningRow } from './screeningRows'

/**
 * The period is a single day, so rows of earlier days can count in the 14-day window, 18 to 31
 * March, without entering the period's totals.
 */
const TODAY = { from: '2026-03-31', to: '2026-03-31' }

function figuresOf(records: object[], filters = {}) {
  // The defaults come before the spread, so a record can override its capture time, even with an
  // empty one.
  const rows = records.map(fields =>
    toScreeningRow({ client_uuid: '', captured_at: '2026-03-31 06:30:00', ...fields }),
  )
  // The third argument stays null, so the expected numbers come from the rows alone.
  return primaryFigures(rowsInScope(rows, { ...PRIMARY_REPORT_DEFAULTS, ...filters }), TODAY, null)
}

/**
 * The same object is repeated, which is harmless because `figuresOf` spreads it into a new one for
 * each row.
 */
const times = (count: number, fields: object = {}) => Array.from({ length: count }, () => fields)

test('without a row there is no peak, no share and no note', () => {
  // All three rows are dropped: one voided, one deleted, one without a capture time.
  const figures = figuresOf([{ record_status: 'VOIDED' }, { deleted_at: 'x' }, { captured_at: '' }])
  expect(figures).toMatchObject({
    total: 0,
    peakHour: '—',
    sympRate: 0,
    hourNote: '',
    hourRows: [],
  })
  expect(figures.funnel.map(({ pct }) => pct)).toEqual([0, 0, 0, 0])
  expect(figures.feverSentence).toBe('No traveller with fever (38.0 °C or more) in the 14 days.')
})

test('days and hours are the server’s, and the 14 days reach beyond the period', () => {
  const fever = { temperature_value: 100.4, temperature_unit: 'F' }
  // The server's clock runs two hours ahead of the stored times: 06:30 counts under 08:00, and
  // 22:00 on 30 March is midnight of the 31st, while 21:59:59 still belongs to the 30th. The
  // period thus holds 2 + 3 + 3 + 1 = 9 rows, 2 of them symptomatic, or 22%. 100.4 °F is exactly
  // 38.0 °C and counts as fever; the one on 17 March falls just outside the window.
  const figures = figuresOf([
    ...times(2, { symptoms_present: '1', gender: 'male' }),
    ...times(3),
    ...times(3, { captured_at: '2026-03-31 07:59:59' }),
    { captured_at: '2026-03-30 22:00:00', ...fever },
    { captured_at: '2026-03-30 21:59:59' },
    { captured_at: '2026-03-18 10:00:00', ...fever },
    { captured_at: '2026-03-17 10:00:00', ...fever },
  ])
  expect(figures).toMatchObject({
    total: 9,
    fever: 1,
    maleCount: 2,
    sympRate: 22,
    peakHour: '08:00',
    peakHourCount: 5,
    hourRows: [
      ['00:00', 1, 0],
      ['08:00', 5, 2],
      ['09:00', 3, 0],
    ],
    hourNote: '2 of them had symptoms.',
    feverSentence:
      '2 travellers with fever (38.0 °C or more) in the 14 days, 1 of them in the last 7.',
  })
  // One digit per day, oldest first: 1 on 18 March, eleven empty days, 1 on the 30th and 9 on the
  // 31st.
  expect(figures.days.map(({ total }) => total).join('')).toBe('10000000000019')
})

test.each([
  ['2026-03-17', 'in the 14 days, 7 of them in the last 7.', 'Last 7 days: 7 screened'],
  ['2026-03-21', 'in the last 10 days, 7 of them in the last 7.', '10 screened over 10 days.'],
  ['2026-03-30', 'in the last 1 day.', '1 screened over 1 day.'],
  ['2026-03-31', '', ''],
])(
  'when rows are missing up to %s, only the days after it are counted',
  (cutDay, fevers, trend) => {
    // One feverish traveller a day, so each count equals the number of days known: a cut at 21
    // March leaves the 22nd to the 31st, ten.
    const rows = Array.from({ length: 14 }, (_, n) =>
      toScreeningRow({
        client_uuid: '',
        captured_at: `2026-03-${18 + n} 10:00:00`,
        temperature_value: 39,
      }),
    )
    const { days, feverSentence, trendCaption } = primaryFigures(rows, TODAY, null, cutDay)
    // An empty expectation needs its own pattern, since a RegExp built from an empty string
    // matches any text.
    expect(feverSentence).toMatch(fevers ? new RegExp(`${fevers}$`) : /^$/)
    expect(trendCaption).toMatch(trend ? new RegExp(`^${trend}`) : /^$/)
    expect(days.map(day => day.total ?? '-').join('')).toBe(
      days.map(({ key }) => (key <= cutDay ? '-' : 1)).join(''),
    )
  },
)

test('whoever had symptoms was referred, also where an earlier release stored no flag', () => {
  const figures = figuresOf([
    { symptoms_present: 1 },
    { symptoms_present: 1, referral_created: 0 },
    { symptoms_present: 0 },
    { referral_created: '1' },
  ])
  // The first two rows count, the second despite its stored 0; the last has a flag but no symptoms
  // and does not.
  expect(figures.referred).toBe(2)
})

test('symptoms count only for the symptomatic, and ties keep the order first met', () => {
  const ill = (quick_symptoms_json: unknown) => ({ symptoms_present: 1, quick_symptoms_json })
  const { symptomRows, poeRows } = figuresOf([
    ill('["skin_rash","constructor","fever"]'),
    ill(['fever']),
    ill('["fever'),
    ill('{"pain":1}'),
    { quick_symptoms_json: '["pain"]', poe_code: 'A' },
  ])
  // Shares are of the 4 symptomatic rows, including the two whose symptoms cannot be read as a
  // list. "constructor" is also a name every plain object inherits, so a careless lookup would
  // trip over it.
  expect(symptomRows?.map(({ label, count, pct }) => [label, count, pct])).toEqual([
    ['fever', 2, 50],
    ['skin rash', 1, 25],
    ['constructor', 1, 25],
  ])
  expect(poeRows).toEqual([
    { poe: 'Unknown', count: 4, marked: 4, pct: 80 },
    { poe: 'A', count: 1, marked: 0, pct: 20 },
  ])
})

test.each([
  [{ symptoms: '0' }, 2],
  [{ symptoms: '1' }, 1],
  [{ direction: 'EXIT', gender: 'FEMALE' }, 1],
  [{ poe: 'A' }, 1],
])('the filters %o let %i pass', (filters, total) => {
  // A record without the symptoms flag counts as having none, so '0' lets the last two pass.
  const records = [
    { symptoms_present: 1, traveler_direction: 'EXIT', gender: 'FEMALE' },
    { traveler_direction: 'EXIT', gender: 'MALE' },
    { poe_code: 'A', gender: 'FEMALE' },
  ]
  expect(figuresOf(records, filters).total).toBe(total)
})
