/*
 * Checks the score, the notes of its rows and the pattern alerts against small sketched cases.
 * Each sketch names just what matters, and caseOf expands it into a record of the shape the rules
 * read. The tables compare whole lists, so a missing, an extra or a misplaced entry fails the
 * test. A last test looks at the wording of two descriptions.
 */
import { expect, test } from 'vitest'
import { caseFactorBreakdown, caseFactorScore } from './factorScore'
import { casePatternAlerts } from './patternAlerts'

interface Sketch {
  /** Codes of the present symptoms, and of the exposures by their answer. */
  signs?: string[]
  yes?: string[]
  unknown?: string[]
  no?: string[]
  celsius?: number
  syndrome?: string
  /**
   * Other fields go onto the case under their own names, such as oxygen_saturation or case_status.
   */
  [field: string]: unknown
}

function caseOf({
  signs = [],
  yes = [],
  unknown = [],
  no = [],
  celsius,
  syndrome,
  ...fields
}: Sketch) {
  const answered = (codes: string[], response: string) =>
    codes.map(exposure_code => ({ exposure_code, response }))
  // The symptom marked absent shows that symptoms were asked for, which a non-case requires, and
  // would turn up as a haemorrhagic sign if absent symptoms were counted. The remaining fields are
  // spread last so that a sketch can replace a whole list, as the one with empty symptoms does.
  return {
    temperature_value: celsius,
    syndrome_classification: syndrome,
    symptoms: [
      ...signs.map(symptom_code => ({ symptom_code, is_present: 1 })),
      { symptom_code: 'bleeding', is_present: 0 },
    ],
    exposures: [...answered(yes, 'YES'), ...answered(unknown, 'UNKNOWN'), ...answered(no, 'NO')],
    ...fields,
  }
}

const CONTACT = 'KNOWN_CASE_CONTACT'
/**
 * This code and the next are the form's own, so the cases also exercise the aliases: they are
 * weighted as FUNERAL_BURIAL with 5 and LAB_EXPOSURE with 6.
 */
const BURIAL = 'CONTACT_DEAD_BODY'
const LAB = 'LABORATORY_EXPOSURE'
/**
 * The long code of the record; the rules compare with the shortened VHF, which scores 15.
 */
const VHF = 'ACUTE_HAEMORRHAGIC_FEVER'
/**
 * Just enough to pass as a non-case: a measured normal temperature, an exposure answered NO and a
 * screening without symptoms. The vital signs stay blank and count as normal. Several cases below
 * take away or spoil one of these and expect the verdict to disappear.
 */
const WELL = { celsius: 36.8, no: [BURIAL], primary_screening: { symptoms_present: 0 } }
/**
 * Each reading is past its outermost limit. In the score they give 15 + 8 + 8 + 6 = 37, in the row
 * 8 + 4 + 4 + 4 = 20, cut to 15, and each raises an alert of its own. In the fullest case of the
 * first table the total is 102, so it also tests the ceiling of 100.
 */
const IN_SHOCK = { oxygen_saturation: 85, pulse_rate: 135, respiratory_rate: 32, bp_systolic: 85 }

// biome-ignore format: a case a line
test.each<[Sketch, number, string[]]>([
  [{ celsius: 101.3, temperature_unit: 'F' }, 12, ['12/20 Fever 38.5 C']],
  [{ celsius: 113.5, temperature_unit: 'F' }, 0, ['0/20 Not recorded']],
  [{ celsius: 34.9 }, 10, ['10/20 Hypothermia 34.9 C']],
  [{ celsius: 37, oxygen_saturation: 93, pulse_rate: 101, respiratory_rate: 25, bp_systolic: 99 }, 17, ['4/15 SpO2 93%']],
  [{ celsius: 37, oxygen_saturation: 'n/a' }, 0, []],
  [{ celsius: 37, unknown: [BURIAL, 'OTHER', 'MASS_GATHERING_PILGRIMAGE'] }, 4, ['4/16 3 unknown (30% weight)']],
  [{ celsius: 37, yes: [CONTACT, 'CONTACT_PERSON_INFECTIOUS', LAB, BURIAL] }, 16, ['16/16 4 positive (4 high-tier)']],
  [{ celsius: 37, syndrome: 'ACUTE_FEBRILE_ILLNESS', signs: ['fever'] }, 2, ['2/12 1 symptom present', '0/15 ACUTE FEBRILE ILLNESS']],
  [
    { celsius: 40.2, ...IN_SHOCK, signs: [...'abcdefgh'], yes: [CONTACT], emergency_signs_present: 1, syndrome: VHF },
    100,
    ['20/20 High fever 40.2 C', '15/15 SpO2 85%, Pulse 135, RR 32, BP 85', '12/12 8 symptoms present', '8/16 1 positive (1 high-tier)', '15/15 ACUTE HAEMORRHAGIC FEVER', '10/10 Present - immediate action required'],
  ],
])('the score of %o', (sketch, score, notes) => {
  // Rows without a note are left out of the comparison, so a temperature of 37 needs no entry. A
  // row scoring 0 stays if it has a note, as "0/20 Not recorded" does.
  const noted = caseFactorBreakdown(caseOf(sketch)).filter(({ note }) => note)
  expect(caseFactorScore(caseOf(sketch))).toBe(score)
  expect(noted.map(row => `${row.score}/${row.max} ${row.note}`)).toEqual(notes)
})

