// @vitest-environment node
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { DraftSource } from '../fieldEvidence'
import type { CapturedValue, CapturePass } from './capturePass'
import { decideFields } from './fieldDecisions'
import { voteFields } from './fieldVote'

/**
 * The third element mixes settings of both levels: passesOf puts weight and frame on the pass and
 * everything else on the value.
 */
type Reading = [source: DraftSource, value: string, more?: Partial<CapturedValue & CapturePass>]

const HOLDS = [{ name: 'mrz-check-digit', ok: true }]
const FAILS = [{ name: 'mrz-check-digit', ok: false }]
const PROVEN = [{ name: 'sod-hash', ok: true }]

/** One pass a reading, all of the same field. */
function passesOf(field: string, readings: Reading[]): CapturePass[] {
  // Ids count up from pass-1. They serve as the frame when none is given, so two readings count as
  // two frames, and as the order of the officer's entries.
  return readings.map(([source, value, { weight, frame, ...more } = {}], index) => ({
    id: `pass-${index + 1}`,
    source,
    method: source === 'viz' ? 'viz-main' : `${source}-live`,
    session: null,
    weight,
    frame,
    values: [{ key: field, value, ...more }],
  }))
}

const vote = (field: string, readings: Reading[]) =>
  voteFields(passesOf(field, readings), null)[field]
const decide = (field: string, readings: Reading[]) =>
  decideFields(passesOf(field, readings), null)[field]

beforeEach(() => {
  // Whether a date is plausible depends on today, so the clock is fixed; an expiry may then lie no
  // later than 2046-03-01.
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00') })
})

describe('voteFields', () => {
  it('lets a value with a valid check digit win over heavier printed text', () => {
    const evidence = vote('documentNumber', [
      ['mrz', 'KT4078253', { checks: HOLDS }],
      ['viz', 'KT4078259', { confidence: 0.8 }],
      ['viz', 'KT4078259', { confidence: 0.8, weight: 0.8 }],
    ])
    expect(evidence).toMatchObject({
      value: 'KT4078253',
      status: 'ok',
      source: 'mrz',
      agreement: { agree: 1, total: 3 },
    })
    // The zone weighs 0.9 × 0.7 = 0.63 and the print 0.44 + 0.352 = 0.792, 1.422 together. The
    // share 0.63 / 1.422 = 0.443 is multiplied by 0.8 for a single frame.
    expect(evidence?.confidence).toBeCloseTo(0.354, 3)
    expect(evidence?.alternatives).toHaveLength(1)
    // 0.792 / 1.422: the rival is heavier than the winner, which shows that the check digit
    // decided and not the weight.
    expect(evidence?.alternatives[0]?.weight).toBeCloseTo(0.557, 3)
  })

  it('does not take a value for proven when only one of its checks holds', () => {
    const evidence = vote('documentNumber', [
      ['mrz', 'KT4078253', { checks: [...HOLDS, { name: 'mrz-composite', ok: false }] }],
      ['viz', 'KT4078259', { confidence: 0.8 }],
      ['viz', 'KT4078259', { confidence: 0.8, weight: 0.8 }],
    ])
    // The failed composite check removes the proof and also cuts the zone's weight to 0.63 × 0.35
    // = 0.22, so the print wins with 0.792.
    expect(evidence?.value).toBe('KT4078259')
  })

  it('counts readings that differ only in case as one value', () => {
    const evidence = vote('surname', [
      ['mrz', 'SMITH'],
      ['viz', 'Smith'],
      ['viz', 'SMlTH'],
    ])
    expect(evidence).toMatchObject({ value: 'SMITH', method: 'mrz-live+viz-main' })
    // The lower-case l becomes L in the comparison form, so the misread name stays a value of its
    // own and is reported in capitals.
    expect(evidence?.alternatives.map(({ value }) => value)).toEqual(['SMLTH'])
  })

  it('merges printed text that each frame misread elsewhere', () => {
    // Dividing by 0.55, the weight of printed text, leaves plain weights of 0.4, 0.3 and 0.35.
    const readings: Reading[] = [
      ['viz', 'RAMOX', { confidence: 0.4 / 0.55 }],
      ['viz', 'RANOS', { confidence: 0.3 / 0.55 }],
      ['viz', 'RAMQS', { confidence: 0.35 / 0.55 }],
    ]
    const evidence = vote('surname', readings)
    // Place by place, M beats N by 0.75 to 0.3, O beats Q by 0.7 to 0.35 and S beats X by 0.65 to
    // 0.4, which gives a name that no frame read.
    expect(evidence).toMatchObject({ value: 'RAMOS', method: 'char-merge', status: 'uncertain' })
    // The merged value weighs 0.6 × 1.05 = 0.63 and counts in the total itself: 0.63 / 1.68 =
    // 0.375, with the full factor for three frames.
    expect(evidence?.confidence).toBeCloseTo(0.375, 3)
    // Dates are never merged, so the heaviest single reading wins as it stands.
    expect(vote('dateOfIssue', readings)?.method).toBe('viz-main')
  })

  // In the first case M weighs 0.56, above 0.6 × 0.63 = 0.378, hence the conflict. In the second
  // the confidence reaches 0.8, but print seen in one frame stays uncertain. In the third the chip
  // wins with 0.105 against 0.77, and its failed check keeps it from being ok.
  it.each<[string, string, Reading[], string, string]>([
    [
      'a rival of equal strength',
      'sex',
      [
        ['mrz', 'F'],
        ['barcode', 'M'],
      ],
      'F',
      'conflict',
    ],
    ['a single printed reading', 'sex', [['viz', 'F', { confidence: 1 }]], 'F', 'uncertain'],
    [
      'a chip with a failed check',
      'surname',
      [
        ['chip', 'OTIENO', { checks: FAILS, weight: 0.3 }],
        ['viz', 'OTIEND'],
        ['viz', 'OTIEND'],
      ],
      'OTIENO',
      'uncertain',
    ],
  ])('judges %s', (_, field, readings, value, status) => {
    expect(vote(field, readings)).toMatchObject({ value, status })
  })
})

