// @vitest-environment node
import { expect, test } from 'vitest'
import { mrzCheckDigit } from '@/recognition/mrz/characters'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { parsePastedDocument } from './pastedDocument'

test('a pasted passport is read from its two lines', () => {
  // The blank in front and the line break at the end must not disturb the reading. The name comes
  // out given names first and no longer in capitals.
  expect(parsePastedDocument(` ${passportLines().join('\n')}\n`)).toMatchObject({
    format: 'TD3',
    source: 'MRZ',
    name: 'Grace Njeri Wanjiru',
    surname: 'Wanjiru',
    given_names: 'Grace Njeri',
    passport_no: 'AK0512345',
    checksums: { valid: true },
  })
})

test('the three lines of an identity card may come in any order', () => {
  const withCheck = (text: string) => text + mrzCheckDigit(text)
  const number = withCheck('AB1234567')
  const [born, expires] = [withCheck('900214'), withCheck('310630')]
  const first = `I<FRA${number}`.padEnd(30, '<')
  const optional = '<'.repeat(11)
  // The composite digit covers the first line from its sixth character, then birth and expiry with
  // their own check digits, then the optional part. Sex and nationality on the second line are not
  // included. Each line has to be 30 characters long; the second is 7 + 1 + 7 + 3 + 11 + 1.
  const composite = mrzCheckDigit(first.slice(5) + born + expires + optional)
  const second = `${born}F${expires}FRA${optional}${composite}`
  const third = 'DOE<<JANE'.padEnd(30, '<')

  for (const lines of [
    [first, second, third],
    [third, first, second],
    [second, third, first],
  ]) {
    expect(parsePastedDocument(lines.join('\r\n'))).toMatchObject({
      format: 'TD1',
      name: 'Jane Doe',
      passport_no: 'AB1234567',
      checksums: { valid: true },
    })
  }
})

// The last row shows the scoring of printed lines: "DOE JANE ANN" has three words in capitals and
// gets 30 + 1.2, while "John of Somewhere Else" has four words and gets only 4 + 2.2. Where a pair
// is repeated, as with "Name = A", the later one counts.
test.each([
  [
    '{"full_name":"DOE<<JANE","gender":"f","dob":"2023-02-30","passport":" ab 123 ","expiry":5}',
    {
      format: 'JSON',
      name: 'Doe Jane',
      sex: 'FEMALE',
      dob_iso: '2023-02-30',
      passport_no: 'AB123',
    },
  ],
  ['{"given_names":"Ann","family_name":"McDONALD"}', { format: 'JSON', name: 'Ann McDONALD' }],
  ['{"name":{"first":"Ann"},"first_name":"Ann"}', { format: 'JSON', name: 'Ann' }],
  [
    'https://x.org/?n=JANE+DOE&nationality=fra&sex=unspecified',
    { format: 'URL', name: 'Jane Doe', nationality_iso3: 'FRA', sex: 'OTHER' },
  ],
  ['Full Name: JANE DOE; Sex=F', { format: 'KV', name: 'Jane Doe', sex: 'FEMALE' }],
  [
    "Name = A\nname : JOHN O'BRIEN-SMITH|DOB=1990-02-14",
    { format: 'KV', name: "John O'Brien-Smith", dob_iso: '1990-02-14' },
  ],
  [
    'Contact the clinic when she arrives at\nthe traveller below arrives on the bus\n' +
      'the family that arrives tomorrow with\nName: Jane Doe',
    { format: 'KV', name: 'Jane Doe' },
  ],
  ['Zoë Ångström', { format: 'PLAIN', name: 'Zoë Ångström', sex: '', needs_manual_check: false }],
  [
    'PASSPORT\nNames of holder\nJohn of Somewhere Else\nDOE JANE ANN\nP1234567',
    { format: 'OCR_RESCUE', name: 'Jane Ann Doe', surname: 'Doe', given: 'Jane Ann' },
  ],
])('the traveller in %s', (text, document) => {
  expect(parsePastedDocument(text)).toMatchObject({ source: 'TYPED', ...document })
})

// The 151 letters are one more than a bare name may have, and as a single word they can't be
// rescued as a printed line either.
test.each([
  '',
  '123',
  '["Jane Doe"]',
  '{"name":{"first":"Ann"}}',
  'https://x.org/?sex=F',
  'A'.repeat(151),
  'P<<<<\nX<<<\nY<<<',
])('%s names nobody', text => {
  expect(parsePastedDocument(text)).toBeNull()
})
