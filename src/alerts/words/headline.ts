/*
 * Finds the one line that says what an alert is about. `alertHeadline` tries its sources from the
 * most to the least specific, and each helper answers with an empty string when it has nothing to
 * say, which lets `||` move on to the next. Codes go through the tables of plain names, while
 * names and titles from the server are first checked for being codes themselves. A fixed text ends
 * the chain.
 */
import type { ServerAlertRow } from '@/records/kinds/alert'
import { trimmedText } from '@/records/values'
import { t, tf, tKnown } from '@/shell/language/translate'
import { upperKey } from '@/shell/wording'
import { humaniseCode, labelIn, labelOrWords, looksLikeCode } from './codeWords'

const ALERT_CODE_HEADLINES = {
  IDSR_PHEIC_TOP3: 'Suspected disease of international concern',
  IDSR_AHF_HIGH: 'Suspected viral haemorrhagic fever',
  IDSR_AHF_POSSIBLE: 'Possible viral haemorrhagic fever',
  IDSR_HEMORRHAGE_EMERGENCY: 'Fever with bleeding, an emergency',
  IDSR_SARI_HYPOXIA: 'Severe breathing illness with low oxygen',
  IDSR_BIOTERRORISM: 'Possible deliberate release',
  IDSR_AFP_POLIO: 'Sudden limb weakness, possible polio',
  IDSR_CLUSTER_EVENT: 'Several linked cases',
  CRITICAL_VITALS: 'Dangerous vital signs',
  FOLLOWUP_SYMPTOMATIC: 'Traveller on follow-up reports symptoms',
  FEVER_AFTER_CONTACT: 'Fever or bleeding after contact with the sick or the dead',
  BLEEDING_WITHOUT_FEVER: 'Unexplained bleeding without a fever',
}

/**
 * In lower case, because `isAboutAnotherDisease` lowers the alert's disease code before it
 * compares.
 */
const HAEMORRHAGIC_FEVERS = ['ebola_virus_disease', 'marburg_virus_disease', 'lassa_fever', 'cchf']

/**
 * What some alerts are about. Their rules go by findings, so the case's first disease may be another.
 */
const DISEASES_BY_ALERT_CODE = new Map([
  ['IDSR_AFP_POLIO', ['polio']],
  ['IDSR_AHF_HIGH', HAEMORRHAGIC_FEVERS],
  ['IDSR_AHF_POSSIBLE', HAEMORRHAGIC_FEVERS],
  ['IDSR_HEMORRHAGE_EMERGENCY', HAEMORRHAGIC_FEVERS],
  ['FEVER_AFTER_CONTACT', HAEMORRHAGIC_FEVERS],
  ['BLEEDING_WITHOUT_FEVER', ['meningococcal_meningitis']],
])

const SYNDROME_PLAIN_NAMES = {
  VHF: 'Viral haemorrhagic fever',
  ACUTE_HAEMORRHAGIC_FEVER: 'Viral haemorrhagic fever',
  SARI: 'Severe breathing illness',
  ILI: 'Flu-like illness',
  RESPIRATORY: 'Breathing illness',
  AWD: 'Watery diarrhoea',
  ACUTE_WATERY_DIARRHOEA: 'Watery diarrhoea',
  BLOODY_DIARRHEA: 'Bloody diarrhoea',
  ACUTE_BLOODY_DIARRHOEA: 'Bloody diarrhoea',
  RASH_FEVER: 'Fever with rash',
  RASH_ILLNESS_FEVER: 'Fever with rash',
  NEUROLOGICAL: 'Illness of the brain or nerves',
  MENINGITIS: 'Meningitis',
  JAUNDICE: 'Jaundice (yellow eyes)',
  YELLOW_FEVER: 'Yellow fever',
  ACUTE_FEBRILE_ILLNESS: 'Fever illness',
  AFP: 'Sudden limb weakness',
}

/**
 * The empty string is listed so that a missing code counts as no syndrome.
 */
