// @vitest-environment node
import { expect, test } from 'vitest'
import { linkedFilters } from './linkedFilters'

test('what a link set ends with it, and what the officer chose stays', () => {
  const filters = { search: 'fever', risk: '', overdue: true }
  const { narrow, release } = linkedFilters(filters)
  narrow({ search: 'Polio', overdue: false })
  // The second link first gives back what the first one set, so "fever" and true are remembered as
  // the values before it, not "Polio" and false.
  narrow({ search: 'Ebola', overdue: false })
  filters.risk = 'HIGH'
  release()
  expect(filters).toEqual({ search: 'fever', risk: 'HIGH', overdue: true })

  narrow({ search: 'Polio' })
  filters.search = 'Polio Kora'
  release()
  // No link is left by now, so this call must change nothing.
  release()
  expect(filters).toEqual({ search: 'Polio Kora', risk: 'HIGH', overdue: true })
})

test('fields that are one choice end and stay together', () => {
  const filters = { period: 'all', from: '', to: '' }
  const { chosen, narrow, release } = linkedFilters(filters, ['period', 'from', 'to'])
  narrow({ period: 'custom', from: '2026-03-01', to: '2026-03-10' })
  expect(chosen()).toEqual({ period: 'all', from: '', to: '' })
  // One changed field makes the whole period the officer's own, so "custom" and the end date stay
  // too.
  filters.from = '2026-03-05'
  release()
  expect(filters).toEqual({ period: 'custom', from: '2026-03-05', to: '2026-03-10' })
})
