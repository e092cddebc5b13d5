/** Stops waiting for an operation after so much time. The operation itself runs on. */
export function settleWithin<T>(operation: Promise<T>, limitMs: number, label = 'operation') {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${label} timed out after ${limitMs}ms`)), limitMs)
  })
  return Promise.race([operation, limit]).finally(() => clearTimeout(timer))
}
