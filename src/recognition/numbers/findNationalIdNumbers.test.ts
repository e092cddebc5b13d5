// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { ID_NUMBER_SCHEMES } from './data/idNumberSchemes'
import { findNationalIdNumbers } from './findNationalIdNumbers'

// Two-digit years and the refusal of future dates depend on today, so the clock is fixed. The
// Danish rows below sit on the boundary: 150626 is accepted as today's date, and 160626 is refused
// as tomorrow's.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-06-15T12:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/** What a scheme makes of a printed number, as "birth date, sex, further facts". */
function read(id: string, printed: string): string | null {
  // The scheme's first state serves as the issuer, so that schemes which are not sought alone are
  // tried as well.
  const issuer = ID_NUMBER_SCHEMES.find(scheme => scheme.id === id)?.a3s[0] ?? null
  const matches = findNationalIdNumbers(`No: ${printed}\nSignature`, issuer)
  // Several schemes of one state may accept the same text, so the match is picked by its id.
  const match = matches.find(({ scheme }) => scheme.id === id)
  // Null means that the number was not found or was refused. An accepted number that tells nothing
  // of its holder gives an empty string instead.
  if (!match) return null
  return [match.dob, match.sex, ...Object.values(match.extra)].filter(Boolean).join(', ')
}

/** Specimens as their issuers publish them, and made-up numbers where there is no check. */
const SPECIMENS = [
  ['BE.NN', '85.07.30-033.28', '1985-07-30, M'],
  ['BG.EGN', '7523169263', '1875-03-16, M'],
  ['BR.CPF', '390.533.447-05', ''],
  ['BR.CPF.BARE', '39053344705', ''],
  ['CL.RUT', '12.531.909-2', ''],
  ['CL.RUT.BARE', '76086428-5', ''],
  ['CN.RIC', '11010519491231002X', '1949-12-31, F, 110105'],
  ['CZ.RC', '710319/2745', '1971-03-19, M'],
  ['CZ.RC.BARE', '7103192745', '1971-03-19, M'],
  ['DK.CPR', '211062-5629', '1862-10-21, M'],
  ['EE.IK', '36805280109', '1968-05-28, M'],
  ['ES.DNI', '54362315-K', ''],
  ['ES.NIE', 'x-2482300w', 'foreign resident'],
  ['FI.HETU', '131052-308T', '1952-10-13, F'],
  ['FR.NIR', '2 95 10 99 126 111 93', 'F, 95, 10'],
  ['HR.OIB', '33392005961', ''],
  ['IE.PPS', '6433435F', ''],
  ['IN.AADHAAR', '2341 2341 2346', ''],
  ['IN.EPIC', 'WKH1186253', ''],
  ['IN.PAN', 'ACUPA7085R', 'individual'],
  ['IT.CF', 'RCCMNL83S18D969H', '1983-11-18, M'],
  ['KR.RRN', '971013-9019902', '1897-10-13, M'],
  ['KR.RRN.BARE', '9710139019902', '1897-10-13, M'],
  ['MX.CURP', 'BOXW310820HNERXN09', '1931-08-20, M, born abroad'],
  ['MY.NRIC', '770305-02-1234', '1977-03-05, F'],
  ['NL.BSN', '1112.22.333', ''],
  ['NO.FNR', '151086 95088', '1986-10-15, F'],
  ['PL.PESEL', '44051401359', '1944-05-14, M'],
  ['PT.CC', '00000000 0 ZZ4', ''],
  ['RO.CNP', '1630615123457', '1963-06-15, M'],
  ['SE.PNR', '880320-0016', '1988-03-20, M'],
  ['YU.JMBG', '0101006500006', '2006-01-01, M, 50'],
  ['TR.TCKN', '17291716060', ''],
  ['ID.NIK', '3171015708450001', '1945-08-17, F, 317101'],
  ['IL.TZ', '39337423', ''],
  ['PK.CNIC', '34201-0891231-8', 'F, Punjab'],
  ['TH.PIN', '3-1006-00445-63-5', ''],
  ['EC.CI', '171430710-3', ''],
  ['PE.DNI', '10117410-2', ''],
  ['CU.NI', '91021027775', '1991-02-10, F'],
  ['CH.AHV', '756.9217.0769.85', ''],
  ['AT.VNR', '1237 010180', '1980-01-01'],
  ['GR.AMKA', '01013099997', '1930-01-01, M'],
  ['IS.KT', '120174-3399', '1974-01-12'],
  ['JP.MYNUMBER', '6214 9832 0257', ''],
  ['MU.NID', 'A0101901234563', '1990-01-01'],
  ['AR.DNI', '20.123.456', ''],
  ['DO.CEDULA', '001-1391820-5', ''],
  ['LV.PK', '161175-19997', '1975-11-16'],
  ['HK.HKID', 'A123456(3)', ''],
  ['SG.NRIC', 'S1234567D', 'citizen / PR'],
  ['TW.NID', 'A123456789', 'M'],
  ['AE.EID', '784-1980-1234567-8', '1980'],
  ['SA.NID', '2000000006', 'resident (Iqama)'],
  ['IR.NC', '049-937089-9', ''],
  ['KZ.IIN', '900101300017', '1990-01-01, M'],
  ['LK.NIC.OLD', '855420159V', '1985-02-11, F'],
  ['LK.NIC', '197419202757', '1974-07-10, M'],
  ['VN.CCCD', '001301012345', 'F, 2001'],
  ['EG.NID', '29001011234577', '1990-01-01, M'],
  ['KW.CIVIL', '305061500123', '2005-06-15'],
  ['GH.CARD', 'GHA-123456789-0', ''],
  ['NG.NIN', '1234 567 8901', ''],
  ['GB.NINO', 'AB 12 34 56 C', ''],
  ['PH.PSN', '1234-5678-9012-3456', ''],
  ['RU.PASSPORT', '45 08 123456', ''],
  ['UA.UNZR', '19910824-00026', '1991-08-24'],
  ['BD.NID', '19901234567890123', ''],
  ['VE.CI', 'E-81234567', 'foreigner'],
  ['CO.CC', '1.020.304.050', ''],
] as const

