/** Issuers whose passports carry a chip. */
export const WITH_CHIP = (
  'AGO ALB AND ARE ARG ATG AUS AUT AZE BDI BEL BEN BGD BGR BHR BHS BIH BLR BLZ BMU BRA BRB BWA ' +
  'CAN CHE CHL CHN CIV CMR COD COL CRI CYP CZE DEU DJI DMA DNK DZA ECU ESP EST ETH FIN FRA GBR ' +
  'GEO GRC HRV HUN IDN IND IRL IRQ ISL ISR ITA JAM JPN KEN KNA KOR KWT LBN LIE LSO LTU LUX LVA ' +
  'MAR MCO MDA MDG MEX MKD MLT MNE MNG MYS NAM NLD NOR NPL NZL OMN PAN PER PHL POL PRT QAT QUS ' +
  'QWB ROU RUS SAU SDN SGP SMR SRB SVK SVN SWE SYC TGO THA TJK TKM TLS TUR TWN TZA UKR URY USA ' +
  'UZB VAT VCT VNM ZWE'
).split(' ')

/**
 * Issuers known to carry no chip. None of them may stand in `WITH_CHIP` as well. An issuer in
 * neither list, such as MOZ, QYP or SSD, is simply not known, so its absence here must not be read
 * as a chip, nor its absence there as none. When one of these begins to issue chips, its code
 * moves to the other list, and its note in `QUIRKS`, which four of the five have, must change too.
 */
export const WITHOUT_CHIP = ['ERI', 'QVK', 'SOM', 'SWZ', 'ZAF']

/** As exactly as it is known: a year, a month or a day. */
export const CHIP_SINCE = new Map([
  ['AGO', '2025-12'],
  ['BDI', '2018-05-31'],
  ['BWA', '2010-03-08'],
  ['COD', '2025-06-05'],
  ['DJI', '2017-02-02'],
  ['ETH', '2025-02'],
  ['KEN', '2017-09-01'],
  ['MDG', '2014'],
  ['NAM', '2018-01-08'],
  ['QUS', '2019'],
  ['QWB', '2018-12'],
  ['SDN', '2009-05'],
  ['TZA', '2018-01-31'],
  ['ZWE', '2022-01-18'],
])

/** Issuers whose signing certificate is in a master list: nearly all of those with chips. */
const CHIP_WITHOUT_CERTIFICATE = ['BDI', 'COD', 'DJI', 'ETH', 'LSO', 'MDG', 'SDN']
/**
 * Derived, so a new code in `WITH_CHIP` counts as listed here unless it is also named among the
 * exceptions. With 120 issuers, seven exceptions and MOZ, the list holds 120 - 7 + 1 = 114. MOZ is
 * added by hand because it is not in `WITH_CHIP`; should it ever be put there, this entry has to
 * go or the code would appear twice.
 */
export const IN_MASTER_LIST = [
  ...WITH_CHIP.filter(a3 => !CHIP_WITHOUT_CERTIFICATE.includes(a3)),
  'MOZ',
]

/**
 * Taking part is told apart from both chip and certificate: ETH, LSO and SDN are here although
 * their certificates are in no master list, and QYP is here without being in `WITH_CHIP`. Keep
 * exactly one space between codes, since the split would turn a second one into an empty key.
 */
const IN_KEY_DIRECTORY = 'AGO BWA ETH KEN LSO MOZ NAM QUS QWB QYP SDN SYC TZA ZWE'
/**
 * A no that is known, which differs from an issuer in neither text: `KEY_DIRECTORY` gives false
 * for ZAF but undefined for FRA. BDI, COD, DJI and MDG have chips and still stand here, so false
 * says nothing of the chip. The two texts share no code, which makes 14 + 13 = 27 entries; a code
 * in both would end up false, because these are spread last.
 */
const NOT_IN_KEY_DIRECTORY = 'BDI COD COM DJI ERI MDG MUS QVK SOM SSD STP SWZ ZAF'

/** Whether an issuer takes part in the Public Key Directory, where that is known. */
export const KEY_DIRECTORY = new Map([
  ...IN_KEY_DIRECTORY.split(' ').map(a3 => [a3, true] as const),
  ...NOT_IN_KEY_DIRECTORY.split(' ').map(a3 => [a3, false] as const),
])

