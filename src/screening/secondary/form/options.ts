import { upperCode } from '@/records/values'
import { t } from '@/shell/language/translate'

/** The option that a stored or declared value names, in any case of letters; else the empty text. */
export function codeAmong<Code extends string>(
  options: readonly { value: Code }[],
  value: unknown,
): Code | '' {
  return options.find(option => option.value === upperCode(value))?.value ?? ''
}

export function translated<Option extends { label: string }>(options: readonly Option[]) {
  return options.map(option => ({ ...option, label: t(option.label) }))
}