describe('national number schemes', () => {
  it.each(SPECIMENS)('%s reads %s', (id, printed, facts) => {
    expect(read(id, printed)).toBe(facts)
  })

  it('has a specimen of every scheme, and refuses a misread digit wherever there is a check', () => {
    // The order has to agree as well as the ids, because the filter below looks up each specimen's
    // scheme by its row.
    expect(SPECIMENS.map(([id]) => id)).toEqual(ID_NUMBER_SCHEMES.map(({ id }) => id))
    // Raises the third digit from the right by one, with 9 turning into 0, and passes over
    // separators and letters: 390.533.447-05 becomes 390.533.448-05. The last two digits stay as
    // they are.
    const misread = (printed: string) =>
      printed.replace(/\d(?=(?:\D*\d){2}\D*$)/, digit => String((Number(digit) + 1) % 10))
    // Schemes without a check are passed over, since they may well accept the changed number.
    const unnoticed = SPECIMENS.filter(
      ([id, printed], row) =>
        ID_NUMBER_SCHEMES[row]?.checksum && read(id, misread(printed)) !== null,
    )
    expect(unnoticed).toEqual([])
  })

  // Edge cases of single schemes: centuries, unknown or impossible dates, older forms, and numbers
  // for foreigners or organisations. In the refused Vietnamese row the marker 2 selects the 2000s
  // and 27 follows, which makes 2027, a year later than the fixed clock's.
  it.each([
    ['BE.NN', '17.07.30-033.84', '2017-07-30, M'],
    ['BE.NN', '40.00.00-955.79', '1940-00-00, M'],
    ['BR.CPF', '111.111.111-11', null],
    ['CZ.RC', '535101/123', '1953-01-01, F'],
    ['CZ.RC', '540101/123', null],
    ['CZ.RC', '800101/123', '1880-01-01, M'],
    ['DK.CPR', '150626-4001', '2026-06-15, M'],
    ['DK.CPR', '160626-4001', null],
    ['FI.HETU', '131052A308T', '2052-10-13, F'],
    ['FR.NIR', '253072B07300470', 'F, 53, 07'],
    ['GB.NINO', 'GB123456C', null],
    ['GR.AMKA', '05030412349', '2004-03-05, F'],
    ['IE.PPS', '6433435OA', ''],
    ['IR.NC', '1111111111', null],
    ['IS.KT', '450401-3150', 'organisation'],
    ['LK.NIC', '199056012345', 'F'],
    ['LK.NIC', '199036712345', null],
    ['LV.PK', '328673-00679', ''],
    ['MY.NRIC', '770431-02-1234', null],
    ['PE.DNI', '10117410', ''],
    ['PL.PESEL', '02270803624', '2002-07-08, F'],
    ['SE.PNR', '880320+0016', '1888-03-20, M'],
    ['SE.PNR', '19880320+0016', '1988-03-20, M'],
    ['SE.PNR', '701063-2391', '1970-10-03, M, coordination number'],
    ['VN.CCCD', '001227012345', null],
    ['IT.CF', 'RCCMNLUPSRUDVSVT', '1983-11-18, F'],
    ['NO.FNR', '55108610173', '1986-10-15, M, D-number (temporary resident)'],
    ['NO.FNR', '81234510134', 'FH number'],
    ['RO.CNP', '7040305400017', '2004-03-05, M, foreign resident'],
  ])('%s makes of %s: %s', (id, printed, facts) => {
    expect(read(id, printed)).toBe(facts)
  })
})