/**
 * How far a form can be relied on. `NUMBER_FORMS` needs a key for each level, and an issuer stands
 * under one level only, so a change of confidence means moving its entry. The patterns are
 * anchored at both ends and written for capitals without blanks: KEN takes AK12345 up to
 * AK1234567, but neither AK1234 nor "AK 12345". A match does not tell who issued a passport, as
 * DJI and FRA have the very same pattern. Pattern and words describe one form and have to change
 * together.
 */
export type FormConfidence = 'HIGH' | 'MED' | 'LOW'

/** Form of the whole passport number by how sure it is, with the form in words. */
export const NUMBER_FORMS: Record<
  FormConfidence,
  Record<string, [regex: string, notes: string]>
> = {
  HIGH: {
    AGO: ['^[A-Z]{1,2}[0-9]{7}$', 'One or two series letters and seven digits.'],
    AUS: [
      '^(?:[A-Z]|[PR][A-Z])[0-9]{7}$',
      'One letter, or P or R and a second letter, and seven digits.',
    ],
    AUT: ['^[A-Z]{1,2}[0-9]{7}$', 'One or two series letters and seven digits.'],
    BEL: ['^[A-Z]{2}[0-9]{6,7}$', 'Two letters and six or seven digits.'],
    CAN: [
      '^(?:[A-Z]{2}[0-9]{6}|[A-Z][0-9]{6}[A-Z]{2})$',
      'Two letters and six digits; the newest series has a letter, six digits and two letters.',
    ],
    CHN: [
      '^(?:E[0-9]{8}|E[A-HJ-NP-Z][0-9]{7}|G[0-9]{8})$',
      'E for ordinary passports, whose second place became a letter when the digits ran out; G for the older series.',
    ],
    DEU: [
      '^[CFGHJKLMNPRTVWXYZ][CFGHJKLMNPRTVWXYZ0-9]{8}$',
      'Nine places without vowels and without letters that look like digits; the first is a letter.',
    ],
    DNK: ['^[0-9]{9}$', 'Nine digits.'],
    FIN: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    GBR: ['^[0-9]{9}$', 'Nine digits.'],
    GHA: ['^[A-Z]{1,2}[0-9]{6,7}$', 'One or two letters and six or seven digits.'],
    GRC: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    IND: [
      '^(?:[A-Z][0-9]{7}|[A-Z]{2}[0-9]{6})$',
      'Eight places: one letter and seven digits, or two letters and six digits.',
    ],
    IRL: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    ITA: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    JPN: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    KOR: [
      '^[MSROD](?:[0-9]{8}|[0-9]{3}[A-Z][0-9]{4})$',
      'One of five letters and eight digits, the fourth of which may be a letter.',
    ],
    NLD: [
      '^[A-NP-Z]{2}[A-NP-Z0-9]{6}[0-9]$',
      'Nine places that never hold the letter O; two letters first and a digit last.',
    ],
    PHL: ['^[A-Z][0-9]{7}[A-Z]$', 'A letter, seven digits and a letter.'],
    POL: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    QVK: ['^K[A-Z][0-9]{6}$', 'The letter K, a series letter and six digits.'],
    RUS: ['^[0-9]{9}$', 'Nine digits: two for the series and seven for the number.'],
    SWE: ['^(?:[0-9]{8}|[A-Z]{2}[0-9]{7})$', 'Eight digits, or two letters and seven digits.'],
    UKR: ['^[A-Z]{2}[0-9]{6}$', 'Two letters and six digits.'],
    USA: ['^[A-Z0-9][0-9]{8}$', 'Nine digits; the newest series begins with a letter.'],
    ZAF: ['^[A-Z][0-9]{8}$', 'A letter and eight digits.'],
    ZWE: ['^[A-Z]{2}[0-9]{6}$', 'Two letters and six digits.'],
  },
  MED: {
    BDI: ['^OP[0-9]{7}$', 'The letters OP and seven digits.'],
    BRA: ['^[A-Z]{2}[0-9]{6}$', 'Two letters and six digits.'],
    CHE: ['^[A-HJ-NP-Z0-9]{8}$', 'Eight places without the letters I and O.'],
    COD: ['^OP[0-9]{7}$', 'The letters OP and seven digits.'],
    DJI: ['^[0-9]{2}[A-Z]{2}[0-9]{5}$', 'Two digits, two letters and five digits.'],
    EGY: ['^[A-Z][0-9]{8}$', 'A letter and eight digits.'],
    ESP: ['^[A-Z]{3}[0-9]{6}$', 'Three letters and six digits.'],
    ETH: ['^(?:EP[0-9]{7}|E[0-9]{8})$', 'EP and seven digits, or E and eight digits.'],
    FRA: ['^[0-9]{2}[A-Z]{2}[0-9]{5}$', 'Two digits for the year, two letters and five digits.'],
    IDN: ['^[A-Z]{1,2}[0-9]{6,7}$', 'One or two letters and six or seven digits.'],
    KEN: ['^[ABC]K[0-9]{5,7}$', 'A, B or C, then K and five to seven digits.'],
    LSO: ['^[A-Z]{2}[0-9]{6}$', 'Two letters and six digits.'],
    NGA: ['^[A-Z][0-9]{8}$', 'A letter and eight digits.'],
    NZL: ['^[A-Z]{2}[0-9]{6}$', 'Two letters and six digits.'],
    PRT: ['^[A-Z]{1,2}[0-9]{6}$', 'One or two letters and six digits.'],
    QWB: ['^A[0-9]{8}$', 'The letter A and eight digits.'],
    QYP: ['^PM[0-9]{6,7}$', 'The letters PM and six or seven digits.'],
    SDN: ['^P[0-9]{8}$', 'The letter P and eight digits.'],
    SOM: ['^P[0-9]{8}$', 'The letter P and eight digits.'],
    SSD: ['^R[0-9]{8}$', 'The letter R and eight digits.'],
    SYC: [
      '^(?:[A-Z][0-9]{7}|[A-Z]{2}[0-9]{6})$',
      'Eight places: one letter and seven digits, or two letters and six digits.',
    ],
    TUR: ['^[A-Z][0-9]{8}$', 'A letter and eight digits.'],
  },
  LOW: {
    ARE: [
      '^(?=.*[0-9])[A-Z0-9]{7,9}$',
      'Seven to nine letters and digits, at least one of them a digit.',
    ],
    BGD: [
      '^(?:[A-Z]{2}[0-9]{7}|[A-Z][0-9]{8})$',
      'Nine places: two letters and seven digits, or a letter and eight digits.',
    ],
    LBN: ['^(?:LR|RL)[0-9]{1,7}$', 'LR or RL and up to seven digits.'],
    MOZ: ['^[A-Z]{2}[0-9]{6,7}$', 'Two letters and six or seven digits.'],
    NOR: ['^[A-Z0-9]{8,9}$', 'Eight or nine letters and digits.'],
    PAK: ['^[A-Z]{2}[0-9]{7}$', 'Two letters and seven digits.'],
    QUS: ['^PC[0-9]{6,7}$', 'The letters PC and six or seven digits.'],
  },
}

