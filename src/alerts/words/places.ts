import type { ServerAlertRow } from '@/records/kinds/alert'
import { alpha2, looseText } from '@/records/values'
import { findCountry } from '@/reference/countries'
import { t } from '@/shell/language/translate'
import { isPlaceCode, sentenceCase } from '@/shell/wording'

/** Where an alert was raised; never a place code, never empty. */
export function alertPoeName(
  alert: Pick<ServerAlertRow, 'poe_name' | 'poe_code' | 'district_name' | 'district_code'> | null,
  lookup: (code: string) => string | null | undefined = code => code,
): string {
  const { poe_name, poe_code, district_name, district_code } = alert ?? {}
  if (poe_name && !isPlaceCode(poe_name)) return poe_name
  const found = poe_code && lookup(poe_code)
  if (found && found !== '—' && !isPlaceCode(found)) return found
  return districtDisplayName(district_name || district_code) || t('Point of entry not named')
}

/** "QV-XP-TARVO_RIDGE" as "Tarvo Ridge District". */
export function districtDisplayName(value: unknown) {
  const name = looseText(value)
    .trim()
    .replace(/^[A-Z]{2}-[A-Z]{2,3}-/, '')
    .replace(/[_-]+/g, ' ')
    .replace(/\s+district$/i, '')
    .trim()
  return name && `${name.replace(/\S+/g, sentenceCase)} District`
}

/** The English name for a two-letter code; any other text stays as it is. */
export function countryDisplayName(value: unknown) {
  const code = alpha2(value)
  if (!code) return looseText(value).trim()
  return findCountry(code)?.name ?? code
}
