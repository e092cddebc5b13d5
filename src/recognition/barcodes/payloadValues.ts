import { isRecord } from '@/records/guards'
import { looseText } from '@/records/values'

/** For trying a reading on a payload of any kind: one that throws was not the right one. */
export function unlessMalformed<T>(read: () => T): T | null {
  try {
    return read()
  } catch {
    return null
  }
}

export const failureText = (error: unknown) =>
  error instanceof Error ? error.message : String(error)

/** A list, and an empty one for anything else. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** What stands in parsed JSON at a path of member names and list positions. */
export function memberAt(json: unknown, ...path: (string | number)[]): unknown {
  return path.reduce((value, step) => {
    if (typeof step === 'number') return listOf(value)[step]
    return isRecord(value) ? value[step] : undefined
  }, json)
}

/** Empty unless the member is a text or a number. */
export const textAt = (json: unknown, ...path: (string | number)[]) =>
  looseText(memberAt(json, ...path))
