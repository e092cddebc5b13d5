import { afterEach, expect, test, vi } from 'vitest'
import { catchDownloads } from '../../pdf/testing'
import { readDatasets } from '../figures/datasets'
import { assess } from '../signals/assess'
import { generatePDFReport } from './generatePDFReport'

afterEach(() => {
  vi.useRealTimers()
})

async function reportOf(answers: object, phone = { unsent: 0, failed: 0 }) {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-03-07T12:00:00Z') })
  const downloads = catchDownloads()
  const figures = assess(readDatasets({ sum: {}, ...answers }), phone)
  const name = figures && (await generatePDFReport(figures))
  const pages = (await downloads[0]?.pages()) ?? []
  return { name, pages: pages.map(lines => lines.join('|')) }
}

test('a quiet post gets its all-clear, but no zeros for what was never loaded', async () => {
  const { name, pages } = await reportOf({})
  expect(name).toBe('POE_Intelligence_POE_2026-03-07.pdf')
  expect(pages).toHaveLength(8)
  expect(pages[0]).toContain('High Fever (>=38.5 deg C)|0|Avg Temperature Today| - |')
  expect(pages[1]).toContain('All indicators within normal parameters.')
  expect(pages[4]).toMatch(/^5\. IHR Alert Intelligence\|Not available for this report\.\|Halvern/)
  expect(pages[5]).toMatch(/Current Week\|Not available for this report\.\|Halvern/)
  expect(pages[7]).toMatch(/No action items at this time.*Page 8\/8 - POE - /)
})

test('a loaded dataset prints zeros for its gaps, its lists are cut and its names kept', async () => {
  const many = (count: number, row: (n: number) => object) =>
    Array.from({ length: count }, (_, n) => row(n + 1))
  const { name, pages } = await reportOf({
    sum: { scope: { poe_code: 'POE-7/B 2' } },
    weekly: {},
    alertsData: {
      recent_open: many(12, n => ({
        risk_level: 'HIGH',
        alert_title: `${n} ${'long '.repeat(40)}`,
      })),
    },
    officers: { screeners: many(15, n => ({ full_name: `José Araújo ${n}` })) },
    devices: { devices: [] },
  })
  expect(name).toBe('POE_Intelligence_POE-7_B_2_2026-03-07.pdf')
  expect(pages[4]?.match(/\[HIGH\] \d+ [^|]*long\.\.\.\|/g)).toHaveLength(8)
  expect(pages[5]).toContain('Total Screened This Week|0|')
  expect(pages[6]?.match(/Jose Araujo/g)).toHaveLength(10)
  expect(pages[6]).not.toContain('DEVICE HEALTH')
})

test('all eleven signals are explained, and each becomes an action item', async () => {
  const { pages } = await reportOf(
    {
      sum: {
        today: { total: 10, symptomatic: 5, vs_yesterday: 9 },
        referral_queue: { critical_open: 1, oldest_open_minutes: 95 },
        alerts: { critical_open: 1 },
      },
      todaySum: { fever_count: 2, high_fever_count: 1 },
      fun: { secondary_cases: { risk_critical: 1, quarantined: 1 } },
      weekly: { report: { vs_previous_week: 60 } },
      epi: {
        by_gender: [{ gender: 'MALE', total: 30 }],
        syndromes: [
          { syndrome: 'VHF', count: 1 },
          { syndrome: 'MENINGITIS', count: 2 },
        ],
      },
    },
    { unsent: 1, failed: 1 },
  )
  expect(pages[1]).toMatch(/11 signals detected.*EQUITY.*RECOMMENDED ACTION: Review screening lane/)
  expect(pages[7]).toContain('11. [EQUITY] Gender Screening Gap')
})
