/*
 * Runs invented travellers through the disease engine and checks that syndrome, banners, advice,
 * recommended actions and alert agree with one another. Fixed cases go through `examined`, which
 * turns signs, temperature, country and exposures into evidence and derives the rest from a single
 * analysis. Travellers drawn by `anyTravellers` take the same path, but are held against rules
 * instead of exact texts. Where a test needs a certain disease or risk, `resultFor` alters the
 * analysis of a mild case, so that the action and alert rules can be tried without finding signs
 * that lead to it.
 */
import { describe, expect, it, vi } from 'vitest'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import type { IHRRiskAssessment } from '@/engine/scorer/types'
import { randomFrom } from '@/records/testingRandom'
import { type AnalysisResult, analyseEvidence, type Evidence } from '../analysis/askEngine'
import { caseSyndrome } from '../analysis/caseSyndrome'
import { mayBeReleased } from '../analysis/release'
import {
  immediateActionTexts,
  outbreakZoneNames,
  protocolBanners,
  riskReasons,
} from '../analysis/resultTexts'
import { SYMPTOM_GROUPS } from '../data/symptomGroups'
import { buildAlert, decideLocalAlert } from './localAlert'
import { type RecommendedAction, recommendedActions } from './recommendedActions'

// Awaited at the top of the module because `mild` below is analysed while the module loads; a
// `beforeAll` hook would run too late for it.
await loadDiseaseEngine()
vi.spyOn(console, 'debug').mockImplementation(() => {})

/**
 * Also serves as the evidence for results that are set by hand: it has no exposure and no grave
 * sign, so it adds no referral of its own to the actions under test.
 */
const MILD: Evidence = {
  present: ['fever', 'cough'],
  absent: [],
  hasHighFever: false,
  exposures: [],
  visited: [],
  vitals: { temperature_c: 38 },
}
const mild = analyseEvidence(MILD)

/** A traveller as the form tells the engine of one; codes are written with blanks between them. */
function examined(signs: string, celsius: number | null, country: string, confirmed = '') {
  // The filter matters for blank text, which `split` turns into one empty string: without it a
  // traveller with no signs would carry a nameless one.
  const codes = (text: string) => text.split(' ').filter(Boolean)
  // Fever begins at 37.5 °C, inclusive. With no temperature taken it is not claimed as present.
  const isFebrile = celsius !== null && celsius >= 37.5
  const present = [...(isFebrile ? ['fever'] : []), ...codes(signs)]
  const answers = codes(confirmed).map(exposure_code => ({ exposure_code, response: 'YES' }))
  // The temperature has three outcomes. At 36.7 both fever and high_fever are recorded as absent;
  // at 38.4 fever is present and high_fever is left unsaid; at null neither is claimed either way.
  // From 39 up, `hasHighFever` is set as well.
  const evidence: Evidence = {
    present,
    absent: celsius === null || isFebrile ? [] : ['fever', 'high_fever'],
    hasHighFever: celsius !== null && celsius >= 39,
    exposures: globalThis.EXPOSURES?.mapToEngineCodes(answers) ?? [],
    visited: codes(country).map(country_code => ({ country_code })),
    vitals: { temperature_c: celsius },
  }
  // The analysis comes first, since the syndrome is read from it and the decision needs both. Risk
  // and syndrome enter the decision unchanged, so the alert is that of an officer who overrides
  // nothing.
  const result = analyseEvidence(evidence)
  const risk = result.ihr_risk.risk_level
  const syndrome = caseSyndrome(result, present)
  const decision = { risk_level: risk, syndrome_classification: syndrome, officer_notes: '' }
  const disease = result.top_diagnoses[0]?.disease_id
  return {
    present,
    result,
    risk,
    syndrome,
    banners: protocolBanners(result, present),
    advice: immediateActionTexts(result, evidence),
    isReleaseAdvised: result.is_non_case && mayBeReleased(result, evidence),
    actions: recommendedActions(result, evidence, syndrome, risk),
    alert: buildAlert({}, 'case', { decision, result, disease }),
  }
}

/**
 * The first word is enough to tell the seven action codes apart: CASE_INVESTIGATION at 24h becomes
 * "CASE 24h". A word such as CASE_LOW in the expected texts below is therefore an alert code, not
 * an action.
 */
const inShort = (actions: readonly RecommendedAction[]) =>
  actions.map(({ code, urgency }) => `${code.split('_')[0]} ${urgency}`).join(', ')

