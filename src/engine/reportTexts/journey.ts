import { isBlank } from '@/records/lists'
import type { VisitedCountry } from '../scorer/findings'

/** The stops of a journey that name a country: a row left empty is no travel history. */
export function namedCountries<Stop extends VisitedCountry | string>(
  visited: readonly Stop[] | null | undefined,
): Stop[] {
  return (visited ?? []).filter(
    (stop: VisitedCountry | string) =>
      !isBlank(typeof stop === 'string' ? stop : stop.country_code),
  )
}
