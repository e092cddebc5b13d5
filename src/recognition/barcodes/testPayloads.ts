import { deflateRawSync, deflateSync, gzipSync } from 'node:zlib'
import { encode, Tagged } from 'cborg'
import { BASE45_ALPHABET } from '../encodings'

// Made-up codes for tests, each written by the rules of its standard. No signature in them holds.

const SIGNATURE = new Uint8Array(64).fill(0x5a)

export function base45(bytes: Uint8Array): string {
  let text = ''
  for (let start = 0; start < bytes.length; start += 2) {
    const group = Buffer.from(bytes.subarray(start, start + 2))
    const value = group.readUIntBE(0, group.length)
    for (let place = 0; place <= group.length; place += 1) {
      text += BASE45_ALPHABET.charAt(Math.floor(value / 45 ** place) % 45)
    }
  }
  return text
}

/** A map as web tokens have it, with numbers for its keys. */
export const numbered = (members: Record<number, unknown>) =>
  new Map(Object.entries(members).map(([key, value]) => [Number(key), value]))

/** COSE_Sign1 (RFC 9052) with the algorithm ES256. */
export const coseSign1 = (claims: unknown) =>
  new Tagged(18, [encode(numbered({ 1: -7 })), new Map(), encode(claims), SIGNATURE])

export const compressedBase45 = (message: unknown) => base45(deflateSync(encode(message)))

export const VACCINATED = {
  ver: '1.3.0',
  nam: { fn: 'Müller-Okoro', fnt: 'MUELLER<OKORO', gn: 'Ada Grace', gnt: 'ADA<GRACE' },
  dob: '1988-02-26',
  v: [
    {
      tg: '840539006',
      vp: '1119349007',
      mp: 'EU/1/20/1528',
      dn: 2,
      sd: 2,
      dt: '2021-06-18',
      co: 'AT',
    },
  ],
}

export const hcertClaims = (certificate: object = VACCINATED, issuer = 'AT') =>
  numbered({ 1: issuer, 4: 1_655_553_600, 6: 1_624_017_600, [-260]: numbered({ 1: certificate }) })

export const hc1Text = (message: unknown = coseSign1(hcertClaims())) =>
  `HC1:${compressedBase45(message)}`

export const shcDigits = (jws: string) =>
  Array.from(jws, character => String(character.charCodeAt(0) - 45).padStart(2, '0')).join('')

export function smartHealthCardText(resources: object[]): string {
  const entry = resources.map((resource, index) => ({ fullUrl: `resource:${index}`, resource }))
  const fhirBundle = { resourceType: 'Bundle', type: 'collection', entry }
  const claims = { iss: 'https://health.example', vc: { credentialSubject: { fhirBundle } } }
  const parts = [
    Buffer.from(JSON.stringify({ zip: 'DEF', alg: 'ES256' })),
    deflateRawSync(JSON.stringify(claims)),
    Buffer.from(SIGNATURE),
  ]
  return `shc:/${shcDigits(parts.map(part => part.toString('base64url')).join('.'))}`
}

/** C40 as ICAO 9303 part 13 has it: the filler is written as a blank. */
export function c40(text: string): number[] {
  return (text.replaceAll('<', ' ').match(/.{1,3}/g) ?? []).flatMap(group => {
    if (group.length === 1) return [0xfe, group.charCodeAt(0) + 1]
    const [a = 0, b = 0, c = 0] = Array.from(group, one =>
      one === ' ' ? 3 : Number.parseInt(one, 36) + 4,
    )
    const packed = 1600 * a + 40 * b + c + 1
    return [packed >> 8, packed & 0xff]
  })
}

interface TestSeal {
  /** The header's second byte. */
  version?: number
  issuer?: string
  /** The signer and its certificate's reference, in version 3 with the length between them. */
  signer?: string
  reference?: number
  features?: Record<number, number[]>
}

/** Issued on 25 March 1957, the standard's example of a date, and signed on 1 January 2020. */
export function sealBytes({
  version = 3,
  issuer = 'UTO',
  signer = 'UTTS025B',
  reference = 93,
  features = {},
}: TestSeal = {}): Uint8Array {
  const header = [0xdc, version, ...c40(issuer), ...c40(signer)]
  const dates = [0x31, 0x9e, 0xf5, 0x0f, 0x71, 0x34]
  const message = Object.entries(features).flatMap(([tag, value]) => {
    const length = value.length < 128 ? [value.length] : [0x81, value.length]
    return [Number(tag), ...length, ...value]
  })
  const signature = [0xff, SIGNATURE.length, ...SIGNATURE]
  return Uint8Array.from([...header, ...dates, reference, 1, ...message, ...signature])
}

/** A boarding pass's field of variable size. */
export const sized = (field: string) =>
  field.length.toString(16).toUpperCase().padStart(2, '0') + field

export const bcbpLeg = ({
  route = 'NBOJNB',
  flight = '0762',
  day = '326',
  conditional = '',
} = {}) => `ABC123 ${route}KQ ${flight} ${day}Y014C0025 1${sized(conditional)}`

export const boardingPassText = (legs = [bcbpLeg()], name = 'WANJIRU/GRACE MS') =>
  `M${legs.length}${name.padEnd(20)}E${legs.join('')}`

export const US_LICENCE = {
  DAQ: 'T64235789',
  DCS: 'SAMPLE',
  DAC: 'MICHAEL',
  DAD: 'JOHN,BOB',
  DBD: '06062019',
  DBB: '06071986',
  DBA: '12102030',
  DBC: '1',
  DAG: '2300 WEST BROAD STREET',
  DAI: 'RICHMOND',
  DAJ: 'VA',
  DAK: '232690000  ',
  DCF: '2424244747474786102204',
  DCG: 'USA',
  DDA: 'F',
}

/** One subfile of the standard's elements, and one of the jurisdiction's own. */
export function aamvaText(elements: Record<string, string> = US_LICENCE, type = 'DL'): string {
  const lines = Object.entries(elements).map(([id, value]) => id + value)
  const subfile = `${type}${lines.join('\n')}\r`
  const designator = (name: string, ...offsetAndLength: number[]) =>
    name + offsetAndLength.map(number => String(number).padStart(4, '0')).join('')
  const designators =
    designator(type, 41, subfile.length) + designator('ZV', 41 + subfile.length, 8)
  return `@\n\x1e\rANSI 636000100002${designators}${subfile}ZVZVA01\r`
}

/** The fields, a photo that does not compress and a signature, as one decimal number. */
export function aadhaarSecureText(fields: string[]): string {
  const photo = Array.from({ length: 256 }, (_, index) => (index * 167) % 256)
  const data = Buffer.from(fields.map(field => `${field}\xff`).join(''), 'latin1')
  const compressed = gzipSync(Uint8Array.from([...data, ...photo, ...SIGNATURE]))
  return BigInt(`0x${compressed.toString('hex')}`).toString()
}
