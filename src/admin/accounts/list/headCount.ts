import { compactCount } from '@/records/numbers'

/** A number of accounts where room is short: 1.2K, but no decimal from 100K and from 10M. */
export function headCount(count: number) {
  const inWhole = (unit: number) => compactCount(Math.round(count / unit) * unit)
  if (count >= 10_000_000) return inWhole(1_000_000)
  return count >= 100_000 && count < 1_000_000 ? inWhole(1000) : compactCount(count)
}