const NO_SYNDROME = ['', 'NONE', 'OTHER', 'UNKNOWN']
/**
 * Names that keep their capital after "Suspected". The word must end there, so "Hantavirus" does
 * not match "Hanta" and becomes "Suspected hantavirus".
 */
const PROPER_NAME = /^(?:Ebola|Marburg|Lassa|Crimean|Rift|West|Zika|Nipah|Hanta|Mpox|Middle)\b/
const STATES_CERTAINTY = /^(?:suspected|possible|confirmed)\b/i
/**
 * Takes the middle of a title: "HIGH VHF alert" gives "VHF".
 */
const RISK_AND_SYNDROME = /^(?:CRITICAL|HIGH|MEDIUM|LOW)\s+(.+?)\s+alert\b/i
const OFFICERS_CASE = /^CASE_(?:CRITICAL|HIGH|MEDIUM|LOW)$/
const PLACE_CODE = /\b[A-Z]{2}-[A-Z0-9]+-\d{3}\b/

/** Empty for a code that names no syndrome. */
export function syndromePlainName(code: unknown) {
  // Spaces become underscores to fit the table's keys: "acute watery diarrhoea" is looked up as
  // ACUTE_WATERY_DIARRHOEA.
  const key = upperKey(code).replace(/\s+/g, '_')
  return NO_SYNDROME.includes(key) ? '' : labelOrWords(SYNDROME_PLAIN_NAMES, key)
}

/** What an alert is about, in words that an officer would say. Never empty. */
export function alertHeadline(alert: ServerAlertRow | null | undefined): string {
  const title = trimmedText(alert?.alert_title)
  // The alert's own headline comes before the disease only when the two disagree.
  // FEVER_AFTER_CONTACT with malaria first keeps its own text, whereas IDSR_AHF_HIGH with "cchf"
  // goes on to name that disease.
  return (
    (isAboutAnotherDisease(alert) && labelIn(ALERT_CODE_HEADLINES, alert?.alert_code)) ||
    diseaseHeadline(trimmedText(alert?.top_disease_name)) ||
    labelIn(ALERT_CODE_HEADLINES, alert?.alert_code) ||
    suspected(syndromePlainName(alert?.syndrome)) ||
    suspected(syndromePlainName(RISK_AND_SYNDROME.exec(title)?.[1])) ||
    (OFFICERS_CASE.test(upperKey(alert?.alert_code)) &&
      t('Case referred by the screening officer')) ||
    titleHeadline(title) ||
    t('Health alert')
  )
}

/** Whether the first disease of the case is not what its alert warns of. */
function isAboutAnotherDisease(alert: ServerAlertRow | null | undefined) {
  // Without a disease code, or for an alert that is not in the map, there is nothing to compare
  // and the disease name goes first.
  const first = trimmedText(alert?.top_disease_code).toLowerCase()
  const diseases = DISEASES_BY_ALERT_CODE.get(upperKey(alert?.alert_code))
  return first !== '' && diseases !== undefined && !diseases.includes(first)
}

/**
 * A name such as "Confirmed mpox" already states its certainty and gets no "Suspected" before it.
 */
function diseaseHeadline(name: string) {
  if (looksLikeCode(name)) return ''
  return STATES_CERTAINTY.test(name) ? name : suspected(tKnown(name))
}

/**
 * A title that is a code is put into words; one that mentions a place code, as in "Fever at
 * QV-ABC-001", is dropped whole.
 */
function titleHeadline(title: string) {
  if (looksLikeCode(title)) return humaniseCode(title)
  return PLACE_CODE.test(title) ? '' : title
}

/**
 * An empty name stays empty, or the chain in `alertHeadline` would stop at a bare "Suspected".
 */
function suspected(name: string) {
  return name && tf('Suspected {illness}', { illness: lowerFirstLetter(name) })
}

/**
 * Needs a capital followed by a small letter, so "COVID-19" stays as it is.
 */
function lowerFirstLetter(text: string) {
  if (!/^\p{Lu}\p{Ll}/u.test(text) || PROPER_NAME.test(text)) return text
  return text.charAt(0).toLowerCase() + text.slice(1)
}
