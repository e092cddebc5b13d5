// @vitest-environment node
import { expect, it } from 'vitest'
import { LABEL_PATTERNS } from './data/labelPatterns'
import { findLabelledValue } from './labelledValue'
import { printedPage } from './printedPage'

// Behind a label only a text of two characters or more counts, so SEX: M gives null while SEX: M /
// ME gives a value. For labels printed one after the other, their order decides: with Surname,
// First names, PHIRI, MARY the values start at index 2, so surname reads 2 + 0 and given reads 2 +
// 1. When the line below holds another label, the search goes on to the next place, as with
// LASTNAME OTIENO.
it.each<[keyof typeof LABEL_PATTERNS, string[], string | null]>([
  ['surname', ['Surname: Müller'], 'Müller'],
  ['surname', ['SURNAME', ' ', 'DUPONT'], 'DUPONT'],
  ['surname', ['SURNAME / NOM: DUPONT', 'DURAND'], 'DUPONT'],
  ['surname', ['Surname / Dzina la Abambo', 'PHIRI'], 'PHIRI'],
  ['surname', ['Surname DE SOUZA'], 'DE SOUZA'],
  ['surname', ['Surname', 'First names', 'PHIRI', 'MARY'], 'PHIRI'],
  ['surname', ['Name / Surname', 'MUSTER'], 'MUSTER'],
  ['surname', ['SURNAME', 'DATE OF BIRTH 01.01.1990', 'LASTNAME OTIENO'], 'OTIENO'],
  ['surname', ['NOM COMPLET: ANA SILVA', 'NOM DE NAISSANCE: ROY', 'NOMBRE: ANA'], null],
  ['given', ['Prénoms: Anne'], 'Anne'],
  ['given', ['Surname', 'First names', 'PHIRI', 'MARY'], 'MARY'],
  ['given', ['Prénom(s): PATRICE'], 'PATRICE'],
  ['given', ['Nom et prénom: ALINE ROY'], null],
  ['names', ['Name of Holder: RAJESH KUMAR'], 'RAJESH KUMAR'],
  ['names', ['Name of mother: MARY BANDA', "Sponsor's name: JOHN ROY"], null],
  ['names', ['Name of holder MOSES TEMBO'], 'MOSES TEMBO'],
  ['names', ['Jina kamili', 'JUMA ALI'], 'JUMA ALI'],
  ['given', ['NOMBRES COMPLETOS: ANA SILVA'], null],
  ['sex', ['SEX: M', 'M'], null],
  ['sex', ['SEX: M / ME'], 'M / ME'],
  ['dob', ['Né(e) le 01.02.1990'], '01.02.1990'],
  ['idNo', ['NUMERO DE DOCUMENTO: X1'], 'DE DOCUMENTO: X1'],
  ['idNo', ['Nº 123'], '123'],
  ['idNo', ['N°123'], null],
  ['passportNo', ['PASSEPORT NO 123'], null],
])('finds the value of %s in %j', (key, lines, value) => {
  // Labels are found in the folded line but the value is cut from the printed one, so Müller must
  // come back with its accent and case.
  expect(findLabelledValue(printedPage(lines), LABEL_PATTERNS[key])).toBe(value)
})
