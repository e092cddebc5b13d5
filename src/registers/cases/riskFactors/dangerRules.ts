/*
 * Raises alerts for a suspected haemorrhagic fever, for a SARI picture and for vital signs past a
 * danger limit. The fever rule gives one verdict, the strongest that holds, while the danger signs
 * are tested side by side, so one case can raise several. The rules read the findings and change
 * nothing; one that does not hold gives false, which casePatternAlerts filters out. A reading that
 * was not taken arrives as NaN, fails each comparison here and so raises nothing.
 */
import { oneDecimal } from '@/records/temperature'
import { t, tf } from '@/shell/language/translate'
import { firstOf } from './factorScore'
import type { Findings } from './findings'
import { patternAlert, type Raised } from './patternAlert'

/** How far a haemorrhagic fever is borne out: the strongest that holds. */
export function vhfAlert(found: Findings): Raised {
  const { knownContact, unconfirmedContact } = found
  // Fever means 38 C or more. A temperature that was not recorded is NaN and counts as no fever,
  // so even a confirmed contact with bleeding gets no alert from this rule without a reading.
  if (found.syndrome !== 'VHF' || !found.fever) return false
  const isLinked = knownContact || found.funeral
  // This has to come before the test of the link alone, which holds for these cases too and would
  // report them as suspected instead of probable.
  if (isLinked && found.haemorrhagic) {
    // With both a known contact and a funeral answered YES, the text names the contact.
    const link = t(knownContact ? 'known case contact' : 'funeral exposure')
    return patternAlert(
      'critical',
      t('Probable VHF — Full Criteria Met'),
      tf(
        'Fever + VHF syndrome + hemorrhagic symptoms + {link}. ALL criteria for a probable VHF case are met. IMMEDIATE ACTION: Full barrier nursing, dedicated isolation, IHR focal point notification, contact tracing. Do not transfer without biocontainment.',
        { link },
      ),
    )
  }
  if (isLinked) {
    const link = t(knownContact ? 'confirmed case contact' : 'funeral/burial exposure')
    return patternAlert(
      'critical',
      t('Suspected VHF — Epidemiological Link'),
      tf(
        'Fever + VHF classification + {link}. Meets suspected VHF criteria. Initiate isolation and notify IHR focal point while awaiting lab confirmation.',
        { link },
      ),
    )
  }
  // Reached when neither link was answered YES. An UNKNOWN answer to one of the two still raises
  // the alert; a NO, or a question that is not on the case, does not. Bleeding makes no difference
  // from here on.
  if (!unconfirmedContact && !found.unconfirmedFuneral) return false
  const link = t(unconfirmedContact ? 'case contact' : 'funeral/burial')
  return patternAlert(
    'critical',
    t('Suspected VHF — Unconfirmed Epi Link'),
    tf(
      'Fever + VHF classification + UNKNOWN response to {link} exposure. Traveler could not confirm or deny epidemiological link. Per precautionary principle, treat as suspected VHF until epi link is resolved. Initiate isolation.',
      { link },
    ),
  )
}

/**
 * Needs fever, a respiratory symptom and one measured sign together. Coryza at 38 C with 25
 * breaths a minute matches; with 24 breaths and no low SpO2 it does not.
 */
function sariMatch({ fever, respiratory, spo2, breaths }: Findings): Raised {
  // The first sign that holds is the one named: SpO2 93 with 25 breaths mentions the oxygen alone.
  // Neither holding leaves undefined, which the next test turns into false.
  const sign = firstOf(
    [spo2 < 94, tf('low SpO2 ({spo2}%)', { spo2 })],
    [breaths > 24, tf('elevated RR ({breaths}/min)', { breaths })],
  )
  if (!fever || !respiratory || !sign) return false
  return patternAlert(
    'high',
    t('WHO SARI Case Definition Match'),
    tf(
      'Fever + respiratory symptoms + {sign}. This presentation meets the WHO Severe Acute Respiratory Infection case definition. Initiate respiratory isolation and consider specimen collection for respiratory pathogen testing.',
      { sign },
    ),
  )
}

/**
 * One pattern is named even when several hold, so the order decides. BLOODY_STOOL belongs to both
 * the gastrointestinal and the haemorrhagic group and is therefore reported as GI symptoms.
 */
function feverPattern(found: Findings) {
  return (
    firstOf(
      [found.respiratory, t('respiratory symptoms suggest SARI/influenza')],
      [found.gastrointestinal, t('GI symptoms suggest enteric fever/cholera')],
      [found.neurological, t('neurological symptoms suggest meningitis/encephalitis')],
      [found.haemorrhagic, t('hemorrhagic signs suggest VHF')],
    ) ?? t('undifferentiated fever — consider malaria, typhoid, rickettsia based on travel history')
  )
}

export function dangerSignAlerts(found: Findings): Raised[] {
  const { celsius, spo2, systolic, pulse, breaths } = found
  // These values fill the placeholders of the texts. The limits below are tested on the readings
  // themselves, not on the formatted temperature.
  const values = { t: oneDecimal(celsius), spo2, systolic, pulse, breaths }
  // Each entry is an alert or false, and their order is kept in the final list. The limits for
  // breathing and oxygen lie further out than those of sariMatch: SpO2 92 can support a SARI match
  // but is no critical hypoxemia, which starts below 90.
  return [
    sariMatch(found),
    celsius >= 39.5 &&
      patternAlert(
        'critical',
        tf('High Fever ({t} C)', values),
        tf(
          'Temperature exceeds 39.5 C. Differential diagnosis depends on symptom pattern: {pattern}.',
          { pattern: feverPattern(found) },
        ),
      ),
    celsius < 35 &&
      patternAlert(
        'high',
        tf('Hypothermia ({t} C)', values),
        t(
          'Temperature below 35.0 C. In the context of infection, hypothermia is a sign of septic shock (worse prognosis than fever). Assess hemodynamic status, consider IV access and fluid resuscitation.',
        ),
      ),
    spo2 < 90 &&
      patternAlert(
        'critical',
        tf('Critical Hypoxemia (SpO2 {spo2}%)', values),
        t(
          'SpO2 below 90%. Initiate supplemental oxygen immediately. Assess for SARI, pneumonia, pulmonary embolism, or cardiac failure. Continuous pulse oximetry required.',
        ),
      ),
    systolic < 90 &&
      patternAlert(
        'critical',
        tf('Hypotension (BP {systolic} mmHg)', values),
        t(
          'Systolic BP below 90 mmHg suggests shock. Assess volume status. In febrile patients consider septic shock or hemorrhagic shock (VHF). IV fluid resuscitation required.',
        ),
      ),
    pulse > 130 &&
      patternAlert(
        'high',
        tf('Severe Tachycardia ({pulse} bpm)', values),
        tf(
          found.fever
            ? 'Heart rate {pulse} bpm with fever — likely compensatory tachycardia from infection/dehydration.'
            : 'Heart rate {pulse} bpm with no fever — consider cardiac cause, anxiety, pain, or hemorrhage.',
          values,
        ),
      ),
    breaths > 30 &&
      patternAlert(
        'high',
        tf('Tachypnea (RR {breaths}/min)', values),
        tf(
          found.respiratory
            ? 'Respiratory rate {breaths}/min. With respiratory symptoms — likely lower respiratory tract infection.'
            : 'Respiratory rate {breaths}/min. Without respiratory symptoms — consider metabolic acidosis (DKA, sepsis), pain, or anxiety.',
          values,
        ),
      ),
  ]
}