// biome-ignore format: a case a line
it.each([
  // A disease that leads without one of its signs does not name the syndrome.
  ['headache', 36.7, '', 'ACUTE_FEBRILE_ILLNESS'],
  ['paralysis_acute_flaccid weakness muscle_pain', 36.8, 'PK', 'ACUTE_FLACCID_PARALYSIS'],
  ['bleeding altered_consciousness', 38.6, 'CD', 'ACUTE_HAEMORRHAGIC_FEVER'],
  ['stiff_neck altered_consciousness headache petechial_or_purpuric_rash', 39.5, 'NG', 'MENINGITIS_ENCEPHALITIS'],
  ['diarrhea severe_dehydration vomiting', 36.9, 'ZW', 'ACUTE_WATERY_DIARRHOEA'],
  ['joint_pain muscle_pain', 38.4, 'TH', 'ACUTE_VECTOR_BORNE'],
  ['joint_pain stiff_neck', 38.6, 'TZ', 'MENINGITIS_ENCEPHALITIS'],
  ['joint_pain stiff_neck severe_dehydration', 38.6, 'TZ', 'ACUTE_VECTOR_BORNE'],
])('files %s at %s °C from "%s" as %s', (signs, celsius, country, syndrome) => {
  // The last two rows differ by severe_dehydration alone, which is enough to move the syndrome
  // from MENINGITIS_ENCEPHALITIS to ACUTE_VECTOR_BORNE.
  expect(examined(signs, celsius, country).syndrome).toBe(syndrome)
})

// biome-ignore format: a case a line
it.each([
  ['vomiting', 38.6, 'CD', 'CONTACT_DEAD_BODY', 'ISOLATION_PRECAUTIONS'],
  ['severe_dehydration headache', 38.5, '', '', 'REFERRAL_HEALTH_FACILITY'],
  ['paralysis_acute_flaccid weakness', 36.8, 'PK', '', 'SPECIMEN_COLLECTION'],
  ['seizures', 36.8, '', '', 'REFERRAL_HEALTH_FACILITY'],
  ['hydrophobia', 37, 'IN', 'ANIMAL_BITE_SCRATCH', 'REFERRAL_HEALTH_FACILITY'],
])('asks at once for what the banner says of %s at %s °C from "%s"', (signs, celsius, country, exposures, code) => {
  const { actions } = examined(signs, celsius, country, exposures)
  // Matching the filtered list against a list of one also proves that the action is there exactly
  // once, although a banner, the disease and the risk may each ask for it.
  expect(actions.filter(action => action.code === code)).toMatchObject([{ urgency: 'now' }])
  expect(actions.map(action => action.code)).not.toContain('NO_ACTION_REQUIRED')
})

it('always tells of wound washing and vaccine after a bite, beyond the limit if need be', () => {
  const { result, advice } = examined('cough', 38.5, 'NG', 'ANIMAL_BITE_SCRATCH')
  // The same result is read again with evidence that has no bite, so whatever differs comes from
  // the bite. That gives eight texts, none on washing; with the bite the same eight are followed
  // by two more, ten in all.
  const others = immediateActionTexts(result, MILD)
  expect([others.length, others.join()]).toEqual([8, expect.not.stringMatching(/Wash the wound/)])
  expect(advice).toEqual([
    ...others,
    expect.stringContaining('Wash the wound'),
    expect.stringContaining('rabies vaccine'),
  ])
})

const CONTACT = 'CONTACT_DEAD_BODY'
const OUTBREAK = 'GEOGRAPHIC_OUTBREAK_EXPOSURE'
const BITE = 'ANIMAL_BITE_SCRATCH'

/** The risk, the syndrome, how step 4 begins, what step 5 asks for, and the alert. */
function toldOf({ risk, syndrome, actions, alert, ...analysis }: ReturnType<typeof examined>) {
  // Banners go before advice. A banner is a code without blanks and so survives the cut to three
  // words whole, while advice is shortened, as in "Wash the wound".
  const [first = ''] = [...analysis.banners, ...analysis.advice]
  const beginning = first.split(' ').slice(0, 3).join(' ')
  // Advised release takes the place of the beginning, so such a row does not show what advice
  // there was.
  const analysed = analysis.isReleaseAdvised ? 'release the traveller' : beginning
  // Empty parts are dropped, so a place in the text has no fixed meaning: in "LOW |
  // ACUTE_FEBRILE_ILLNESS | REFERRAL now" the third part is the actions, because there was no
  // banner or advice. Two parts alone mean that nothing is advised, asked for or raised.
  return [risk, syndrome, analysed, inShort(actions), alert?.alert_code].filter(Boolean).join(' | ')
}

