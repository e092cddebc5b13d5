/*
 * Compares the syndrome given to a case with the groups of signs found, and raises alerts where
 * they don't fit. `classificationAlerts` handles a syndrome whose expected signs are missing,
 * `unclassifiedSymptoms` several symptoms without any syndrome, so the two never raise an alert
 * for the same findings. Rules that don't apply yield false in place of an alert, which callers
 * have to allow for.
 */
import { oneDecimal } from '@/records/temperature'
import { t, tf } from '@/shell/language/translate'
import { firstOf } from './factorScore'
import type { Findings } from './findings'
import { patternAlert, type Raised } from './patternAlert'

/**
 * NaN stands for a temperature that was not recorded and must be tested first, or it would be
 * printed as a reading. Runs only when `fever` is falsy, which is why any number is described as
 * below 38.0. The finding is translated on its own and then put into the translated sentence.
 */
function iliWithoutFever({ celsius }: Findings) {
  const finding = Number.isNaN(celsius)
    ? t('temperature was not recorded')
    : tf('recorded temperature ({t} C) is below 38.0 C', { t: oneDecimal(celsius) })
  return tf(
    'Case classified as ILI (Influenza-Like Illness) but {finding}. WHO ILI case definition requires measured fever >= 38.0 C + cough + onset within last 10 days. Review classification.',
    { finding },
  )
}

/** A syndrome that lacks its cardinal signs. */
export function classificationAlerts(found: Findings): Raised[] {
  const { syndrome, fever, respiratory, gastrointestinal, neurological, haemorrhagic, skin } = found
  // Every rule asks for a different syndrome, so at most one entry is an alert and the rest are
  // false. SARI, ILI, AWD and MENINGITIS need one missing sign; BLOODY_DIARRHEA, VHF and
  // RASH_FEVER need both of theirs missing, so a VHF case with fever but no bleeding raises
  // nothing. VHF alone is 'high'.
  return [
    syndrome === 'SARI' &&
      !respiratory &&
      patternAlert(
        'medium',
        t('SARI Without Respiratory Symptoms'),
        t(
          'Case classified as SARI (Severe Acute Respiratory Infection) but no respiratory symptoms (cough, difficulty breathing, sore throat) are recorded as present. WHO SARI case definition requires: fever + cough + onset within last 10 days + hospitalization. Verify classification or add missing symptom data.',
        ),
      ),
    syndrome === 'ILI' &&
      !fever &&
      patternAlert('medium', t('ILI Without Documented Fever'), iliWithoutFever(found)),
    syndrome === 'AWD' &&
      !gastrointestinal &&
      patternAlert(
        'medium',
        t('AWD Without GI Symptoms'),
        t(
          'Case classified as Acute Watery Diarrhea but no gastrointestinal symptoms (diarrhea, vomiting, abdominal pain) are recorded. Verify classification.',
        ),
      ),
    syndrome === 'BLOODY_DIARRHEA' &&
      !gastrointestinal &&
      !haemorrhagic &&
      patternAlert(
        'medium',
        t('Bloody Diarrhea Without GI/Hemorrhagic Symptoms'),
        t(
          'Classified as Bloody Diarrhea but neither GI nor hemorrhagic symptoms are recorded. This may be a data entry error. Verify.',
        ),
      ),
    syndrome === 'MENINGITIS' &&
      !neurological &&
      patternAlert(
        'medium',
        t('Meningitis Without Neurological Symptoms'),
        t(
          'Meningitis classification requires at least neck stiffness, headache, or altered consciousness. No neurological symptoms recorded. Verify clinical assessment.',
        ),
      ),
    syndrome === 'VHF' &&
      !haemorrhagic &&
      !fever &&
      patternAlert(
        'high',
        t('VHF Classification Without Cardinal Signs'),
        t(
          'VHF classified but neither hemorrhagic symptoms nor fever are present. VHF case definition requires fever + hemorrhagic manifestations or epidemiological link. This classification may be premature. Verify with senior clinician before initiating VHF protocol to avoid unnecessary resource deployment.',
        ),
      ),
    syndrome === 'RASH_FEVER' &&
      !skin &&
      !fever &&
      patternAlert(
        'medium',
        t('Rash Fever Without Rash or Fever'),
        t(
          'Classified as Rash with Fever but neither rash nor fever documented. Verify classification.',
        ),
      ),
  ]
}

export function unclassifiedSymptoms(found: Findings): Raised {
  // Two symptoms are not enough, and any syndrome at all ends the check, whether it fits or not.
  if (found.symptoms < 3 || found.syndrome) return false
  // The order decides when several groups are present: cough with fever and diarrhoea suggests
  // ILI/SARI, but without the fever the first pair fails and AWD is suggested. If no pair holds,
  // the advice is the general one.
  const advice =
    firstOf(
      [found.respiratory && found.fever, t('consider ILI/SARI')],
      [found.gastrointestinal, t('consider AWD')],
      [found.neurological, t('consider MENINGITIS/NEUROLOGICAL')],
    ) ?? t('review clinical presentation')
  return patternAlert(
    'medium',
    t('Multiple Symptoms — No Syndrome Classified'),
    tf(
      '{n} symptoms present but no syndrome classification has been assigned. Review symptom pattern and classify per WHO case definitions: {advice}.',
      { n: found.symptoms, advice },
    ),
  )
}
