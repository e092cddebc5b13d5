import type { Router } from 'vue-router'
import type { PeriodRange } from './periodRange'

const NARROWED_BY = {
  all: {},
  symptomatic: { symptoms: '1' },
  asymptomatic: { symptoms: '0' },
  fever: { fever: '1' },
  referred: { referral: '1' },
  unsent: { sync: 'UNSYNCED' },
}

export type DrillDownKind = keyof typeof NARROWED_BY

/** `from` gives the register its way back. */
type Origin = { from: 'dashboard' } | { from: 'report'; period: string; poe?: string }

/** Opens the primary register on the screenings behind a figure, whatever it last showed. */
export function openRegisterDrillDown(
  router: Router,
  kind: DrillDownKind,
  range: PeriodRange,
  origin: Origin,
) {
  const query = { ...origin, date_from: range.from, date_to: range.to, ...NARROWED_BY[kind] }
  return router.push({ path: '/secondary-screening/records', query })
}