// biome-ignore format: a traveller a line
it.each([
  // Who is well, and may go.
  ['', 36.7, 'CD', '', 'LOW | ACUTE_FEBRILE_ILLNESS | release the traveller | NO routine'],
  ['', 36.7, 'FR', CONTACT, 'LOW | ACUTE_FEBRILE_ILLNESS | release the traveller | NO routine'],
  // Who is well, and may not.
  ['', 36.7, 'CD', CONTACT, 'LOW | ACUTE_FEBRILE_ILLNESS'],
  ['', 36.7, 'UG', `${CONTACT} ${OUTBREAK}`, 'LOW | ACUTE_FEBRILE_ILLNESS'],
  ['', 36.7, '', BITE, 'LOW | ACUTE_FEBRILE_ILLNESS | Wash the wound | REFERRAL now'],
  ['', 34, '', '', 'LOW | ACUTE_FEBRILE_ILLNESS | REFERRAL now'],
  ['', null, '', '', 'LOW | ACUTE_FEBRILE_ILLNESS'],
  // What only fills the list of diseases calls for nothing.
  ['headache', 36.7, '', '', 'LOW | ACUTE_FEBRILE_ILLNESS | NO routine'],
  ['chills', 36.7, 'BW', '', 'LOW | ACUTE_FEBRILE_ILLNESS | Do a malaria | NO routine'],
  ['cough', 36.7, '', '', 'LOW | ACUTE_RESPIRATORY_SYNDROME | Give the traveller | CASE_LOW'],
  ['dark_urine', 38.4, '', '', 'LOW | ACUTE_VECTOR_BORNE | Refer to hospital | CASE_LOW'],
  // Suspects.
  ['vomiting', 38.6, 'UG', CONTACT, 'MEDIUM | ACUTE_VECTOR_BORNE | Do a malaria | CASE_MEDIUM'],
  ['rash_vesicular_pustular', 36.8, '', '', 'MEDIUM | RASH_ILLNESS_FEVER | Isolate the traveller | ISOLATION now, CASE now, SPECIMEN now, CONTACT 24h, IHR now'],
  ['bleeding vomiting', 36.8, 'CD', CONTACT, 'HIGH | ACUTE_HAEMORRHAGIC_FEVER | NEEDS_IMMEDIATE_ISOLATION | ISOLATION now, REFERRAL now, SPECIMEN now, CASE now, IHR now | FEVER_AFTER_CONTACT'],
  ['bleeding vomiting diarrhea', 36.8, 'CD', CONTACT, 'HIGH | ACUTE_HAEMORRHAGIC_FEVER | NEEDS_IMMEDIATE_ISOLATION | ISOLATION now, CASE 24h, SPECIMEN 24h, REFERRAL now, CONTACT 24h, IHR 24h | FEVER_AFTER_CONTACT'],
  ['seizures', 36.8, '', '', 'HIGH | ACUTE_VECTOR_BORNE | NEEDS_EMERGENCY_REFERRAL | REFERRAL now, IHR 24h, CASE 24h | EMERGENCY_TRIAGE'],
  // Who bleeds without a fever.
  ['bleeding', 36.8, 'CD', '', 'HIGH | ACUTE_HAEMORRHAGIC_FEVER | NEEDS_IMMEDIATE_ISOLATION | ISOLATION now, CASE 24h, SPECIMEN 24h, REFERRAL now, CONTACT 24h, IHR 24h | BLEEDING_WITHOUT_FEVER'],
  ['bleeding jaundice', 36.8, 'BR', '', 'HIGH | ACUTE_HAEMORRHAGIC_FEVER | NEEDS_IMMEDIATE_ISOLATION | ISOLATION now, CASE now, SPECIMEN now, REFERRAL now, IHR now | BLEEDING_WITHOUT_FEVER'],
  ['bleeding stiff_neck vomiting', 36.8, 'BJ', '', 'HIGH | MENINGITIS_ENCEPHALITIS | NEEDS_IMMEDIATE_ISOLATION | ISOLATION now, CASE now, SPECIMEN now, REFERRAL now, CONTACT 24h, IHR now | BLEEDING_WITHOUT_FEVER'],
  ['bleeding paralysis_acute_flaccid', 36.8, 'NG', '', 'HIGH | ACUTE_FLACCID_PARALYSIS | AFP_SURVEILLANCE_ACTIVATED | ISOLATION now, REFERRAL now, CASE now, SPECIMEN now, IHR now | IDSR_AFP_POLIO'],
  ['bleeding', 36.8, 'FR', '', 'MEDIUM | ZOONOTIC_EXPOSURE_ILLNESS | Refer to hospital | REFERRAL now'],
  // What is referred at every risk.
  ['difficulty_breathing', 36.8, '', '', 'LOW | ACUTE_RESPIRATORY_SYNDROME | Give the traveller | REFERRAL now'],
  ['stiff_neck', 36.8, '', '', 'LOW | ACUTE_FEBRILE_ILLNESS | REFERRAL now'],
])('tells of "%s" at %s °C from "%s" after "%s": %s', (signs, celsius, country, confirmed, told) => {
  // Neighbouring rows mark where an answer turns. Contact with a dead body lets a well traveller
  // from FR go, but not one from CD. Bleeding at 36.8 °C is HIGH with an alert from CD, and MEDIUM
  // without one from FR. Adding diarrhea to bleeding and vomiting from CD moves CASE and SPECIMEN
  // from now to 24h, while isolation and referral stay at once.
  expect(toldOf(examined(signs, celsius, country, confirmed))).toBe(told)
})

