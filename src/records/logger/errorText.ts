/** The message of whatever was thrown. */
export function errorText(error: unknown): string {
  // The platform's own errors may say all in their name, a full storage for one.
  if (error instanceof DOMException) return error.message || error.name
  return error instanceof Error ? error.message : String(error)
}
