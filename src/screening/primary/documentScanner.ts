/**
 * Whether documents can be scanned here. The scanner's own screen is not part of the application
 * yet: officers are told so, and type or paste what the document says.
 */
export async function canScanDocuments(): Promise<boolean> {
  return false
}

/** Ends the camera session. */
export async function stopScanner() {}
