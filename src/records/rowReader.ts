import { isRecord, recordsIn } from './guards'
import { looseText, readCount } from './values'

type Reader = (value: unknown) => unknown
type Row<Shape extends Record<string, Reader>> = {
  [Field in keyof Shape]: ReturnType<Shape[Field]>
}

/** Empty when missing. */
export const text = looseText
/** Null when missing, so that 0 stays a value. */
export const number = readCount
/** 0 when missing. */
export const count = (value: unknown) => readCount(value) ?? 0
/** Null when missing. */
export const flag = (value: unknown) => (value == null ? null : Boolean(value) && value !== '0')

/** Reads the named fields of an object, each by its own reader; anything else has none of them. */
export function row<Shape extends Record<string, Reader>>(
  shape: Shape,
): (value: unknown) => Row<Shape>
export function row(shape: Record<string, Reader>) {
  return (value: unknown) => {
    const sent = isRecord(value) ? value : {}
    return Object.fromEntries(Object.entries(shape).map(([name, read]) => [name, read(sent[name])]))
  }
}

export function texts<Field extends string>(...fields: Field[]): Record<Field, typeof text>
export function texts(...fields: string[]) {
  return Object.fromEntries(fields.map(field => [field, text]))
}

export function optional<Value>(read: (value: unknown) => Value) {
  return (value: unknown) => (isRecord(value) ? read(value) : null)
}

export function list<Value>(read: (value: unknown) => Value) {
  return (value: unknown): Value[] => (Array.isArray(value) ? value.map(item => read(item)) : [])
}

/** The objects of a list, each read as a `row`. */
export function rows<Shape extends Record<string, Reader>>(shape: Shape) {
  return (value: unknown) => recordsIn(value).map(row(shape))
}

/** Null when missing or empty. */
export const textOrNull = (value: unknown) => looseText(value) || null

/** The texts of a list, without the empty ones. */
export const words = (value: unknown) => list(text)(value).filter(Boolean)
