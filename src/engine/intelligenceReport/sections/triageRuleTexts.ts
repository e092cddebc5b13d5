/**
 * Holds the wording that the report shows for each triage rule, keyed by the rule's id. This is
 * prose alone: no condition is tested and no points are given here. The section on triage
 * overrides looks up the ids that fired and joins the four parts of a text into one bullet, in the
 * order in which they are declared. A change to a rule's condition or points therefore has to be
 * carried over into these texts by hand.
 */
interface TriageRuleText {
  /**
   * Opens the bullet without a label, so it has to make sense alone. The priority number in it is
   * plain text and sorts nothing: the bullets follow the order of the fired ids.
   */
  headline: string
  /**
   * Describes the condition for the reader and is never evaluated, so rewording it does not change
   * when a rule fires. The words "and" and "or" carry the meaning: the meningitis text asks for
   * fever and stiff neck together, while the cholera text is content with watery stool or
   * dehydration alone.
   */
  trigger: string
  /** Why the pattern matters, and the points that the rule gives. */
  basis: string
  /**
   * One string even where there are several sources, which are parted by semicolons. It is printed
   * as it stands after its label, as the last line of the bullet.
   */
  authority: string
}

/**
 * The keys have to equal the ids among the fired rules letter by letter. A misspelt key raises no
 * error: the lookup finds nothing and the report shows the general line for an unknown rule. A key
 * entered twice would silently keep the later text. For example, override_rabies_pathognomonic
 * gives a bullet of four lines: the headline, "Trigger: Hydrophobia.", the clinical basis with its
 * 50 points, and the authority. The order of the entries does not affect the report, since they
 * are fetched one at a time by id.
 */