/** Travellers of every kind, each with one of the given signs beside their own. */
function anyTravellers(count: number, added: readonly string[] = ['']) {
  // Each call asks for a generator of its own with the same number, so the tests do not draw in
  // turn from a shared one.
  const random = randomFrom(31)
  const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]
  const codes = SYMPTOM_GROUPS.flatMap(({ symptoms }) => symptoms.map(({ code }) => code))
  // Fever is left out because `examined` adds it by temperature; drawn as a sign, it could be
  // present and absent at once in a traveller at 36.7 °C.
  const signs = codes.filter(code => code !== 'fever')
  return Array.from({ length: count }, () => {
    // Draws none to four signs, and may draw the same one twice.
    const present = Array.from({ length: Math.floor(random() * 5) }, () => oneOf(signs))
    const confirmed = oneOf(['', '', CONTACT, BITE, OUTBREAK]) ?? ''
    const country = oneOf(['CD', 'NG', 'PK', 'US', '']) ?? ''
    const celsius = oneOf([36.7, 38.4, 39.6]) ?? null
    // The set removes a sign that was drawn twice or that equals the added one: cough, cough and
    // bleeding become "cough bleeding". The default for `added` is a blank, which `examined` drops
    // again.
    const recorded = [...new Set([...present, oneOf(added)])].join(' ')
    return { confirmed, country, ...examined(recorded, celsius, country, confirmed) }
  })
}

/**
 * Either voice counts as a release, the analysis or the list of actions, so a traveller who must
 * stay fails the checks as soon as one of them says otherwise.
 */
const isReleased = ({ actions, isReleaseAdvised }: ReturnType<typeof examined>) =>
  isReleaseAdvised || actions.some(({ code }) => code === 'NO_ACTION_REQUIRED')

const isReferredNow = ({ actions }: ReturnType<typeof examined>) =>
  actions.some(({ code, urgency }) => code === 'REFERRAL_HEALTH_FACILITY' && urgency === 'now')

it('tells one story of whoever the traveller is', () => {
  // Collects the travellers whose texts contradict each other; one broken rule is enough to be
  // kept, and the list must end up empty.
  const contradicted = anyTravellers(3000).filter(traveller => {
    const { present, confirmed, country, syndrome, banners, advice, actions, alert } = traveller
    const expected = [
      banners.includes('VHF_PROTOCOL_ACTIVATED') && 'ACUTE_HAEMORRHAGIC_FEVER',
      banners.includes('AFP_SURVEILLANCE_ACTIVATED') && 'ACUTE_FLACCID_PARALYSIS',
    ].filter(Boolean)
    // With both banners, either syndrome will do. MENINGITIS_ENCEPHALITIS is accepted beside them,
    // as bleeding with a stiff neck is filed under it in the table above.
    const isNamed = [...expected, 'MENINGITIS_ENCEPHALITIS'].includes(syndrome)
    const isActedOn = !isReleased(traveller) && actions.some(({ urgency }) => urgency === 'now')
    // Grounds on which nobody may be told to go: an alert, a bite, contact with a dead body in CD
    // or NG, a vesicular rash, or advice that itself sends the traveller to hospital, to the
    // office or into isolation.
    const mustStay =
      alert ||
      confirmed === BITE ||
      (confirmed === CONTACT && ['CD', 'NG'].includes(country)) ||
      present.includes('rash_vesicular_pustular') ||
      /hospital as an emergency|office at once|Isolate the traveller/.test(advice.join())
    // The opposite mistake: advice on a wound without a bite, or on paralysis without that sign.
    const isAskedForNothing =
      (/Wash the wound/.test(advice.join()) && confirmed !== BITE) ||
      (/paralysis/.test(advice.join()) && !present.includes('paralysis_acute_flaccid'))
    // `isNamed` is also false when no banner expects a syndrome, hence the check on the length
    // before it.
    return (
      (expected.length > 0 && !isNamed) ||
      (banners.length > 0 && !isActedOn) ||
      (mustStay && isReleased(traveller)) ||
      isAskedForNothing
    )
  })
  expect(contradicted.map(({ present, syndrome }) => [present, syndrome])).toEqual([])
})

