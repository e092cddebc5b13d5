// @vitest-environment node
import { expect, it } from 'vitest'
import { countryFromText, NATIONALITY_WORDS } from './countryFromText'
import { findStateByCode } from './states'

// Near misses stand beside the hits. "South Sudanese" must not stop at "Sudanese", and "Kenyan
// citizen" is read while "Kenya citizen" is not. "UAE" looks like a code but gives null, whereas
// KEN and EUE are taken as they stand. "constructor" is a name that plain objects inherit, so a
// lookup in one would find something where there is no country.
it.each([
  [undefined, null],
  ['12 / 34', null],
  ['Ελλάδα', null],
  ['kenyan', 'KEN'],
  ['Française', 'FRA'],
  ['KEN', 'KEN'],
  ['EUE', 'EUE'],
  ['UAE', null],
  ['U.S.A.', null],
  ['South Sudanese', 'SSD'],
  ['Sudanese', 'SDN'],
  ['Česká Republika', 'CZE'],
  ['Kenyan citizen', 'KEN'],
  ['Kenya citizen', null],
  ['American Samoa', 'USA'],
  ["Côte d'Ivoire", 'CIV'],
  ['Republic of Kenya', 'KEN'],
  ['The Gambia', 'GMB'],
  ['The Republic of Kenya', null],
  ['Kosovo', 'RKS'],
  ['European Union', null],
  ['constructor', null],
])('reads %o as %s', (text, code) => {
  expect(countryFromText(text)).toBe(code)
})

/** As passports, cards and forms write them, parted by a bar. */
const NAMESAKES = {
  COD: `DR Congo | D.R. CONGO | CONGO DR | CONGO (DRC) | Congo (D.R.) | DEM. REP. CONGO | DRC | D.R.C. |
    Democratic Republic of the Congo | Congo, The Democratic Republic of the | CONGO-KINSHASA |
    Congolese (DRC) | RD Congo | R.D. du Congo | RDC | Congo (RDC) | REP. DEM. DU CONGO |
    Congo, République démocratique du | Congolaise (RDC) | RD do Congo | Congo Democrático |
    República Democrática do Congo`,
  COG: `Congo | Republic of Congo`,
  SSD: `South Sudan | S. SUDAN | Sudan, South | SUDAN (SOUTH) | Sudanese (South) | Soudan du Sud |
    Sud-Soudan | Sud-Soudanaise | Soudanaise du Sud | Sudão do Sul | Sul-sudanesa`,
  SDN: `Sudan | Sudanese | Soudanaise`,
  GNB: `Guinea-Bissau | Republic of Guinea (Bissau) | Guiné-Bissau | Bissau-Guinean`,
  GNQ: `Equatorial Guinea | Republic of Guinea (Equatorial) | Guinée équatoriale | Guiné Equatorial`,
  GIN: `Guinea | Republic of Guinea`,
  PRK: `North Korea | Korean (North) | DPR Korea | Corée du Nord | Coreia do Norte`,
  KOR: `South Korea | Korean`,
}

it.each(Object.entries(NAMESAKES))('tells %s from the state whose name it shares', (code, list) => {
  // Trimming also removes the line breaks and indents of the longer lists.
  const names = list.split('|').map(name => name.trim())
  // The misread names are collected, so a failure shows all of them at once and not just the
  // first.
  expect(names.filter(name => countryFromText(name) !== code)).toEqual([])
})

it('knows each of its words once, for a state that exists', () => {
  // A map keeps one entry for a repeated key, so a word written twice would leave the size short.
  // Adding or removing a word means changing this number.
  expect(NATIONALITY_WORDS.size).toBe(221)
  // Any code without a state behind it is listed here by the failure.
  expect([...NATIONALITY_WORDS.values()].filter(code => !findStateByCode(code))).toEqual([])
})
