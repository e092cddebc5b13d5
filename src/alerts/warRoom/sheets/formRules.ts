import { t } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'
import { hasLength } from '../../fields/hasLength'

/** The levels that an alert can be passed to, whichever it is at. */
export const TARGET_LEVELS = { DISTRICT: 'District', PHEOC: 'Province', NATIONAL: 'National' }

/** Says what is wrong with a form, unless the condition holds. */
export function demand(condition: boolean, warning: string) {
  if (!condition) void castrelToast(warning, 'warning')
  return condition
}

export const demandReason = (reason: string) =>
  demand(hasLength(reason), t('Reason must be ≥10 chars.'))
