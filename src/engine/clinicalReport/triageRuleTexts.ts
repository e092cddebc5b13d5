/*
 * Gives the clinical reasoning behind a fired triage rule, looked up by the id of the rule. The
 * scoring methodology section calls it for each fired rule and prints the answer after the rule's
 * name in capitals. An id without a text still yields a line, made from the id itself by spaced.
 */
import { spaced } from '@/records/values'

/**
 * The keys are plain strings, so the compiler does not notice a misspelt or renamed id; the report
 * would then show the spaced id in place of the explanation. The nine ids are the same nine that
 * the two override lists in calibration.ts hold between them, and a rule renamed there has to be
 * renamed here as well. The order of the entries has no effect, because the lookup is by key.
 */
const RULE_TEXTS = new Map([
  [
    'override_vhf_red_flag',
    'Fever with a haemorrhagic symptom and a relevant exposure makes the viral haemorrhagic fever protocol mandatory. With travel from an endemic region this pattern has a very high positive predictive value for Ebola, Marburg, CCHF and Lassa fever. WHO guidance requires immediate isolation and full PPE.',
  ],
  [
    'override_any_haemorrhage_fever_no_exposure',
    'Fever with haemorrhagic signs, even without a confirmed exposure. This more sensitive rule catches viral haemorrhagic fever early, before the exposure history is known.',
  ],
  [
    'override_acute_flaccid_paralysis',
    'Any acute flaccid paralysis starts mandatory AFP surveillance under the WHO GPEI protocol. One confirmed wild poliovirus case is a PHEIC under IHR Annex 2 (Tier 1). Collect two stool specimens at once.',
  ],
  [
    'override_meningitis_triad',
    'Fever with neck stiffness is the classic clinical picture of bacterial meningitis. Untreated meningococcal disease in the Meningitis Belt has a case fatality rate of 50%. IV benzylpenicillin or ceftriaxone before lumbar puncture is the WHO standard.',
  ],
  [
    'override_vesiculopustular_rash',
    'Vesicular or pustular lesions start the differential of mpox and smallpox. The WHO mpox guidance of 2024 mandates reporting of any suspected case. Smallpox remains a bioterrorism concern that requires maximum isolation.',
  ],
  [
    'override_smallpox_pustular_centrifugal',
    'Fever with a vesicular rash that began on the face is a biological emergency until smallpox is excluded. The centrifugal distribution (more on the face and extremities than on the trunk, palms and soles involved) is the strongest feature against mpox and varicella.',
  ],
  [
    'override_watery_diarrhea_dehydration',
    'Profuse watery diarrhoea or severe dehydration starts the cholera protocol. Severe acute watery diarrhoea in an endemic setting is treated as cholera until the laboratory excludes it.',
  ],
  [
    'override_rabies_pathognomonic',
    'Hydrophobia (laryngeal spasm on swallowing liquids) is pathognomonic for rabies encephalitis, which is virtually 100% fatal once symptomatic. The point of entry identifies the case for contact tracing and to notify the family, not for cure.',
  ],
  [
    'override_skin_eschar',
    'A painless necrotic skin ulcer (eschar) is the cardinal sign of cutaneous anthrax and of some rickettsial diseases. An unexplained cluster of eschar cases triggers a security protocol.',
  ],
])

/** Why a triage rule fired, in a few sentences. */
export const triageRuleText = (rule: string) => RULE_TEXTS.get(rule) ?? spaced(rule)