describe('findNationalIdNumbers', () => {
  // Writes each match as its scheme, then its state if one is known, then a mark if it is
  // disputed. Without an issuer, only schemes flagged `alone` take part.
  const found = (text: string, issuer: string | null = null) =>
    findNationalIdNumbers(text, issuer).map(({ scheme, a3, ambiguous }) =>
      [scheme.id, a3, ambiguous && 'ambiguous'].filter(Boolean).join(' '),
    )

  it('seeks only distinct forms while the issuer is unknown', () => {
    // Both numbers are readable once their issuer is given, as the next line shows for the first.
    expect(found('111222333 ACUPA7085R')).toEqual([])
    expect(found('111222333', 'NLD')).toEqual(['NL.BSN NLD'])
    expect(found('')).toEqual([])
  })

  it('joins digits over single blanks only, and takes nothing out of a longer number', () => {
    // The spaced and the plain form compact to the same eleven digits, so they count as one match.
    expect(found('4 4 0 5 14\u00a001359\n44051401359', 'POL')).toEqual(['PL.PESEL POL'])
    expect(found('440514  01359', 'POL')).toEqual([])
    // The last eleven digits are the valid number from above, and the next line hides a valid
    // Argentine form behind a leading 1 in the same way.
    expect(found('944051401359', 'POL')).toEqual([])
    expect(found('120.123.456', 'ARG')).toEqual([])
  })

  it('names the issuer only where the scheme, the number or the caller does', () => {
    // Several states share this scheme and the number names none of them, so no state is given.
    expect(found('710319/2745')).toEqual(['CZ.RC'])
    expect(found('0101006500006')).toEqual(['YU.JMBG SVN'])
    // The caller's issuer takes precedence over the state that the number itself names, which was
    // SVN on the line before.
    expect(found('0101006500006', 'SRB')).toEqual(['YU.JMBG SRB'])
    // Two schemes find the same number here, yet it is not ambiguous, because both matches name
    // the same state.
    expect(found('390.533.447-05\n39053344705', 'BRA')).toEqual(['BR.CPF BRA', 'BR.CPF.BARE BRA'])
    // Schemes of different states accept these digits, so every match loses its state and is
    // marked. All are checked and equally long, and the stable sort keeps them in scheme order.
    expect(found('90051400010')).toEqual([
      'NO.FNR ambiguous',
      'PL.PESEL ambiguous',
      'TR.TCKN ambiguous',
    ])
  })

  it('ranks checked numbers first, then long ones', () => {
    // The nine-character Singapore number comes before the thirteen-digit Pakistani one because a
    // check outweighs length. Length decides only between the two checked numbers.
    expect(found('34201-0891231-8\nS1234567D\n11010519491231002X')).toEqual([
      'CN.RIC CHN',
      'SG.NRIC SGP',
      'PK.CNIC PAK',
    ])
  })
})
