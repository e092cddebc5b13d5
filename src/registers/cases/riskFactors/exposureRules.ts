/*
 * Judges the answers to the exposure questions together with the symptoms. A traveler without
 * symptoms may be a contact to monitor, one with symptoms may need isolation or specimens, and one
 * whose answers are all UNKNOWN is reported as unresolved. The contact rule requires that there
 * are no symptoms and the uncertainty rule that there are some, so those two cannot both hold for
 * one case.
 */
import { spaced } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import type { Findings } from './findings'
import { patternAlert, type Raised } from './patternAlert'

/**
 * Picks level, title and advice for a contact; the first group that fits wins, so a known contact
 * outranks an UNKNOWN answer. The description is not shown by itself: asymptomaticContact sets it
 * at the end of its own text.
 */
function contactKind(found: Findings) {
  if (found.knownContact || found.sickContact) {
    return patternAlert(
      'high',
      t('Asymptomatic high-risk Contact'),
      t(
        'Known case contact requires active monitoring: daily symptom check for disease-specific incubation period. Provide health alert card.',
      ),
    )
  }
  if (found.unconfirmedContact || found.unconfirmedFuneral) {
    return patternAlert(
      'medium',
      t('Asymptomatic uncertain-risk Contact'),
      t(
        'Traveler could not confirm or deny high-risk exposure. Apply precautionary monitoring. Provide health alert card and self-reporting instructions.',
      ),
    )
  }
  // What fits neither group lands here, such as an UNKNOWN answer to the code OTHER.
  return patternAlert(
    'medium',
    t('Asymptomatic low-risk Contact'),
    t(
      'Provide health information and self-monitoring instructions. Follow-up only if symptoms develop.',
    ),
  )
}

export function asymptomaticContact(found: Findings): Raised {
  const [y, u] = [found.yes.length, found.unknown.length]
  // At least one YES or UNKNOWN answer is needed. Blank vital signs pass as normal, but a recorded
  // value that is no number, such as an oxygen saturation of "n/a", does not and holds the alert
  // back.
  if (found.symptoms || y + u === 0 || !found.normalVitals || found.emergency) return false
  const { level, title, desc: advice } = contactKind(found)
  // A count of zero leaves 0 in the list, which the filter below removes. Two YES and one UNKNOWN
  // read "2 confirmed YES, 1 UNKNOWN".
  const answers = [y && tf('{y} confirmed YES', { y }), u && tf('{u} UNKNOWN', { u })]
  return patternAlert(
    level,
    title,
    tf(
      'Exposure assessment: {answers}. Traveler is currently asymptomatic with normal vitals. {advice}',
      { answers: answers.filter(Boolean).join(', '), advice },
    ),
  )
}

export function exposureAlerts(found: Findings): Raised[] {
  const { knownContact, symptoms, syndrome, highTier, lab } = found
  // Uses the code as recorded, not the alias it is weighted by: CONTACT_DEAD_BODY is named
  // "contact dead body" although it counts as FUNERAL_BURIAL.
  const names = highTier.map(({ recorded }) => spaced(recorded).toLowerCase())
  // Symptoms are compared with a number instead of being used as a condition themselves, since a
  // bare 0 would get past the caller's filter, which removes nothing but false. A known contact
  // classified as VHF is left out of the first rule; with a fever, vhfAlert raises it as critical.
  return [
    knownContact &&
      symptoms >= 2 &&
      syndrome !== 'VHF' &&
      patternAlert(
        'high',
        t('Symptomatic Known Case Contact'),
        tf(
          '{n} symptoms in a traveler with confirmed case contact. Regardless of syndrome classification, this meets contact tracing criteria for isolation and specimen collection. Determine the disease of the index case to guide differential.',
          { n: symptoms },
        ),
      ),
    names.length >= 2 &&
      symptoms === 0 &&
      patternAlert(
        'medium',
        t('Multiple High-Risk Exposures (Asymptomatic)'),
        tf(
          '{h} high-risk exposures ({names}) but currently asymptomatic. This does NOT rule out infection — traveler may be in incubation. Issue health alert card and arrange active monitoring based on disease-specific incubation period.',
          { h: names.length, names: names.join(', ') },
        ),
      ),
    lab &&
      symptoms > 0 &&
      patternAlert(
        'high',
        t('Symptomatic Lab Exposure'),
        t(
          'Laboratory/healthcare exposure with symptoms present. Follow occupational exposure protocol: identify specific pathogen exposure, assess PPE breach, collect specimens per biosafety guidelines.',
        ),
      ),
  ]
}

export function fullUncertainty({ asked, unknown, symptoms }: Findings): Raised {
  // Without the first test a case with no exposure questions would pass, as 0 is not less than 0.
  // One NO among three answers is enough to end the rule.
  if (asked === 0 || unknown.length < asked || symptoms === 0) return false
  return patternAlert(
    'medium',
    t('Full Exposure Uncertainty'),
    tf(
      'All {e} exposure questions answered UNKNOWN in a symptomatic traveler. This is clinically valid (language barrier, unable to recall) but limits risk stratification. Consider this an unresolved uncertainty — apply precautionary principle and treat as potential exposure until epidemiological link can be confirmed or excluded.',
      { e: asked },
    ),
  )
}
