import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { UserId } from '@/records/kinds/codes'
import { list, number, row, text, textOrNull, texts } from '@/records/rowReader'
import { readCount } from '@/records/values'
import { t } from '@/shell/language/translate'
import { type AggregatedTemplateColumn, isNumeric, readColour, readColumn } from '../model/template'

/** Of a build that kept one design for the whole phone: whoever opens the wizard goes on with it. */
const SHARED_DESIGN_KEY = 'aggregated.wizard.draft.v1'
const keptDesignKey = (userId: UserId) => `${SHARED_DESIGN_KEY}:${userId}`

export const WIZARD_STEPS = [
  { key: 'purpose', label: () => t('Purpose (step)', 'Purpose') },
  { key: 'start', label: () => t('Start from') },
  { key: 'columns', label: () => t('Columns') },
  { key: 'validation', label: () => t('Rules') },
  { key: 'publish', label: () => t('Publish') },
] as const
export type WizardStep = (typeof WIZARD_STEPS)[number]['key']

export interface WorkingColumn extends AggregatedTemplateColumn {
  /** Added in the wizard: the only kind that can be removed there. */
  _local_new: boolean
}

export function workingColumn(fields: unknown): WorkingColumn {
  return { ...readColumn(fields), _local_new: isRecord(fields) && fields._local_new === true }
}

/** Whatever is missing takes its default, so nothing at all reads as a new design. */
export const readDesign = row({
  form: row({
    /** Set once the server has created the template. */
    id: number,
    ...texts('country_code', 'template_name', 'template_code', 'description'),
    reporting_frequency: value => text(value) || 'WEEKLY',
    icon: textOrNull,
    colour: readColour,
    preset: textOrNull,
    clone_source_id: number,
  }),
  workingCols: list(workingColumn),
  step: value => WIZARD_STEPS.find(({ key }) => key === value)?.key ?? 'purpose',
  /** When it was kept on this phone; empty before that. */
  at: text,
})
export type Design = ReturnType<typeof readDesign>
export type TemplateForm = Design['form']

export function keptDesign(userId: UserId) {
  const kept = deviceStorage.get(keptDesignKey(userId)) ?? deviceStorage.get(SHARED_DESIGN_KEY)
  return readDesign(parseJson(kept))
}

export function keepDesign(userId: UserId, design: Design) {
  const isKept = deviceStorage.set(keptDesignKey(userId), JSON.stringify(design))
  if (isKept) deviceStorage.remove(SHARED_DESIGN_KEY)
  return isKept
}

export function dropKeptDesign(userId: UserId) {
  deviceStorage.remove(keptDesignKey(userId))
  deviceStorage.remove(SHARED_DESIGN_KEY)
}

/** Whether any figure passes the column's limits; none is negative, and no share above 100. */
export function areLimitsSound(column: AggregatedTemplateColumn) {
  const most = column.data_type === 'PERCENT' ? 100 : Number.POSITIVE_INFINITY
  const min = readCount(column.min_value) ?? 0
  const max = readCount(column.max_value) ?? most
  return !isNumeric(column) || Math.max(min, 0) <= Math.min(max, most)
}

/** WEEKLY_VHF_V1 from "Weekly VHF". */
export function codeFromName(name: string) {
  const words = name
    .toUpperCase()
    .replace(/[^A-Z\d]+/g, '_')
    .replace(/^_|_$/g, '')
  return name && `${words.slice(0, 54)}_V1`
}

/** What is wrong with the name and with the code; empty where nothing is. */
export function purposeErrors({ template_name, template_code }: TemplateForm) {
  return {
    name: template_name.length < 3 ? t('At least 3 characters.') : '',
    code: /^[A-Z][A-Z\d_]{1,58}$/.test(template_code)
      ? ''
      : t('UPPERCASE letters, digits and _ only; must start with a letter.'),
  }
}
