import { dedupeBy } from '@/records/lists'
import { channelConfigured } from '@/records/server/bootstrap'
import { dotted } from '@/shell/wording'
import type { PointOfEntry } from '../../places'
import type { PoeContact } from '../contact'
import { levelRank } from '../levels'
import type { ContactForm } from './contactForm'

interface Option {
  value: string
  label: string
}

export const plainOption = (value: string): Option => ({ value, label: value })

function onceByLabel(options: Option[]) {
  return dedupeBy(options, option => option.value).sort((a, b) => a.label.localeCompare(b.label))
}

/** "Northgate District" and "District Northgate" are both "northgate". */
export function normalizeDistrictName(name: string) {
  return name
    .toLowerCase()
    .trim()
    .replace(/\s+district$/, '')
    .replace(/^district\s+/, '')
    .trim()
}

/** For a picker that searches the whole country. */
export function countryPoeOptions(poes: PointOfEntry[]) {
  return onceByLabel(
    poes.map(poe => ({
      value: poe.poe_code,
      label: dotted(poe.poe_name || poe.poe_code, poe.district),
    })),
  )
}

/** Without a province, or without managed districts, that limit falls away. */
export function districtOptions(poes: PointOfEntry[], province: string, managed: string[]) {
  return onceByLabel(
    poes
      .filter(poe => !province || (poe.admin_level_1 || poe.province) === province)
      .filter(poe => !managed.length || managed.includes(normalizeDistrictName(poe.district)))
      .map(poe => plainOption(poe.district)),
  )
}

export function districtPoeOptions(poes: PointOfEntry[], district: string) {
  return onceByLabel(
    poes
      .filter(poe => district && poe.district === district)
      .map(({ poe_code: code, poe_name: name }) => ({
        value: code,
        label: name && name !== code ? `${name} (${code})` : code,
      })),
  )
}

/** The channels on which the server can send; e-mail where it knows none. */
export function channelOptions() {
  const channels = ['EMAIL', 'SMS'].filter(channelConfigured)
  if (channels.length === 2) channels.push('BOTH')
  return (channels.length ? channels : ['EMAIL']).map(plainOption)
}

/** The others of the same country, and the WHO, who stand at the form's level or above it. */
export function escalationOptions(contacts: readonly PoeContact[], form: ContactForm): Option[] {
  const isReachable = ({ country_code, level }: PoeContact) =>
    !form.country_code || country_code === form.country_code || level === 'WHO'
  const isHighEnough = ({ level }: PoeContact) =>
    levelRank(level) < 0 || levelRank(level) >= levelRank(form.level)
  return contacts
    .filter(other => other.id !== form.id && isReachable(other) && isHighEnough(other))
    .sort(
      (a, b) =>
        levelRank(a.level) - levelRank(b.level) ||
        (a.priority_order ?? 1) - (b.priority_order ?? 1) ||
        a.full_name.localeCompare(b.full_name),
    )
    .map(({ id, full_name, level, poe_code }) => ({
      value: String(id),
      label: `${full_name} · ${level} (${poe_code})`,
    }))
}