describe('decideFields', () => {
  it.each<[string, string, Reading[], string | null, string, number]>([
    [
      'the latest entry of the officer',
      'surname',
      [
        ['chip', 'OTIENO', { checks: PROVEN }],
        ['manual', 'OTIENA'],
        ['manual', 'OTIENDO'],
      ],
      'OTIENDO',
      'typed',
      1,
    ],
    [
      'a chip whose digests match',
      'surname',
      [['chip', 'X', { checks: PROVEN }]],
      'X',
      'verified',
      1,
    ],
    [
      'a checked and plausible date',
      'dateOfExpiry',
      [['mrz', '2031-06-30', { checks: HOLDS }]],
      '2031-06-30',
      'verified',
      2,
    ],
    [
      'an implausible date read once',
      'dateOfExpiry',
      [['mrz', '2099-12-31', { checks: HOLDS }]],
      '2099-12-31',
      'read',
      2,
    ],
    [
      'an implausible date read twice',
      'dateOfExpiry',
      [
        ['mrz', '2099-12-31', { checks: HOLDS }],
        ['mrz', '2099-12-31', { checks: HOLDS }],
      ],
      '2099-12-31',
      'verified',
      2,
    ],
    [
      'the one of two checked numbers that is printed too',
      'documentNumber',
      [
        ['mrz', 'AB1', { checks: HOLDS }],
        ['mrz', 'AB7', { checks: HOLDS }],
        ['viz', 'AB7'],
      ],
      'AB7',
      'read',
      3,
    ],
    [
      'a state that exists',
      'nationality',
      [
        ['mrz', 'KEM'],
        ['viz', 'KEN'],
      ],
      'KEN',
      'read',
      4,
    ],
    ['no printed vaccine', 'vaccine', [['viz', 'YF']], null, 'missing', 9],
    [
      'a vaccine in a barcode',
      'vaccine',
      [
        ['viz', 'YE'],
        ['barcode', 'YF'],
      ],
      'YF',
      'read',
      8,
    ],
  ])('accepts %s', (_, field, readings, value, state, rule) => {
    expect(decide(field, readings)).toMatchObject({ value, state, rule })
  })

  it('does not take a printed personal number for the document number', () => {
    const passes = [
      ...passesOf('personalNumber', [['mrz', '22-334455']]),
      ...passesOf('documentNumber', [['viz', '22334455']]),
    ]
    // Both numbers have the comparison form 22334455, so the printed one is dropped, and with
    // nothing else read the field ends as missing.
    expect(decideFields(passes, null).documentNumber).toMatchObject({ value: null, rule: 9 })
  })

  it('leaves out the readings of another capture', () => {
    const passes = passesOf('surname', [['mrz', 'OTIENO']])
    const others = passesOf('surname', [['mrz', 'ACHIENG']]).map(pass => {
      return { ...pass, session: 'earlier' }
    })
    // The kept pass has a null session and must still count under 'now': if it were dropped too,
    // there would be no surname entry and the expectation would fail.
    expect(voteFields([...passes, ...others], 'now').surname?.alternatives).toEqual([])
    expect(decideFields([...passes, ...others], 'now').surname?.alternatives).toEqual([])
  })
})
