// @vitest-environment node
import { describe, expect, it } from 'vitest'
import { decodeBarcode } from '../decodeBarcode'
import { aadhaarSecureText, aamvaText, US_LICENCE } from '../testPayloads'

const decode = (rawValue: string, format = 'PDF417') => decodeBarcode({ format, rawValue })
/**
 * Spread into the expected drafts. `toMatchObject` wants arrays of the same length, so this also
 * checks that there is just one note.
 */
const UNSIGNED = {
  confidence: 'extracted',
  notes: [expect.stringContaining('compare with the printed card')],
}
const NOT_VERIFIED = { confidence: 'unverified', notes: [expect.stringContaining('NOT verified')] }

describe('a North American licence or card', () => {
  it('is read whatever its symbology', () => {
    // Passed as a QR code to show that the text picks the decoder. The nationality stays null
    // although the issuing state is known, because a licence does not state it.
    expect(decode(aamvaText(), 'QR_CODE')).toMatchObject({
      ...UNSIGNED,
      docLabel: 'US driving licence (AAMVA)',
      category: 'driving_licence',
      issuingState: 'USA',
      nationality: null,
      documentNumber: 'T64235789',
      surname: 'SAMPLE',
      givenNames: 'MICHAEL JOHN BOB',
      sex: 'M',
      dateOfBirth: '1986-06-07',
      dateOfExpiry: '2030-12-10',
      extra: {
        dateOfIssue: '2019-06-06',
        aamvaIin: '636000',
        aamvaVersion: '10',
        realId: 'REAL ID compliant',
        address: '2300 WEST BROAD STREET, RICHMOND, VA, 232690000',
      },
    })
  })

  // In the first case the lower-case `none` leaves no middle name, and sex code 9 is neither 1 nor
  // 2, so it gives X. The Canadian birth date has its year first. DAJ ON does not change the
  // country while DCG states one, and 02301986 would be 30 February. With neither number nor
  // surname the decoder gives up, and the text is kept as a plain payload.
  it.each([
    [
      'ID',
      { DAD: 'none', DBC: '9' },
      {
        docLabel: 'US state ID card (AAMVA)',
        category: 'national_id',
        givenNames: 'MICHAEL',
        sex: 'X',
      },
    ],
    [
      'ID',
      { DCG: 'CAN', DBB: '19860607' },
      { docLabel: 'Canada provincial ID card (AAMVA)', dateOfBirth: '1986-06-07' },
    ],
    ['DL', { DAJ: 'ON', DBB: '02301986' }, { issuingState: 'USA', dateOfBirth: null }],
    ['DL', { DAQ: '', DCS: '' }, { docLabel: 'PDF417 text payload' }],
  ])('of type %s with %j', (type, changes, expected) => {
    expect(decode(aamvaText({ ...US_LICENCE, ...changes }, type))).toMatchObject(expected)
  })

  it('of the oldest version has one name, and only its province to tell the country', () => {
    // No separator stands between `00290060DL` and DAA, so `readElements` has to break the line
    // there to find the name. No DCG is given, which leaves ON to tell that the card is Canadian.
    const text =
      '@\n\x1e\rAAMVA6360120101DL00290060DLDAAROY$ANNE$MARIE\nDAQR123\nDAJON\nDBB19761123\nDBCF\r'
    expect(decode(text)).toMatchObject({
      docLabel: 'Canada driving licence (AAMVA)',
      issuingA2: 'CA',
      surname: 'ROY',
      givenNames: 'ANNE MARIE',
      sex: 'F',
      dateOfBirth: '1976-11-23',
    })
  })
})

