/*
 * Turns a case row into the texts, tones and tags of a register card, and the filter state into
 * chips that can be taken off again. Codes go through the local maps or the option lists of the
 * filters, and mostly fall back to plain words made from the code. `caseCard` gathers the row
 * side, with name, avatar, temperature and clinical tags each worked out by its own helper.
 * `activeFilters` covers the filter side, and its chips write to the very filters object that was
 * passed in.
 */
import type { AuthSession } from '@/records/access/session'
import { isCaseFiled } from '@/records/serverCase'
import { celsiusOf } from '@/records/temperature'
import { formatDayMonth } from '@/records/time/timeText'
import { looseText, upperCode } from '@/records/values'
import { outcomeLabel, syndromeLabel } from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { ageLabel, caseStatusLabel, dotted, NO_VALUE } from '@/shell/wording'
import { type FilterOption, optionLabel } from '../filterValues'
import { type ActiveFilter, type CardView, present, type Tag } from '../views'
import { caseTone, codeWords, countryText, poePlaceName, sexText, shownWords } from '../words'
import { shortDisposition } from './codes'
import {
  CASE_MONTH_OPTIONS,
  CASE_PERIOD_OPTIONS,
  CASE_RISK_OPTIONS,
  CASE_STATUS_OPTIONS,
  type CaseFilters,
  LEGACY_DISPOSITION_OPTIONS,
  LEGACY_SYNDROME_OPTIONS,
} from './filters'
import type { SecondaryRegisterRow } from './rows'

/**
 * DISPOSITIONED keeps its own label on a card, although the status filter has no such option and
 * groups it with CLOSED.
 */
const CASE_STATUS_LABELS = new Map([
  ['OPEN', 'Open'],
  ['IN_PROGRESS', 'In progress'],
  ['DISPOSITIONED', 'Dispositioned'],
  ['CLOSED', 'Closed'],
])

/**
 * CLOSED is left out on purpose of the lookup: like an unknown status, it ends up as 'neutral' in
 * `caseStatusTone`.
 */
const CASE_STATUS_TONES = new Map<string, Tone>([
  ['OPEN', 'warning'],
  ['IN_PROGRESS', 'info'],
  ['DISPOSITIONED', 'brand'],
])

/**
 * Keyed by the short codes, so a stored disposition has to pass through `shortDisposition` before
 * the lookup. A code without an entry gets no tone.
 */
const DISPOSITION_TONES = new Map<unknown, Tone>([
  ['RELEASED', 'success'],
  ['DELAYED', 'warning'],
  ['QUARANTINED', 'warning'],
  ['DENIED_BOARDING', 'warning'],
  ['ISOLATED', 'danger'],
  ['REFERRED', 'info'],
  ['TRANSFERRED', 'info'],
])

const INITIALS_BY_SEX = new Map<unknown, string>([
  ['MALE', 'M'],
  ['FEMALE', 'F'],
])

/**
 * Callers with a fallback count on a falsy result when no option has the value, as with a month
 * filter of null.
 */
const labelIn = (options: readonly FilterOption<unknown>[], value: unknown) =>
  shownWords(optionLabel(options, value))

/**
 * `??` moves on only when the status has no label here, while `||` also catches a label that comes
 * out empty; the code itself, put into words, is the last resort.
 */
const caseStatusText = (status: string) =>
  shownWords(CASE_STATUS_LABELS.get(status) ?? caseStatusLabel(status)) || codeWords(status)

const caseStatusTone = (status: string) => CASE_STATUS_TONES.get(status) ?? 'neutral'

export function caseStatusTag(status: string): Tag {
  return { text: caseStatusText(status), tone: caseStatusTone(status) }
}

const statusChipText = (status: string) => labelIn(CASE_STATUS_OPTIONS, status)
/**
 * Filter values are short codes, so they are labelled from the filter's own options and not with
 * `syndromeLabel`, which serves the codes stored on rows.
 */
const syndromeFilterText = (code: string) => labelIn(LEGACY_SYNDROME_OPTIONS, code)
const dispositionFilterText = (code: string) => labelIn(LEGACY_DISPOSITION_OPTIONS, code)

/**
 * The upper-cased code is used for finding the option only; a risk outside the options is worded
 * from the value as it came.
 */
const caseRiskText = (risk: unknown) =>
  labelIn(CASE_RISK_OPTIONS, upperCode(risk)) || codeWords(risk)

/**
 * A name of nothing but spaces counts as missing, yet a real name is returned untrimmed. Without
 * one, a filed case says that the name is missing, while a case not yet filed shows as anonymous
 * with the sex, or "Unknown" if there is none.
 */
export function caseDisplayName(row: SecondaryRegisterRow) {
  if (row.traveler_full_name?.trim()) return row.traveler_full_name
  if (isCaseFiled(row)) return t('Name missing')
  return dotted(t('Anonymous'), sexText(row.traveler_gender) || t('Unknown'))
}

function caseAvatarLetter({ traveler_full_name, traveler_gender }: SecondaryRegisterRow) {
  // Destructuring takes the first whole character, even one made of two code units, and leaves
  // undefined for an empty string. That undefined is what lets the fallbacks run: " amina" gives
  // "A", no name with MALE gives "M", and anything else "?".
  const [first] = traveler_full_name?.trim() ?? ''
  return first?.toUpperCase() ?? INITIALS_BY_SEX.get(traveler_gender) ?? '?'
}