// biome-ignore format: a case a line
test.each<[Sketch, string[]]>([
  [{ ...WELL, case_status: 'CLOSED', risk_level: 'CRITICAL' }, ['info Non-Case Assessment']],
  [{ ...WELL, case_status: 'OPEN', risk_level: 'CRITICAL' }, ['info Non-Case Assessment', 'high Critical Case Not Dispositioned']],
  [{ ...WELL, celsius: undefined }, []],
  [{ ...WELL, symptoms: [] }, []],
  [{ ...WELL, no: [] }, []],
  [{ ...WELL, unknown: ['OTHER'] }, ['medium Asymptomatic low-risk Contact']],
  [{ ...WELL, primary_screening: null }, []],
  [{ ...WELL, primary_screening: { symptoms_present: 1 } }, []],
  [{ ...WELL, primary_screening: { temperature_value: 39.2 } }, []],
  [{ ...WELL, case_status: 'CLOSED', final_disposition: 'OTHER', disposition_details: 'Closed without screening: Traveller left' }, []],
  [{ unknown: [BURIAL] }, ['medium Asymptomatic uncertain-risk Contact']],
  [{ yes: ['CONTACT_PERSON_INFECTIOUS', LAB] }, ['high Asymptomatic high-risk Contact', 'medium Multiple High-Risk Exposures (Asymptomatic)']],
  [{ oxygen_saturation: 'n/a', unknown: [BURIAL] }, []],
  [{ syndrome: 'SARI' }, ['medium SARI Without Respiratory Symptoms']],
  [{ syndrome: 'SARI', signs: ['coryza'], celsius: 38, respiratory_rate: 25 }, ['high WHO SARI Case Definition Match']],
  [{ syndrome: 'ILI', celsius: 37.9 }, ['medium ILI Without Documented Fever']],
  [{ syndrome: 'ILI', celsius: 100.4, temperature_unit: 'F' }, []],
  [{ syndrome: 'ACUTE_WATERY_DIARRHOEA' }, ['medium AWD Without GI Symptoms']],
  [{ syndrome: 'BLOODY_DIARRHEA' }, ['medium Bloody Diarrhea Without GI/Hemorrhagic Symptoms']],
  [{ syndrome: 'MENINGITIS' }, ['medium Meningitis Without Neurological Symptoms']],
  [{ syndrome: 'MENINGITIS', signs: ['stiff_neck'] }, []],
  [{ syndrome: 'RASH_FEVER' }, ['medium Rash Fever Without Rash or Fever']],
  [{ syndrome: VHF }, ['high VHF Classification Without Cardinal Signs']],
  [{ syndrome: VHF, celsius: 38, yes: [BURIAL], signs: ['petechial_or_purpuric_rash'] }, ['critical Probable VHF — Full Criteria Met']],
  [{ syndrome: VHF, celsius: 38, yes: [BURIAL] }, ['critical Suspected VHF — Epidemiological Link']],
  [{ syndrome: VHF, celsius: 38, unknown: [BURIAL], signs: ['fever'] }, ['critical Suspected VHF — Unconfirmed Epi Link', 'medium Full Exposure Uncertainty']],
  [{ yes: [CONTACT, LAB], signs: ['a', 'b', 'c'], final_disposition: 'RELEASED' }, ['high Symptomatic High-Risk Contact Released', 'high Symptomatic Known Case Contact', 'high Symptomatic Lab Exposure', 'medium Multiple Symptoms — No Syndrome Classified']],
  [{ signs: ['a'], risk_level: 'CRITICAL', case_status: 'CLOSED', final_disposition: 'RELEASED_NO_CONDITION' }, ['high Critical Risk Released', 'medium Critical Case Closed — No Follow-up']],
  [{ emergency_signs_present: 1, case_status: 'CLOSED' }, ['high Emergency Signs — No Referral on Closure', 'critical Emergency Signs Present']],
  [{ emergency_signs_present: 1, case_status: 'CLOSED', final_disposition: 'REFERRED_HEALTH_FACILITY' }, ['critical Emergency Signs Present']],
  [{ celsius: 39.5, ...IN_SHOCK }, ['critical High Fever (39.5 C)', 'critical Critical Hypoxemia (SpO2 85%)', 'critical Hypotension (BP 85 mmHg)', 'high Severe Tachycardia (135 bpm)', 'high Tachypnea (RR 32/min)']],
  [{ celsius: 34.9 }, ['high Hypothermia (34.9 C)']],
])('the pattern alerts of %o', (sketch, alerts) => {
  // Level, title and order are compared; the descriptions are not.
  expect(casePatternAlerts(caseOf(sketch)).map(({ level, title }) => `${level} ${title}`)).toEqual(alerts)
})

test('an alert names the exposures as they were recorded', () => {
  // The contact alert comes first because casePatternAlerts asks for it before the exposure
  // alerts. Both hold here, as there are no symptoms and two YES answers of high tier.
  const [contact, several] = casePatternAlerts(caseOf({ yes: [BURIAL, LAB], unknown: ['OTHER'] }))
  expect(contact?.desc).toMatch(/^Exposure assessment: 2 confirmed YES, 1 UNKNOWN\. /)
  // The burial and the laboratory exposure weigh 5 and 6, so both reach the high tier, which
  // starts at 5; the UNKNOWN answer is not among the names.
  expect(several?.desc).toMatch(/^2 high-risk exposures \(contact dead body, laboratory exposure\)/)
})
