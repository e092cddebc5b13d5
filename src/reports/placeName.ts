import { isPlaceName, lookupPoeName } from '@/shell/wording'

type MaybeText = string | null | undefined

/** The name of a point of entry: the one given, else that of its code, but never a code. */
export function placeName(name: MaybeText, code: MaybeText, fallback: string): string {
  return [name, code && lookupPoeName(code)].find(isPlaceName) ?? fallback
}
