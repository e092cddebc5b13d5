/*
 * Compares what was decided about a traveler with what was found. One rule states that nothing
 * points to a case; the others object to a release, a closure or an open status that does not fit
 * the risk, the symptoms or the emergency signs. Single rules give an alert or false, grouped ones
 * a list that may hold false entries, and casePatternAlerts puts them together. It asks for the
 * non-case verdict first, because on a filed case that verdict replaces the rest.
 */
import { t, tn } from '@/shell/language/translate'
import type { Findings } from './findings'
import { patternAlert, type Raised } from './patternAlert'

export function nonCase(found: Findings): Raised {
  const { symptoms, normalVitals, checkedThrough, syndrome, emergency } = found
  // Vital signs left blank count as normal, so checkedThrough is what demands evidence: a measured
  // temperature, symptoms asked for, exposures all answered NO and a screening without illness.
  // The recorded risk level is not consulted, so a CRITICAL case can still get this verdict.
  if (symptoms || !normalVitals || !checkedThrough || syndrome || emergency) return false
  return patternAlert(
    'info',
    t('Non-Case Assessment'),
    t(
      'No symptoms, no exposure risk factors, vital signs within normal limits, and no syndrome classification. This traveler does not meet criteria for a suspected case under WHO IHR 2005 case definitions. Standard clearance appropriate.',
    ),
  )
}

function contactReleased({ yes, knownContact, funeral, disposition, symptoms }: Findings): Raised {
  // Counts YES answers alone; UNKNOWN ones do not help to reach two. A known contact with a
  // laboratory exposure qualifies, a known contact by itself does not.
  const isLinked = yes.length >= 2 && (knownContact || funeral)
  if (!isLinked || disposition !== 'RELEASED' || !symptoms) return false
  // The number of symptoms picks the singular or plural text and fills {n}. Three symptoms with a
  // contact and a laboratory exposure give 2 exposures and 3 symptoms.
  return patternAlert(
    'high',
    t('Symptomatic High-Risk Contact Released'),
    tn(
      symptoms,
      'Traveler has {y} exposures (including {link}) and {n} symptom but was RELEASED. This conflicts with WHO contact management guidelines. Consider recalling for quarantine/monitoring.',
      'Traveler has {y} exposures (including {link}) and {n} symptoms but was RELEASED. This conflicts with WHO contact management guidelines. Consider recalling for quarantine/monitoring.',
      { y: yes.length, link: t(knownContact ? 'known case contact' : 'funeral/burial') },
    ),
  )
}

/** A decision that goes against the findings, and the emergency that calls for one. */
export function decisionAlerts(found: Findings): Raised[] {
  const { critical, disposition, emergency, status } = found
  // Compared with the shortened disposition from findingsOf, not with the code on the record:
  // REFERRED_HEALTH_FACILITY counts as a referral.
  const isHandedOn = disposition === 'REFERRED' || disposition === 'TRANSFERRED'
  // The rules are independent. A closed emergency without referral raises both the closure alert
  // and the emergency alert; a referral removes the first and leaves the second.
  return [
    contactReleased(found),
    critical &&
      disposition === 'RELEASED' &&
      patternAlert(
        'high',
        t('Critical Risk Released'),
        t(
          'A CRITICAL-risk case was released. Verify this was an intentional clinical decision and not a data entry error. Critical cases typically require isolation, quarantine, or referral per IHR Annex 1.',
        ),
      ),
    emergency &&
      status === 'CLOSED' &&
      !isHandedOn &&
      patternAlert(
        'high',
        t('Emergency Signs — No Referral on Closure'),
        t(
          'Emergency signs were documented but case was closed without referral or transfer to a health facility. Verify that emergency clinical needs were addressed and document rationale.',
        ),
      ),
    emergency &&
      patternAlert(
        'critical',
        t('Emergency Signs Present'),
        t(
          'Immediate clinical attention required. Activate POE emergency response. Do not delay for secondary assessment.',
        ),
      ),
  ]
}

export function criticalCaseAlerts({ critical, status, followedUp }: Findings): Raised[] {
  // An empty list rather than false, because the caller spreads the result.
  if (!critical) return []
  // The two statuses exclude each other, so at most one alert comes out, and a status other than
  // OPEN or CLOSED gives none. The follow-up test reads the flag on the case.
  return [
    status === 'OPEN' &&
      patternAlert(
        'high',
        t('Critical Case Not Dispositioned'),
        t(
          'CRITICAL-risk case remains in OPEN status. Immediate disposition decision required. Do not leave critical cases without a clear management plan.',
        ),
      ),
    status === 'CLOSED' &&
      !followedUp &&
      patternAlert(
        'medium',
        t('Critical Case Closed — No Follow-up'),
        t(
          'A CRITICAL-risk case was closed without flagging for follow-up. Verify IHR reporting obligations are met and public health follow-up is arranged.',
        ),
      ),
  ]
}
