/**
 * Holds the long English wording for the choices of a case outcome: a short name, a dash and what
 * the choice means. The tables are keyed by the values that the outcome's fields store, so the
 * wording can change freely while the keys must match what is recorded and compared elsewhere.
 */
export const CLASSIFICATION_CHOICES = {
  SUSPECTED: 'Suspected — meets the WHO clinical case definition for the disease',
  PROBABLE: 'Probable — clinical case + epidemiological link, lab not yet confirmed',
  CONFIRMED: 'Confirmed — laboratory confirmation by an accredited reference lab',
  DISCARDED:
    'Discarded — does not meet the case definition (alternative diagnosis or lab-negative)',
  LOST_TO_FOLLOWUP: 'Lost to follow-up — case could not be re-contacted within the response window',
  UNKNOWN: 'Unknown — classification not yet determined',
}

/**
 * Has the same keys as LAB_STATUS_LABELS, which gives the short forms. The empty status of a blank
 * outcome has no entry.
 */
export const LAB_STATUS_CHOICES = {
  PENDING: 'Pending — specimen collected, result awaited',
  POSITIVE: 'Positive — pathogen detected by the reference assay',
  NEGATIVE: 'Negative — pathogen not detected by the reference assay',
  INCONCLUSIVE: 'Inconclusive — result indeterminate, repeat testing required',
  INSUFFICIENT_SAMPLE: 'Insufficient sample — specimen could not be tested, recollect',
  NOT_TESTED: 'Not tested — specimen not submitted for testing',
}

/**
 * Of these, inferCaseOutcome never proposes CONVALESCING or UNKNOWN by itself; they can only come
 * from the record or the form.
 */
export const CLINICAL_OUTCOME_CHOICES = {
  RECOVERED: 'Recovered — full clinical recovery, discharged',
  CONVALESCING: 'Convalescing — recovering, still under medical follow-up',
  DECEASED: 'Deceased — death attributable to the index condition',
  LOST_TO_FOLLOWUP: 'Lost to follow-up — patient no longer reachable',
  TRANSFERRED: 'Transferred — care continues at another facility / abroad',
  UNKNOWN: 'Unknown — outcome not yet determined',
}

/**
 * Keyed like PH_ACTION_LABELS. OUTBREAK_RESPONSE is the one that no intent or risk level leads to.
 */
export const PH_ACTION_CHOICES = {
  STANDARD_SURVEILLANCE: 'Standard surveillance — routine reporting only',
  ENHANCED_SURVEILLANCE: 'Enhanced surveillance — heightened case finding around the index event',
  OUTBREAK_INVESTIGATION: 'Outbreak investigation — field investigation team activated',
  OUTBREAK_RESPONSE:
    'Outbreak response — full multisectoral response (IPC, risk communication, vaccination if applicable)',
  IHR_NOTIFIED: 'IHR notified — WHO informed via the National IHR Focal Point under Article 6/9',
}

/**
 * NONE is a value and not a blank, so statedFields keeps it when it was recorded.
 */
export const OUTBREAK_STATUS_CHOICES = {
  NONE: 'None — single isolated case, no spread evidence',
  SPORADIC: 'Sporadic — isolated cases without epidemiological link',
  CLUSTER: 'Cluster — two or more linked cases in a defined place / time',
  OUTBREAK: 'Outbreak — incidence above the expected baseline for the disease and population',
  EPIDEMIC: 'Epidemic — rapid spread across a region beyond the index focus',
  PANDEMIC: 'Pandemic — spread across multiple WHO regions / global event',
}