it('refers whoever bleeds, is breathless or has a stiff neck, and releases none of them', () => {
  const signs = ['bleeding', 'petechial_or_purpuric_rash', 'difficulty_breathing', 'stiff_neck']
  // Both must hold, so one failing puts a traveller on the list: a referral at once does not
  // excuse a release.
  const others = anyTravellers(1000, signs).filter(
    traveller => isReleased(traveller) || !isReferredNow(traveller),
  )
  expect(others.map(({ present }) => present)).toEqual([])
})

it('takes no bleeding for a low risk, and raises an alert where it may be a haemorrhagic fever', () => {
  const isGrave = /fever|jaundice|severe_dehydration/
  // The whole chain of `||` is the condition. With a grave sign, one of the three countries or an
  // outbreak, the risk must be HIGH or CRITICAL and an alert raised; for the others anything above
  // LOW will do. Bleeding at 38.4 °C from US falls under the first, through its fever, and at 36.7
  // °C with nothing else under the second.
  const misjudged = anyTravellers(1000, ['bleeding', 'petechial_or_purpuric_rash']).filter(
    ({ present, country, confirmed, risk, alert }) =>
      isGrave.test(present.join()) || ['CD', 'NG', 'PK'].includes(country) || confirmed === OUTBREAK
        ? !['HIGH', 'CRITICAL'].includes(risk) || !alert
        : risk === 'LOW',
  )
  expect(misjudged.map(({ present }) => present)).toEqual([])
})

function resultFor(disease_id: string, risk: Partial<IHRRiskAssessment> = {}): AnalysisResult {
  // Silences the engine's own alert so that the form's rule decides. `risk` is spread after it, so
  // a test can switch single fields on again.
  const quiet = {
    ihr_alert_required: false,
    triggered_rules: [],
    routing_level: 'DISTRICT' as const,
  }
  // Only the id of the first diagnosis is replaced and the others are cut off; its remaining
  // fields, like the flags and the syndrome, are still those of the mild case.
  return {
    ...mild,
    ihr_notification_required: false,
    ihr_risk: { ...mild.ihr_risk, ...quiet, ...risk },
    top_diagnoses: mild.top_diagnoses.slice(0, 1).map(row => ({ ...row, disease_id })),
  }
}

// biome-ignore format: a case a line
it.each([
  ['cholera', 'ACUTE_WATERY_DIARRHOEA', 'HIGH', 'REFERRAL now, SPECIMEN now, CASE now, IHR now'],
  ['malaria_severe', 'ACUTE_VECTOR_BORNE', 'HIGH', 'IHR 24h, CASE 24h'],
  ['ebola_virus_disease', 'ACUTE_HAEMORRHAGIC_FEVER', 'CRITICAL', 'ISOLATION now, CASE now, SPECIMEN now, REFERRAL now, CONTACT 24h, IHR now'],
  ['sari', 'SEVERE_ACUTE_RESPIRATORY_INFECTION', 'HIGH', 'ISOLATION now, SPECIMEN 24h, REFERRAL now, CASE 24h, IHR 24h'],
  ['typhoid_fever', 'ACUTE_FEBRILE_ILLNESS', 'LOW', 'NO routine'],
  ['typhoid_fever', 'ACUTE_FEBRILE_ILLNESS', 'MEDIUM', ''],
] as const)('recommends for %s as %s at %s risk: %s', (disease, syndrome, risk, expected) => {
  // Cholera and severe malaria are both HIGH, yet CASE is wanted now for one and within 24h for
  // the other: the disease can outweigh the risk. Typhoid shows the empty ends: release at LOW, no
  // action whatever at MEDIUM.
  const actions = recommendedActions(resultFor(disease), MILD, syndrome, risk)
  expect(inShort(actions)).toBe(expected)
})

