// @vitest-environment node
import { afterEach, describe, expect, it, vi } from 'vitest'
import { ocrWordBoxes } from '../../ocrLine'
import { boxesOf } from '../testBoxes'
import { matchFieldLabel } from './fieldLabel'
import { pairLabelsAndValues } from './pairLabelsAndValues'
import { extraLabelledPairs, pickFieldValues, topHeadingLine } from './pickFieldValues'
import { typeOcrValue } from './typeOcrValue'

// One test below freezes the clock; resetting it here works even when that test fails.
afterEach(() => vi.useRealTimers())

/**
 * With a box confidence of 1, a pair's confidence is just the factor of its layout, times 0.8 when
 * no field is known.
 */
const pairsOf = (...rows: string[][]) => pairLabelsAndValues(boxesOf(rows, { confidence: 1 }))

// The label ends at its last matched word when only separators follow, hence Prénoms without its
// semicolon. Once a translation or qualifier follows, it runs up to the value and keeps the colon,
// as in SURNAME / NOM:. A null key still means a label was found, but one that speaks of another
// person.
it.each([
  ['Surname: Dupont', 'surname', 'Surname', 'Dupont'],
  ['SURNAME / NOM: DUPONT', 'surname', 'SURNAME / NOM:', 'DUPONT'],
  ['Prénom(s): Anne', 'givenNames', 'Prénom(s):', 'Anne'],
  ['Surname / Dzina la Abambo', 'surname', 'Surname / Dzina la Abambo', ''],
  ['Igitsina / Sexe: F', 'sex', 'Igitsina / Sexe', 'F'],
  ['Nome do titular: ANA', 'givenNames', 'Nome do titular:', 'ANA'],
  ['4b. Valid until', 'dateOfExpiry', '4b. Valid until', ''],
  ['Surname DE SOUZA', 'surname', 'Surname', 'DE SOUZA'],
  ['Prénoms; Anne', 'givenNames', 'Prénoms', 'Anne'],
  ['Name of mother: MARY', null, 'Name of mother:', 'MARY'],
  ['NOM DU PERE PAUL', 'fatherName', 'NOM DU PERE', 'PAUL'],
  ['No. 12345', 'documentNumber', 'No', '12345'],
  ['Дійсний до 01.02.2031', 'dateOfExpiry', 'Дійсний до', '01.02.2031'],
  ['የአባት ስም', 'surname', 'የአባት ስም', ''],
])('finds the label of "%s"', (text, key, label, rest) => {
  expect(matchFieldLabel(text)).toEqual({ key, label, rest })
})

// Several cases hang on the order and limits of the tests. 40719286 has no grouping, so it is no
// phone number but a document number; 123 is too short for that and stays a number. PLOT 5 MARKET
// ROAD has a long word between blanks, which rules out a document number, and its digit rules out
// a name. Jean is not in capitals, so it is plain text.
it.each([
  [
    'P<UTOERIKSSON<<ANNA<MARIA<<<<<<< <<<<<<<<<<<<',
    'mrz',
    'P<UTOERIKSSON<<ANNA<MARIA'.padEnd(44, '<'),
  ],
  ['Féminin', 'sex', 'F'],
  ['M1234567', 'docno', 'M1234567'],
  ['12 MAR 1990', 'date', '1990-03-12'],
  ['+1 555 0100 123', 'phone', '+15550100123'],
  ['Ana@Example.org', 'email', 'ana@example.org'],
  ['40719286', 'docno', '40719286'],
  ['AB 708.264', 'docno', 'AB708264'],
  ['PLOT 5 MARKET ROAD', 'text', null],
  ['123', 'number', '123'],
  ['Côte d’Ivoire', 'country', 'CIV'],
  ['République démocratique du Congo', 'country', 'COD'],
  ['JEAN-PAUL  O’NEIL', 'name', 'JEAN-PAUL O’NEIL'],
  ['Jean', 'text', null],
])('types "%s" as %s', (text, type, norm) => {
  expect(typeOcrValue(text)).toEqual({ type, norm })
})

