/*
 * Derives from the answers of all steps what is still open, how far each step has come and whether
 * the decision can be filed. Nothing is stored here: each value follows the shared state of
 * identity, symptoms, exposures, analysis and decision. Two paths run side by side. The readiness
 * goes to the case rules, whose blockers decide on filing, while the checklist keeps the items
 * that apply to the case and feeds the progress, the badges and the list of open items.
 */
import { computed } from 'vue'
import { t, tf } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { firstDecisionBlocker, readinessBlockers } from '../../caseRules'
import { useAnalysis } from '../analysis/useAnalysis'
import { useExposures } from '../exposures/useExposures'
import type { Step } from '../frame/useSteps'
import { profileChecks } from '../identity/profileIssues'
import { useIdentity } from '../identity/useIdentity'
import { useSymptoms } from '../symptoms/useSymptoms'
import { useDecision } from './useDecision'

/** Of the checklist's rules; it goes with the form's timings. */
export const RELEVANCE_VERSION = '2026.08.28-1'

// biome-ignore format: an item a line
const ITEMS = [
  { key: 'symptoms', section: 2, label: 'Assess at least one symptom' },
  { key: 'exposures', section: 3, label: 'Answer at least one exposure question' },
  { key: 'analysis', section: 4, label: 'Run the analysis' },
  { key: 'name', section: 1, label: 'Traveller full name' },
  { key: 'gender', section: 1, label: 'Sex' },
  { key: 'age', section: 1, label: 'Age or date of birth' },
  { key: 'nationality', section: 1, label: 'Nationality' },
  { key: 'arrival', section: 1, label: 'Arrival date & time' },
  { key: 'conveyance', section: 1, label: 'Conveyance type' },
  { key: 'flight', section: 1, label: 'Flight number' },
  { key: 'vessel', section: 1, label: 'Vessel name' },
  { key: 'journey', section: 1, label: 'Journey-start country' },
  { key: 'phone', section: 1, label: 'Phone number — a HIGH/CRITICAL case needs a follow-up contact' },
  { key: 'disposition', section: 5, label: 'Final disposition' },
  { key: 'action', section: 5, label: 'At least one action recorded' },
  { key: 'high_risk_action', section: 5, label: 'Isolation or referral recorded for a HIGH/CRITICAL case' },
] as const

/**
 * The key stays a union of the literal keys in ITEMS, so a new item without an entry in done below
 * does not compile.
 */
export type ChecklistItem = (typeof ITEMS)[number] & { done: boolean }

/** How complete the case is, and whether it may be filed. */
export const [provideChecklist, useChecklist] = defineScreenState(() => {
  const { profile } = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { result, effectiveRiskLevel, analysisIsStale } = useAnalysis()
  const { decision, doneCodes } = useDecision()

  // Holds what the rules can block on. Phone, arrival and conveyance are not passed, so they can
  // stay open on the checklist while readyToFile is true.
  const readiness = computed(() => ({
    syndrome: decision.syndrome_classification,
    risk: decision.risk_level,
    disposition: decision.final_disposition,
    actionsDone: doneCodes.value,
    // A verdict that came back with a draft has no analysis behind it either.
    analysisStale: analysisIsStale.value || !result.value,
    identity: {
      name: profile.traveler_full_name,
      gender: profile.traveler_gender,
      age: profile.traveler_age_years,
      birthYear: profile._birth_year,
      dob: profile.traveler_dob,
      nationality: profile.traveler_nationality_country_code,
    },
  }))
  const blockers = computed(() => readinessBlockers(readiness.value))
  // An empty string means that nothing stands in the way: readyToFile tests for it, and any other
  // text becomes the label of the button.
  const decisionBlocker = computed(() => firstDecisionBlocker(readiness.value))

  // Asks the rules instead of the action codes, so the checklist and the blockers cannot differ on
  // what counts as isolation or referral.
  const isolationOrReferralRecorded = computed(() =>
    blockers.value.every(({ key }) => key !== 'high_risk_action'),
  )

  const caseChecklist = computed<ChecklistItem[]>(() => {
    const checks = profileChecks(profile)
    const isGrave = effectiveRiskLevel.value === 'HIGH' || effectiveRiskLevel.value === 'CRITICAL'
    // Null for an item that does not apply to this case.
    const done = {
      ...checks,
      symptoms: symptoms.answeredRows.value.length > 0,
      exposures: exposures.answers.size > 0,
      analysis: result.value !== null,
      flight: profile.conveyance_type === 'AIR' ? checks.flight : null,
      vessel: profile.conveyance_type === 'SEA' ? checks.vessel : null,
      phone: isGrave ? profile.phone_number.trim() !== '' : null,
      disposition: decision.final_disposition !== '',
      action: doneCodes.value.length > 0,
      high_risk_action: isGrave ? isolationOrReferralRecorded.value : null,
    }
    return ITEMS.flatMap(item => {
      // Compared with null, since false must stay in the list as an open item.
      const isDone = done[item.key]
      return isDone === null ? [] : { ...item, done: isDone }
    })
  })

  // Without a step the whole checklist counts. Items that do not apply are gone from the total:
  // with a low risk, section 5 has two items, and a chosen disposition without an action gives
  // done 1, total 2 and 50 percent.
  function progressOf(step?: Step) {
    const items = caseChecklist.value.filter(({ section }) => !step || section === step)
    const done = items.filter(item => item.done).length
    // A total of zero would make the percentage NaN. Sections 2, 3 and 4 rest on one item each, so
    // those items must keep applying to every case.
    return { done, total: items.length, percent: Math.round((done / items.length) * 100) }
  }

  function sectionState(step: Step) {
    const { done, total } = progressOf(step)
    if (done === 0) return 'empty'
    return done === total ? 'full' : 'half'
  }

  // Steps 2 to 4 show a count or the risk and stay blank without one; steps 1 and 5 show a
  // fraction such as 1/2.
  function stepBadge(step: Step): string {
    const present = symptoms.presentCodes.value.length
    const answered = exposures.answers.size
    if (step === 2) return present ? tf('{n} present', { n: present }) : ''
    if (step === 3) return answered ? tf('{n} answered', { n: answered }) : ''
    if (step === 4) return result.value?.ihr_risk.risk_level ?? ''
    const { done, total } = progressOf(step)
    return `${done}/${total}`
  }

  return {
    blockers,
    fileButtonLabel: computed(() =>
      decisionBlocker.value ? t(decisionBlocker.value) : t('Save & Disposition'),
    ),
    readyToFile: computed(() => decisionBlocker.value === ''),
    openChecklistItems: computed(() => caseChecklist.value.filter(item => !item.done)),
    checklistProgress: computed(() => progressOf()),
    sectionState,
    stepBadge,
  }
})