describe('the alert', () => {
  const grounds = (
    risk_level: 'LOW' | 'MEDIUM' | 'HIGH' | 'CRITICAL',
    syndrome_classification: string,
    disease: string,
  ) => ({
    decision: { risk_level, syndrome_classification, officer_notes: '' },
    result: resultFor(disease),
    disease,
  })

  // biome-ignore format: a case a line
  it.each([
    ['HIGH', 'ACUTE_HAEMORRHAGIC_FEVER', 'dengue_severe', 'HIGH_RISK_ACUTE_HAEMORRHAGIC_FEVER', 'PHEOC'],
    ['HIGH', 'ACUTE_FLACCID_PARALYSIS', 'polio', 'PRIORITY1_POLIO', 'NATIONAL'],
    ['HIGH', 'ACUTE_WATERY_DIARRHOEA', 'cholera', 'PRIORITY1_CHOLERA', 'PHEOC'],
    ['CRITICAL', 'ACUTE_HAEMORRHAGIC_FEVER', 'ebola_virus_disease', 'CRITICAL_RISK_CASE', 'NATIONAL'],
    ['HIGH', 'ACUTE_FEBRILE_ILLNESS', 'typhoid_fever', 'HIGH_RISK_ACUTE_FEBRILE_ILLNESS', 'DISTRICT'],
    ['MEDIUM', 'ACUTE_FLACCID_PARALYSIS', 'polio', undefined, undefined],
  ] as const)('of a %s case of %s with %s is %s to %s', (risk, syndrome, disease, code, level) => {
    // Severe dengue is named by its syndrome, since a grave syndrome is looked at before the
    // disease. Polio at HIGH is raised from PHEOC to NATIONAL by its disease, but at MEDIUM raises
    // nothing.
    const alert = decideLocalAlert(grounds(risk, syndrome, disease))
    expect([alert?.alertCode, alert?.routedTo]).toEqual([code, level])
  })

  it('takes the engine’s rule and routing, and is raised for a mild case that must be notified', () => {
    const low = grounds('LOW', 'ACUTE_FEBRILE_ILLNESS', 'polio')
    expect(buildAlert({}, 'case', low)).toBeNull()
    // A required notification alone is enough for an alert. As no rule gives it a name, the code
    // is made from the risk: CASE_LOW.
    const notifiable = { ...low.result, ihr_notification_required: true }
    expect(buildAlert({}, 'case', { ...low, result: notifiable })?.alert_code).toBe('CASE_LOW')

    // The form's rule would send polio at HIGH to NATIONAL; the engine's PHEOC must win.
    const result = resultFor('polio', {
      triggered_rules: ['IDSR_AHF_HIGH'],
      routing_level: 'PHEOC',
    })
    expect(buildAlert({}, 'case', { ...grounds('HIGH', '', 'polio'), result })).toMatchObject({
      alert_title: 'IDSR AHF HIGH',
      routed_to_level: 'PHEOC',
    })
  })
})

it('speaks of a haemorrhagic fever only when the traveller bleeds, and names the family once', () => {
  // The double blank in "Rift  Valley" is deliberate input: the reason must be recognised, and
  // held back without bleeding, all the same.
  const reasoning = ['Haemorrhagic pattern', 'Rift  Valley area', 'Fever alone']
  const result: AnalysisResult = {
    ...resultFor('cchf', { reasoning }),
    global_flags: ['VHF_PROTOCOL_ACTIVATED', 'NEEDS_IHR_NOTIFICATION', 'NEEDS_IMMEDIATE_ISOLATION'],
    outbreak_context_used: ['lassa_fever', 'cchf'],
  }
  expect(riskReasons(result, ['fever'])).toEqual(['Fever alone'])
  expect(riskReasons(result, ['bleeding'])).toEqual(reasoning)
  expect(protocolBanners(result, ['fever'])).toEqual(['NEEDS_IMMEDIATE_ISOLATION'])
  expect(protocolBanners(result, ['petechial_or_purpuric_rash'])).toHaveLength(2)
  // Both diseases have the same family name in CASE_VHF_FAMILY, so two zones give one name,
  // without its bracketed abbreviation.
  expect(outbreakZoneNames(result)).toEqual(['Viral Haemorrhagic Fever'])
})
