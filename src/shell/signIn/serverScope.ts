/** Binds sessions and saved credentials to the server they came from. */
export function serverScopeKey(): string {
  const url = String(globalThis.SERVER_URL ?? '')
  return url.replace(/\/+$/, '').toLowerCase() || 'unknown'
}
