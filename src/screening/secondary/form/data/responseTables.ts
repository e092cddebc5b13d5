/*
 * Gives the public-health actions that go with a disease, a syndrome or a risk level, and the sets
 * of diseases that call for a wider or faster alert. Each of the three action maps has its own
 * vocabulary of keys and its own lists, and a key without an entry gives undefined, so a caller
 * that combines them has to allow for gaps and for actions that occur in more than one list. The
 * disease sets build on one another while the module loads, from the national route to priority 1
 * to the always notifiable, so their order of declaration matters. The first two sets hold ids in
 * small letters, the last one holds capitals, and lookups are case-sensitive.
 */
import type { RiskLevel } from '@/records/kinds/codes'
import type { ActionCode } from './decisionOptions'

/**
 * These constants carry no type annotation on purpose of the check: each keeps its literal type,
 * so a code that is missing from the catalogue fails to compile where it is put into an Actions
 * list. Annotated as string, they would not be accepted there at all.
 */
const ISOLATE = 'ISOLATION_PRECAUTIONS'
/**
 * Part of every syndrome's list and of both risk lists; for OTHER it is the only action. Among the
 * diseases, TB and MALARIA go without it.
 */
const INVESTIGATE = 'CASE_INVESTIGATION'
/**
 * Part of every disease's list, and of every syndrome's except OTHER. No risk level asks for it,
 * since a level alone does not say what to test for.
 */
const SPECIMEN = 'SPECIMEN_COLLECTION'
/**
 * Not implied by a serious disease: POLIO, SMALLPOX, COVID19 and MEASLES leave it out. Of the risk
 * levels only CRITICAL brings it in, so a HIGH case gets a referral only through its disease or
 * syndrome.
 */
const REFER = 'REFERRAL_HEALTH_FACILITY'
/**
 * Comes with the full response, and otherwise only with SMALLPOX, MEASLES and the syndrome
 * RASH_FEVER. No risk level adds it.
 */
const TRACE = 'CONTACT_TRACING_INITIATED'
/**
 * Despite the IHR in its code, the catalogue labels this action 'District health office notified';
 * the district passes the matter on. Among the diseases only TYPHOID and MALARIA lack it, while a
 * syndrome brings it in only through the full response, as VHF and MENINGITIS do.
 */
const NOTIFY = 'IHR_NOTIFICATION_INITIATED'

/**
 * Readonly matters because one array is shared by many keys: a push on the list of EVD would
 * change that of every other entry with the full response. The compiler forbids it, but nothing is
 * frozen at run time, so copy a list before sorting or extending it.
 */
type Actions = readonly ActionCode[]

/**
 * Six of the seven catalogue codes. NO_ACTION_REQUIRED is left out, as it would contradict the
 * rest, and it stands in no other list of these tables either. Nine diseases and two syndromes
 * point to this one array, so an edit here changes all eleven.
 */
const FULL_RESPONSE: Actions = [ISOLATE, INVESTIGATE, SPECIMEN, REFER, TRACE, NOTIFY]

/** By a disease's id in capitals; some keys are the codes of an older vocabulary. */
export const DISEASE_ACTIONS = new Map<string, Actions>([
  ['EVD', FULL_RESPONSE],
  ['MARBURG', FULL_RESPONSE],
  ['CCHF', FULL_RESPONSE],
  ['LASSA', FULL_RESPONSE],
  ['PLAGUE', FULL_RESPONSE],
  ['H5N1', FULL_RESPONSE],
  ['SARS', FULL_RESPONSE],
  ['MERS', FULL_RESPONSE],
  ['MENINGOCOCCAL', FULL_RESPONSE],
  ['CHOLERA', [REFER, SPECIMEN, INVESTIGATE, NOTIFY]],
  ['YELLOW_FEVER', [INVESTIGATE, SPECIMEN, REFER, NOTIFY]],
  ['POLIO', [INVESTIGATE, SPECIMEN, NOTIFY]],
  ['SMALLPOX', [ISOLATE, INVESTIGATE, SPECIMEN, TRACE, NOTIFY]],
  ['COVID19', [ISOLATE, SPECIMEN, INVESTIGATE, NOTIFY]],
  ['TB', [ISOLATE, SPECIMEN, REFER, NOTIFY]],
  ['MEASLES', [ISOLATE, INVESTIGATE, SPECIMEN, TRACE, NOTIFY]],
  ['TYPHOID', [INVESTIGATE, SPECIMEN, REFER]],
  ['MALARIA', [SPECIMEN, REFER]],
])

