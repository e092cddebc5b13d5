/** Those who stand at the desk and capture travellers. */
const SCREENER_ROLES = ['SCREENER', 'POE_PRIMARY', 'POE_ADMIN']

/** The first part that a role key contains decides. */
const ROLE_WORDS: [part: string, words: string][] = [
  ['PRIMARY', 'Primary Screener'],
  ['SECONDARY', 'Secondary Officer'],
  ['DATA', 'Data Officer'],
  ['NATIONAL', 'National Admin'],
  ['DISTRICT', 'District Supervisor'],
  ['PHEOC', 'PHEOC Officer'],
  ['ADMIN', 'POE Admin'],
]

export function isScreener(roleKey: string) {
  return SCREENER_ROLES.includes(roleKey)
}

/** The user's role as the header of the home page names it. */
export function headerRole(roleKey: string) {
  const known = ROLE_WORDS.find(([part]) => roleKey.includes(part))
  return known?.[1] ?? (roleKey === 'SCREENER' ? 'Screener' : 'Castrel Officer')
}
