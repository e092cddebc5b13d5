import { createInjectionState } from '@vueuse/core'

/**
 * One topic of the form's state. The first function makes it, once for each form; the second finds
 * it from any component of that form, and from the parts that are made after it.
 */
export function formPart<Arguments extends unknown[], Part>(create: (...given: Arguments) => Part) {
  const [providePart, injectPart] = createInjectionState(create)
  function usePart(): Part {
    const part = injectPart()
    if (!part) throw new Error('This belongs inside the case form')
    return part
  }
  return [providePart, usePart] as const
}
