/*
 * Turns the codes of a point into labels, an icon and a warning about its tenant code. Values
 * without an entry in the tables still get readable text.
 */
import { capitalised, upperCode } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { IconName } from '@/shell/widgets/icons'
import type { PointOfEntry } from '../places'

/**
 * An empty mode reads as land, as it does for the icon.
 */
const MODE_LABELS = new Map([
  ['land', 'Land'],
  ['air', 'Air'],
  ['water', 'Water'],
  ['sea', 'Sea'],
  ['', 'Land'],
])

const TYPE_LABELS = new Map([
  ['airport', 'International Airport'],
  ['airstrip', 'Airstrip'],
  ['land_border', 'Land Border Post'],
  ['port', 'Lake / River Port'],
  ['island_entry', 'Island Entry Point'],
  ['sea_port', 'Sea Port'],
  ['rail', 'Rail'],
  ['other', 'Other'],
  ['', 'Border Post'],
])

/**
 * "QV-ICE-001" fits: two letters, two to eight letters or digits, three digits.
 */
const TENANT_FORMAT = /^[A-Z]{2}-[A-Z0-9]{2,8}-\d{3}$/

export function transportModeLabel(mode: string) {
  return t(MODE_LABELS.get(mode)) || capitalised(mode)
}

export function poeTypeLabel(type: string) {
  // An unlisted type such as 'dry_port' is shown as "Dry Port".
  return t(TYPE_LABELS.get(type)) || type.split('_').map(capitalised).join(' ')
}

export function transportModeIcon(mode: string): IconName {
  if (!mode || mode === 'land') return 'road'
  // Whatever is neither land nor air gets the ship, unlisted modes included.
  return mode === 'air' ? 'plane' : 'ship'
}

/** What may keep the records of a point from being counted in its tenant; empty when nothing does. */
export function poeScopeWarning({ poe_code, district, district_raw }: PointOfEntry) {
  const tenant = upperCode(globalThis.COUNTRY_CODE)
  if (!poe_code.trim()) return t('No tenant code')
  // Only the first problem is told. The prefix ignores case but the format below does not: for
  // tenant QV, 'qv-ice-001' passes here and fails there.
  if (tenant && !poe_code.toUpperCase().startsWith(`${tenant}-`)) {
    return tf('Code prefix ≠ {tenant}', { tenant })
  }
  if (!TENANT_FORMAT.test(poe_code)) return t('Code not in tenant format')
  return district && district_raw && district !== district_raw
    ? t('District name not normalised')
    : ''
}