describe('an Aadhaar code', () => {
  const xml = (attributes: string) =>
    decode(
      `<?xml version="1.0" encoding="UTF-8"?>\n<PrintLetterBarcodeData ${attributes}/>`,
      'QR_CODE',
    )

  it('is read from XML', () => {
    // There is no `dob`, so `yob` yields a date with 00 for month and day. The address follows the
    // decoder's own order: `pc` stands before `house` here but comes last in the result. The
    // double blank in the name becomes one.
    expect(
      xml(
        'uid="234123412346" name="Asha  Rao" gender="FEMALE" yob="1984" co="D/O Ravi" pc="560001" house="12" vtc="Bengaluru"',
      ),
    ).toMatchObject({
      ...UNSIGNED,
      issuingState: 'IND',
      nationality: null,
      documentNumber: '234123412346',
      fullName: 'ASHA RAO',
      sex: 'F',
      dateOfBirth: '1984-00-00',
      extra: { address: '12, Bengaluru, 560001', careOf: 'D/O Ravi' },
    })
    // A masked number would not tell one holder from another, so it goes under `extra`. T matches
    // neither pattern and gives X.
    expect(xml('uid="xxxxxxxx2346" gender="T"')).toMatchObject({
      documentNumber: null,
      dateOfBirth: null,
      sex: 'X',
      extra: { maskedNumber: 'xxxxxxxx2346' },
    })
  })

  it.each([
    ['V1', []],
    ['V2', ['V2']],
  ])(
    'is read from a secure code %s, whose four digits are no document number',
    (version, opening) => {
      // The 3 stands in a place that the decoder skips, and the field after it opens with the four
      // digits 2346. In ISO 8859-1 é is a single byte, so reading the fields as UTF-8 would spoil
      // this name.
      const holder = ['3', '234620190305150137123', 'René Rao', '07-06-1984', 'M', 'S/O Ravi']
      // In the stored order. The landmark is empty and must not leave a doubled comma in the
      // address.
      const place = [
        'District',
        '',
        'House',
        'Location',
        '560001',
        'Post',
        'State',
        'Street',
        'Subdistrict',
        'Town',
      ]
      const draft = decode(aadhaarSecureText([...opening, ...holder, ...place]), 'QR_CODE')
      expect(draft).toMatchObject({
        ...NOT_VERIFIED,
        docLabel: `India Aadhaar Secure QR (${version})`,
        documentNumber: null,
        fullName: 'RENÉ RAO',
        dateOfBirth: '1984-06-07',
        sex: 'M',
        rawPayload: expect.stringMatching(/^\d{64}…$/),
        extra: {
          maskedNumber: 'XXXX XXXX 2346',
          address: 'House, Street, Location, Town, Post, Subdistrict, District, State, 560001',
        },
      })
    },
  )
})