/** By the engine's syndrome codes. */
export const SYNDROME_ACTIONS = new Map<string, Actions>([
  ['VHF', FULL_RESPONSE],
  ['AWD', [REFER, SPECIMEN, INVESTIGATE]],
  ['BLOODY_DIARRHEA', [INVESTIGATE, SPECIMEN, REFER]],
  ['ILI', [ISOLATE, SPECIMEN, INVESTIGATE]],
  ['SARI', [ISOLATE, SPECIMEN, REFER, INVESTIGATE]],
  ['RASH_FEVER', [ISOLATE, INVESTIGATE, SPECIMEN, TRACE]],
  ['JAUNDICE', [INVESTIGATE, SPECIMEN, REFER]],
  ['NEUROLOGICAL', [ISOLATE, INVESTIGATE, SPECIMEN, REFER]],
  ['MENINGITIS', FULL_RESPONSE],
  ['OTHER', [INVESTIGATE]],
])

/**
 * LOW and MEDIUM have no entry: such a level adds no action of its own, and get gives undefined
 * rather than an empty list, so the caller needs a fallback. CRITICAL holds both actions of HIGH
 * and adds isolation and referral. When an action is added to HIGH, add it to CRITICAL as well to
 * keep the higher level from asking for less.
 */
export const RISK_ACTIONS = new Map<RiskLevel | '', Actions>([
  ['HIGH', [NOTIFY, INVESTIGATE]],
  ['CRITICAL', [ISOLATE, NOTIFY, REFER, INVESTIGATE]],
])

/** Their alert goes to the national level. */
export const NATIONAL_ROUTE_DISEASES: ReadonlySet<string> = new Set([
  'smallpox',
  'sars',
  'influenza_new_subtype_zoonotic',
  'polio',
  'covid_19',
  'yellow_fever',
  'zika',
  'ebola_virus_disease',
  'marburg_virus_disease',
  'lassa_fever',
  'cchf',
  'cluster_of_deaths',
  'public_health_event_unknown',
])

/**
 * Starts with the 13 diseases of the national route and adds 7, which makes 20. An id added to
 * NATIONAL_ROUTE_DISEASES therefore becomes priority 1 here and, in capitals, always notifiable
 * below; an id that should not go to the national level belongs in this list only. The capitals
 * are a plain change of case: 'cholera' becomes 'CHOLERA', but 'ebola_virus_disease' becomes
 * 'EBOLA_VIRUS_DISEASE' and not the older 'EVD', which is why the set below names such codes
 * separately.
 */
export const PRIORITY1_DISEASES: ReadonlySet<string> = new Set([
  ...NATIONAL_ROUTE_DISEASES,
  'cholera',
  'pneumonic_plague',
  'bubonic_plague',
  'rift_valley_fever',
  'meningococcal_meningitis',
  'anthrax_cutaneous',
  'anthrax_pulmonary',
])

/** Keyed as `DISEASE_ACTIONS` is: for these, every action is urgent. */
export const ALWAYS_NOTIFIABLE: ReadonlySet<string> = new Set([
  ...[...PRIORITY1_DISEASES].map(id => id.toUpperCase()),
  'EVD',
  'MARBURG',
  'PLAGUE',
  'H5N1',
  'MEASLES',
  'MENINGOCOCCAL',
])
