/** The console as it was before the logger began to listen to it. */
export const consoleOutput = {
  error: console.error.bind(console),
  warn: console.warn.bind(console),
}
