import { errorText } from './errorText'

/** Hands a value to each listener. One that throws leaves a debug line, and the others still run. */
export function callListeners<T>(listeners: Iterable<(value: T) => void>, value: T, tag: string) {
  for (const listener of [...listeners]) {
    try {
      listener(value)
    } catch (error) {
      console.debug(`[${tag}] listener threw:`, errorText(error))
    }
  }
}