export const TRIAGE_RULE_TEXTS = new Map<string, TriageRuleText>([
  [
    'override_vhf_red_flag',
    {
      headline: 'VIRAL HAEMORRHAGIC FEVER RED FLAG (Priority 1, IHR Annex 2)',
      trigger:
        'Fever, any haemorrhagic manifestation and a confirmed VHF-relevant exposure (body fluids, dead body, healthcare, rodents, travel from an endemic area, funeral or burial).',
      basis:
        'This pattern is grounds for immediate isolation under IHR Article 23. The rule gives +18 points to Ebola and Marburg, +18 to CCHF and +12 to Lassa fever.',
      authority:
        'WHO AFRO IDSR 2021, viral haemorrhagic fevers; WHO pocket guide on the clinical management of viral haemorrhagic fever (2016); IHR 2005 Article 23 and Annex 2.',
    },
  ],
  [
    'override_any_haemorrhage_fever_no_exposure',
    {
      headline: 'HAEMORRHAGIC FEVER PATHWAY — NO CONFIRMED EXPOSURE (Priority 2)',
      trigger:
        'Fever and any spontaneous haemorrhagic sign (bleeding gums, nosebleed, bloody sputum, petechiae or purpura), even without a confirmed exposure.',
      basis:
        'Treat as possible VHF until excluded: few travellers know or tell of every exposure. The rule gives +10 points to Ebola and Marburg, +14 to CCHF and +12 to severe dengue.',
      authority: 'WHO AFRO IDSR 2021, viral haemorrhagic fevers; IHR 2005 Annex 2.',
    },
  ],
  [
    'override_acute_flaccid_paralysis',
    {
      headline: 'ACUTE FLACCID PARALYSIS — IHR TIER 1 MANDATORY ESCALATION (Priority 3)',
      trigger: 'Any acute flaccid limb weakness or paralysis, at any age.',
      basis:
        'AFP surveillance begins at once, with two stool specimens within 14 days of onset. Wild poliovirus still circulates, so that any AFP case with travel history may be linked to it. The rule gives +35 points to polio, one of the largest triage boosts of the system.',
      authority:
        'WHO GPEI surveillance standards for acute flaccid paralysis; WHO AFRO IDSR 2021, poliomyelitis; IHR 2005 Annex 2.',
    },
  ],
  [
    'override_meningitis_triad',
    {
      headline: 'BACTERIAL MENINGITIS EMERGENCY TRIAD (Priority 4)',
      trigger: 'Fever and stiff neck.',
      basis:
        'The classic triad has a sensitivity of about 51% and a specificity of about 98%. In the Meningitis Belt Neisseria meningitidis leads. Antibiotics delayed by more than one hour triple mortality. The rule gives +20 points to meningococcal meningitis.',
      authority:
        'WHO AFRO IDSR 2021, meningitis; WHO guideline on the response to meningitis outbreaks in sub-Saharan Africa (2014).',
    },
  ],
  [
    'override_vesiculopustular_rash',
    {
      headline: 'VESICULAR/PUSTULAR RASH — MPOX/SMALLPOX PATHWAY (Priority 5)',
      trigger: 'Any vesicular or pustular eruption, or mucosal lesions.',
      basis:
        'The rule gives +16 points to mpox and +16 to smallpox (bioterrorism), and −10 to measles and −10 to rubella, whose rashes are flat and maculopapular.',
      authority:
        'WHO interim guidance on surveillance and contact tracing for mpox (2024); WHO AFRO IDSR 2021, smallpox; IHR 2005 Annex 2.',
    },
  ],
  [
    'override_smallpox_pustular_centrifugal',
    {
      headline: 'SMALLPOX CENTRIFUGAL RASH — GLOBAL BIOLOGICAL EMERGENCY (Priority 6)',
      trigger:
        'Fever and a vesiculopustular rash with centrifugal distribution (more on face and extremities than on the trunk).',
      basis:
        'The distribution is the key difference from chickenpox. Smallpox was eradicated in 1980 but is still Tier 1: one case may be a PHEIC. The rule gives +30 points to smallpox, with maximum isolation and the bioterrorism protocol.',
      authority:
        'WHO AFRO IDSR 2021, smallpox; IHR 2005 Annex 2; JAMA 1999;281:2127 (smallpox as a biological weapon).',
    },
  ],
  [
    'override_watery_diarrhea_dehydration',
    {
      headline: 'CHOLERA PROTOCOL — ACUTE WATERY DIARRHOEA (Priority 7)',
      trigger: 'Rice-water or profuse watery stool, or severe dehydration.',
      basis:
        'A cholera patient can lose up to 20 litres of stool a day: begin rehydration and enteric precautions at once. The rule gives +18 points to cholera and +8 to non-cholera acute watery diarrhoea.',
      authority:
        'WHO AFRO IDSR 2021, cholera; GTFCC field manual on the response to cholera outbreaks (2019); IHR 2005 Annex 2.',
    },
  ],
  [
    'override_rabies_pathognomonic',
    {
      headline: 'RABIES — PATHOGNOMONIC SYMPTOM OVERRIDE (Priority 8)',
      trigger: 'Hydrophobia.',
      basis:
        'Hydrophobia is pathognomonic for rabies, which is nearly 100% fatal once symptomatic. Assess the bite history and refer for palliative care. The rule gives +50 points to rabies, the largest boost for a single symptom.',
      authority:
        'WHO Expert Consultation on Rabies, third report (2018); WHO AFRO IDSR 2021, human rabies.',
    },
  ],
  [
    'override_skin_eschar',
    {
      headline: 'CUTANEOUS ESCHAR — ANTHRAX/RICKETTSIA/BIOTERRORISM PATHWAY (Priority 9)',
      trigger: 'A painless black necrotic skin ulcer.',
      basis:
        'An eschar points to cutaneous anthrax (specificity above 95%), rickettsial disease or tularaemia. A cluster of cases needs a bioterrorism assessment. The rule gives +30 points to anthrax, +18 to rickettsia and +15 to tularaemia.',
      authority:
        'WHO guidelines on anthrax in humans and animals (2008); WHO AFRO IDSR 2021, anthrax; JAMA 2002;287:2236 (anthrax as a biological weapon).',
    },
  ],
  [
    'override_ihr_annex2_any_match',
    {
      headline: 'IHR ANNEX 2 MANDATORY NOTIFICATION (Priority 10)',
      trigger: 'Any IHR Tier 1 or Annex 2 Tier 2 disease in the top 3 with a score of 25 or more.',
      basis:
        'Apply the Annex 2 decision instrument. WHO must be notified within 24 hours under Article 6. The rule gives no points.',
      authority: 'IHR 2005 Article 6 and Annex 2.',
    },
  ],
])
