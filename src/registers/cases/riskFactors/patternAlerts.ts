/*
 * Runs the rules over one set of findings and returns the alerts that hold, in the order the rules
 * are listed.
 */
import { isCaseFiled } from '@/records/serverCase'
import { classificationAlerts, unclassifiedSymptoms } from './classificationRules'
import { dangerSignAlerts, vhfAlert } from './dangerRules'
import { criticalCaseAlerts, decisionAlerts, nonCase } from './decisionRules'
import { asymptomaticContact, exposureAlerts, fullUncertainty } from './exposureRules'
import { type AssessedCase, findingsOf } from './findings'
import type { PatternAlert } from './patternAlert'

/** Checks what was recorded for consistency and danger. Of a filed non-case nothing more is said. */
export function casePatternAlerts(held: AssessedCase): PatternAlert[] {
  const found = findingsOf(held)
  const cleared = nonCase(found)
  // An open non-case goes on to the other rules, so a critical one is still reported as not
  // dispositioned.
  if (cleared && isCaseFiled({ case_status: found.status })) return [cleared]
  // The filter compares with false alone; any other empty value would stay in the list.
  return [
    cleared,
    asymptomaticContact(found),
    ...classificationAlerts(found),
    ...decisionAlerts(found),
    vhfAlert(found),
    ...dangerSignAlerts(found),
    ...exposureAlerts(found),
    unclassifiedSymptoms(found),
    fullUncertainty(found),
    ...criticalCaseAlerts(found),
  ].filter(raised => raised !== false)
}
