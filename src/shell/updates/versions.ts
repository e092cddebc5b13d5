/** -1, 0 or 1. Parts count as numbers: 1.0.9 comes before 1.0.15, and 1.0 is the same as 1.0.0. */
export function compareVersions(a: string, b: string): number {
  const partsA = readParts(a)
  const partsB = readParts(b)
  const differences = Array.from(
    { length: Math.max(partsA.length, partsB.length) },
    (_, index) => (partsA[index] ?? 0) - (partsB[index] ?? 0),
  )
  return Math.sign(differences.find(difference => difference !== 0) ?? 0)
}

function readParts(version: string) {
  return version.split('.').map(part => Number.parseInt(part, 10) || 0)
}