interface Measured {
  temperature_value?: unknown
  temperature_unit?: unknown
}

/** "38.4 °C", as it was taken; empty without one. */
export function readingText({ temperature_value, temperature_unit }: Measured) {
  const value = looseText(temperature_value)
  return value && `${value} °${looseText(temperature_unit) || 'C'}`
}

/**
 * Judges the result of `celsiusOf`, not the number shown on the card. 38.5 is danger, 38.4 and
 * 37.5 are warning, 37.4 has no tone; a missing reading counts as 0 and so has none either.
 */
export function cardTemperatureTone(measured: Measured): Tone | undefined {
  const celsius = celsiusOf(measured) ?? 0
  if (celsius >= 38.5) return 'danger'
  return celsius >= 37.5 ? 'warning' : undefined
}

/**
 * Each entry is falsy when the row lacks the value behind it, and `present` is there to leave
 * those out. The outcome text is made from the whole row, but its tone from the short disposition
 * code alone.
 */
function clinicalTags(row: SecondaryRegisterRow) {
  const { syndrome_classification: syndrome, final_disposition: disposition } = row
  const { top_disease: top, triage_category: triage } = row
  return present<Tag>([
    syndrome && { text: shownWords(syndromeLabel(syndrome)) },
    disposition && {
      text: shownWords(outcomeLabel(row)),
      tone: DISPOSITION_TONES.get(shortDisposition(disposition)),
    },
    top?.disease_code && {
      text: dotted(codeWords(top.disease_code), top.confidence && `${top.confidence}%`),
    },
    triage && { text: codeWords(triage) },
  ])
}

/**
 * An age below 2, including 0, is worded by `ageLabel`; from 2 on it reads like "2y". The null
 * check must come first, because null < 2 is true in JavaScript and an unknown age would pass for
 * an infant's.
 */
export function caseCard(row: SecondaryRegisterRow, user: AuthSession): CardView {
  const { risk_level: risk, traveler_age_years: age } = row
  const reading = readingText(row)
  return {
    tone: caseTone(risk),
    status: present<Tag>([
      caseStatusTag(row.case_status),
      risk && { text: caseRiskText(risk), tone: caseTone(risk) },
      row.emergency_signs_present && { text: t('Emergency signs'), icon: 'alert', tone: 'danger' },
    ]),
    needsAttention: false,
    time: row.opened_at,
    avatar: { text: caseAvatarLetter(row), tone: caseTone(risk) },
    name: caseDisplayName(row),
    traveller: dotted(
      sexText(row.traveler_gender) || NO_VALUE,
      age !== null && age < 2 ? ageLabel(age) : age && tf('{age}y', { age }),
      countryText(row.traveler_nationality_country_code),
    ),
    temperature: reading ? { text: reading, tone: cardTemperatureTone(row) } : null,
    findings: clinicalTags(row),
    footer: dotted(
      row.opener_name || t('Unknown officer'),
      poePlaceName(row.poe_code, user),
      formatDayMonth(row.time),
    ),
  }
}

/**
 * An open end shows as "…", so a lone start date reads "2025-03-01 → …". The month is looked up by
 * value and not tested for truth, so January (0) keeps its label. With no dates, month or year,
 * the label of the preset is left, such as "7 days".
 */
export function dateChipText(filters: CaseFilters) {
  const { customDateFrom: from, customDateTo: to, monthFilter, yearFilter } = filters
  if (from || to) return `${from || '…'} → ${to || '…'}`
  const monthAndYear = [labelIn(CASE_MONTH_OPTIONS, monthFilter), yearFilter].filter(Boolean)
  return monthAndYear.join(' ') || labelIn(CASE_PERIOD_OPTIONS, filters.datePreset)
}

/**
 * Needs the live filters object, since removing a chip changes it in place. Status is the
 * exception: its removal is handed to the caller through `clearStatus`.
 */
export function activeFilters(filters: CaseFilters, clearStatus: () => void): ActiveFilter[] {
  const { statusFilter, riskFilter, synFilter, dispFilter } = filters
  const chip = (text: string, removeLabel: string, cleared: Partial<CaseFilters>) => ({
    text,
    removeLabel,
    remove: () => Object.assign(filters, cleared),
  })
  // Month, year and custom dates share one chip with the preset. Its removal resets all five
  // fields together, so that no old date comes back when 'custom' is chosen later.
  return present<ActiveFilter>([
    statusFilter && {
      text: statusChipText(statusFilter),
      removeLabel: t('Remove status filter'),
      remove: clearStatus,
    },
    riskFilter && chip(caseRiskText(riskFilter), t('Remove risk filter'), { riskFilter: null }),
    synFilter &&
      chip(syndromeFilterText(synFilter), t('Remove syndrome filter'), { synFilter: null }),
    dispFilter &&
      chip(dispositionFilterText(dispFilter), t('Remove disposition filter'), { dispFilter: null }),
    filters.datePreset !== 'all' &&
      chip(dateChipText(filters), t('Remove date filter'), {
        datePreset: 'all',
        customDateFrom: '',
        customDateTo: '',
        monthFilter: null,
        yearFilter: null,
      }),
    filters.showUnsynced &&
      chip(t('Unsynced only'), t('Remove unsynced filter'), { showUnsynced: false }),
  ])
}
