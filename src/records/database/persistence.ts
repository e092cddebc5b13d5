let hasAsked = false

/**
 * Asks the browser, once a run, not to clear this site's storage when space is short: the records of
 * a shift without a network are nowhere else.
 */
export async function askForPersistentStorage(): Promise<void> {
  if (hasAsked) return
  hasAsked = true
  try {
    if (!(await navigator.storage.persisted())) await navigator.storage.persist()
  } catch {
    // A browser that refuses, or cannot be asked, still stores the records.
  }
}
