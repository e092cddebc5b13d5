import { isRecord } from '@/records/guards'
import { isFlagSet, looseText, readCount } from '@/records/values'

// Small readers, from which the shape of an answer is put together. None of them fails.

type Reader<Value> = (value: unknown) => Value
type Shape = Record<string, Reader<unknown>>
type Shaped<S extends Shape> = { [Field in keyof S]: ReturnType<S[Field]> }

/** A missing count is 0. */
export const count = (value: unknown) => readCount(value) ?? 0
/** A number whose absence is shown: an average of nothing, for one. */
export const measure = readCount
export const text = looseText
export const flag = isFlagSet

/** An object with these fields, even where the answer has none. */
export function fields<S extends Shape>(shape: S): Reader<Shaped<S>>
export function fields(shape: Shape): Reader<unknown> {
  return value => {
    const given = isRecord(value) ? value : {}
    return Object.fromEntries(
      Object.entries(shape).map(([name, read]) => [name, read(given[name])]),
    )
  }
}

/** As `fields`, but null where the answer has no object. */
export function optional<S extends Shape>(shape: S): Reader<Shaped<S> | null> {
  return value => (isRecord(value) ? fields(shape)(value) : null)
}

export function rows<S extends Shape>(shape: S): Reader<Shaped<S>[]> {
  return value => (Array.isArray(value) ? value.filter(isRecord).map(fields(shape)) : [])
}