describe('other identity cards', () => {
  // `names` brings its own bars: `NEL|BEN|M` fills three fields and `NEL|M` two, so the number has
  // no fixed position counted from the start.
  const smartId = (names: string, number: string) =>
    `${names}|RSA|${number}|01 JAN 1980|RSA|CITIZEN|15 MAR 2015|12345|123456789`
  const subject = {
    lName: 'Dela Cruz',
    fName: 'Juan',
    mName: 'Santos',
    sex: 'Male',
    DOB: 'January 05, 1990',
    POB: 'Manila',
    PCN: '1234-5678-9012-3456',
  }

  // The older Argentine number is padded with blanks; the cut text has seven fields, one too few.
  // A PCN with no issuer beside it belongs to nobody. The Ethiopian photo arrives in the URL
  // alphabet of base64 and leaves in the standard one, with - as + and _ as /. In the South
  // African number 8002304009184, 800230 would be 30 February, so the date is null although 01 JAN
  // 1980 is printed; 4009 is below 5000, which means female, and the lone M is an initial.
  // 8001015009088 fails its Luhn check digit.
  it.each([
    [
      'Argentina',
      '00123456789@PEREZ@ANA MARIA@X@30123456@A@07/06/1984@15/03/2016@272',
      {
        ...UNSIGNED,
        nationality: 'ARG',
        documentNumber: '30123456',
        surname: 'PEREZ',
        givenNames: 'ANA MARIA',
        sex: 'X',
        dateOfBirth: '1984-06-07',
        extra: { dateOfIssue: '2016-03-15', copy: 'A' },
      },
    ],
    [
      'Argentina, older',
      '@7123456    @B@1@PEREZ@JUAN@ARGENTINA@07/06/1944@M@15/03/2011@00012345678@7000 @15/03/2026',
      {
        documentNumber: '7123456',
        surname: 'PEREZ',
        givenNames: 'JUAN',
        sex: 'M',
        dateOfBirth: '1944-06-07',
        extra: { dateOfIssue: '2011-03-15', copy: 'B' },
      },
    ],
    ['Argentina, cut', '00123456789@PEREZ@ANA@F@30123456@A@07/06/1984', { category: 'other' }],
    [
      'the Philippines',
      JSON.stringify({ Issuer: 'PSA', subject, alg: 'EDDSA', signature: 'AAAA' }),
      {
        ...NOT_VERIFIED,
        nationality: 'PHL',
        documentNumber: subject.PCN,
        surname: 'DELA CRUZ',
        givenNames: 'JUAN SANTOS',
        sex: 'M',
        dateOfBirth: '1990-01-05',
        extra: { placeOfBirth: 'Manila' },
      },
    ],
    [
      'the Philippines, digital',
      '{"iss":"national-id.gov.ph","pcn":1234,"last_name":"Reyes","dob":"1990-01-05"}',
      {
        rawFormat: 'PHILSYS',
        documentNumber: '1234',
        surname: 'REYES',
        givenNames: null,
        dateOfBirth: '1990-01-05',
      },
    ],
    ['nobody', '{"PCN":"1234"}', { category: 'other' }],
    [
      'Ethiopia',
      `${'Ukl-_'.repeat(24)}:DLT:Abebe Kebede :V:4:G:M:A:1234567890123456:D:1990/01/05:SIGN:eyJhbGciOiJSUzI1NiJ9..c2ln`,
      {
        ...NOT_VERIFIED,
        issuingA2: 'ET',
        fullName: 'ABEBE KEBEDE',
        sex: 'M',
        documentNumber: '1234567890123456',
        dateOfBirth: '1990-01-05',
        faceBase64: 'Ukl+/'.repeat(24),
      },
    ],
    [
      'South Africa',
      smartId('NEL|BEN|M', '8001015009087'),
      {
        ...UNSIGNED,
        surname: 'NEL',
        givenNames: 'BEN',
        nationality: 'ZAF',
        sex: 'M',
        dateOfBirth: '1980-01-01',
        checks: { luhn: true },
        extra: { holderClass: 'SA citizen', issueDate: '2015-03-15' },
      },
    ],
    [
      'South Africa, with an initial and no sex',
      smartId('NEL|M', '8002304009184'),
      { sex: 'F', dateOfBirth: null, extra: { holderClass: 'permanent resident' } },
    ],
    ['South Africa, misread', smartId('NEL|BEN|M', '8001015009088'), { category: 'other' }],
    [
      'Brennia',
      'T0tFTE8=;cf90012345ab1k;0012',
      { confidence: 'extracted', documentNumber: 'CF90012345AB1K', issuingState: 'QWB', sex: 'F' },
    ],
    ['Brennia, inside a word', 'XCF90012345AB1K', { category: 'other' }],
  ])('of %s', (_, text, expected) => {
    expect(decode(text)).toMatchObject(expected)
  })

  it.each(['AeECRQAA', 'AZsJRQAA'])(
    'records the encrypted South African licence %s and reads nothing',
    rawBytes => {
      // The bytes go before the text: `rawValue` holds a complete US licence, yet its surname must
      // not reach the draft.
      expect(decodeBarcode({ format: 'PDF417', rawValue: aamvaText(), rawBytes })).toMatchObject({
        docLabel: 'South Africa driving licence (PDF417)',
        issuingState: 'ZAF',
        surname: null,
      })
    },
  )
})