/**
 * Notes in words, as a list for each issuer because some have several; an issuer without any is
 * absent and gives undefined. Several repeat what the tables above hold, and nothing ties the two
 * together: the February 2025 of ETH is its "2025-02" in `CHIP_SINCE`, the 18 January 2022 of ZWE
 * its "2022-01-18", and the notes of LSO and MOZ follow `IN_MASTER_LIST`. Whoever changes a table
 * has to change the note as well. UNO appears only here, so the other tables have no answer for
 * it.
 */
export const QUIRKS = new Map([
  ['COD', ['Older passports without a chip are still in circulation.']],
  ['DEU', ['Prints "D<<" as issuer and nationality in the machine-readable zone.']],
  ['ETH', ['Passports issued before February 2025 have no chip.']],
  [
    'KEN',
    [
      'Older passports without a chip are still in circulation.',
      'The second generation of the identity card names its issuer by a text that is no standard code: never reject a document on its issuer code alone.',
    ],
  ],
  ['LSO', ['In the Public Key Directory, though its certificate is in no master list.']],
  ['MOZ', ['Its certificate is in a master list, though no chip passport has been seen.']],
  ['QVK', ['Passports carry no chip: read the machine-readable zone.']],
  ['QWB', ['The chip sits in the back cover.']],
  ['QYP', ['The data page is made of polycarbonate.']],
  ['SDN', ['The machine-readable name may be spelt unlike the printed Arabic name.']],
  ['SOM', ['Passports carry no chip: read the machine-readable zone.']],
  ['SSD', ['Early books carry a misprinted issuer code.']],
  ['SWZ', ['Passports carry no chip, and the issuer is not in the Public Key Directory.']],
  ['UNO', ['The laissez-passer is a travel document for staff, not a national passport.']],
  ['ZAF', ['Passports carry no chip: read the machine-readable zone.']],
  [
    'ZWE',
    [
      'Chip passports are issued since 18 January 2022.',
      'Older passports without a chip are still in circulation.',
      'In the Public Key Directory.',
    ],
  ],
])
