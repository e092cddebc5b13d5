// @vitest-environment node
import { expect, it } from 'vitest'
import { foldForMatching, issuerHeaderRow } from './textMatching'

it.each([
  ['Łódź', 'LODZ'],
  ['Œuvre', 'EUVRE'],
  ['Straße', 'STRASSE'],
  ['Đình Ħal ısparta', 'DINH HAL ISPARTA'],
])('compares %s as %s', (printed, folded) => {
  expect(foldForMatching(printed)).toBe(folded)
})

it('knows an issuer by whole words only', () => {
  const { re } = issuerHeaderRow('MLI', 'Identity card', 'MALI|REPUBLIQUE DU MALI')
  // Only the letters A to Z bar a match, so a slash or a digit may touch the name, while SOMALI
  // fails in front of it and MALIAN behind it.
  expect(['CARTE/MALI', 'MALI2026'].every(header => re.test(header))).toBe(true)
  expect(['SOMALI', 'MALIAN'].some(header => re.test(header))).toBe(false)
})
