/** The register of secondary cases, despite the name of its route; opened on a case if one is given. */
export function caseInRegister(clientUuid: string | null | undefined) {
  return { name: 'PrimaryScreeningRecords', query: { open: clientUuid || undefined } }
}