describe('pairLabelsAndValues', () => {
  // In the last case the rest of the label is itself a label, so it is not taken as an inline
  // value and the search goes below.
  it.each([
    [[[' SURNAME: DUPONT']], 'inline', 0.9],
    [[['NOM', 'DUPONT']], 'right', 0.8],
    [[['NOM'], ['DUPONT']], 'below', 0.7],
    [[['SURNAME GIVEN NAMES'], ['DUPONT']], 'below', 0.7],
  ])('pairs %j', (rows, layout, confidence) => {
    // Matching against an array also fixes its length, so the value must not turn up a second time
    // as unlabelled.
    expect(pairsOf(...rows)).toMatchObject([
      { labelKey: 'surname', value: 'DUPONT', layout, confidence },
    ])
  })

  it('prefers the value of the expected type, else the one to the right', () => {
    // DUPONT on the right is no date and is penalised, so the date below wins.
    const [birth] = pairsOf(['BORN', 'DUPONT'], ['12.03.1988'])
    expect(birth).toMatchObject({ valueNorm: '1988-03-12', layout: 'below' })
    // Both neighbours are names here, and on a tie the right one is taken.
    expect(pairsOf(['NOM', 'DUPONT'], ['ANNE'])[0]?.value).toBe('DUPONT')
  })

  it('gives a value to one label only, and none that is far away', () => {
    // NOM comes first and takes DUPONT from below it, which removes it from the free values;
    // PRENOM, directly to its left, then gets no pair at all.
    expect(pairsOf(['', 'NOM'], ['PRENOM', 'DUPONT'])).toMatchObject([{ labelKey: 'surname' }])
    const far = pairsOf(['NOM', '', 'DUPONT'], [], ['ANNE'])
    expect(far.map(({ layout }) => layout)).toEqual(['unlabelled', 'unlabelled'])
  })

  it('keeps the values without a label, but no scraps', () => {
    // a1 is dropped as plain text under three characters, while M and AB stay because they have a
    // type. Unlabelled values get 0.5 × 0.8 = 0.4, loose text 0.3 × 0.8 = 0.24.
    expect(pairsOf(['a1', 'M', 'AB', 'Signature'])).toMatchObject([
      { type: 'sex', confidence: 0.4 },
      { type: 'name', confidence: 0.4 },
      { type: 'text', confidence: 0.24 },
    ])
  })

  it('rounds halves up, and counts a box without confidence as 0.7', () => {
    const [below] = pairLabelsAndValues(boxesOf([['NOM'], ['DUPONT']], { confidence: 0.75 }))
    const [inline] = pairLabelsAndValues(boxesOf([['NOM: DUPONT']]))
    expect([below?.confidence, inline?.confidence]).toEqual([0.53, 0.63])
  })

  it('pairs nothing in lines without a place', () => {
    expect(pairLabelsAndValues(ocrWordBoxes([{ text: 'SURNAME: DUPONT' }]))).toEqual([])
  })
})

it('picks the surest value of the right type for each field', () => {
  // The year must be fixed, since 30 is read as 1930 for a birth and 40 as 2040 for an expiry.
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  const pairs = pairsOf(
    ['NOM', 'DUPOND'],
    ['Surname: Dupont'],
    ['Family name: Durand'],
    ['BORN: 12 JAN 30'],
    ['EXPIRY: 12 JAN 40'],
    ['SEX: 12'],
    ['NATIONALITY: MARTIAN'],
    ['CARD NO: AB 708.264'],
    ['Address: 5 Market Road'],
  )
  const picked = pickFieldValues(pairs)
  // Dupont inline (0.9) beats DUPOND on the right (0.8), and Durand, equally sure but later, does
  // not replace it. SEX: 12 is of the wrong type and leaves no entry.
  expect(Object.fromEntries([...picked].map(([key, { value }]) => [key, value]))).toEqual({
    surname: 'DUPONT',
    dateOfBirth: '1930-01-12',
    dateOfExpiry: '2040-01-12',
    nationalityText: 'MARTIAN',
    documentNumber: 'AB708264',
    address: '5 Market Road',
  })
  expect(picked.get('nationalityText')?.confidence).toBeCloseTo(0.54)
})

// Grouped digits such as 123 456 789 are typed as a phone number, so the document number has to
// accept that type too. It is read from the printed value, not the normal form, which would run
// the date behind 1234567 into it.
it.each([
  ['0402/113.245', '0402/113245'],
  ['123 456 789', '123456789'],
  ['1234567 02 03 1994', '1234567'],
  ['1234567 LUSAKA', '1234567'],
  ['22334455 123456789', undefined],
])('picks the number "%s" to its end, and nothing behind it', (printed, number) => {
  expect(pickFieldValues(pairsOf(['CARD NO', printed])).get('documentNumber')?.value).toBe(number)
})

it('reports each unknown label once', () => {
  // Trailing dots and colons and the case are ignored when labels are compared, so the first value
  // stays.
  expect(extraLabelledPairs(pairsOf(['Remarks.:', 'none'], ['REMARKS:', 'other']))).toEqual([
    { label: 'Remarks', value: 'none', confidence: 0.64 },
  ])
})

it('finds the heading among the three topmost boxes only', () => {
  const rows = [['ACME'], ['Staff No 12'], ['Acme Mines & Co.']]
  // The boxes come in reverse to show that height on the page counts, not their order. ACME has no
  // blank and Staff No 12 has digits; one more box on top pushes the heading to fourth place, out
  // of reach.
  expect(topHeadingLine(boxesOf(rows).reverse())).toBe('Acme Mines & Co.')
  expect(topHeadingLine(boxesOf([['2026'], ...rows]))).toBeNull()
})
