import { CASE_ENUMS } from '@/records/caseFields'
import { isRecord } from '@/records/guards'
import { calendarDate, looseText, readCount } from '@/records/values'
import { FOLLOWUP_CHANNELS } from '../data/decisionOptions'
import { FOLLOW_UP, useDecision } from '../disposition/useDecision'
import { RESPONSE_OPTIONS, useExposures } from '../exposures/useExposures'
import { answeredFields, readProfile } from '../identity/profile'
import { useIdentity } from '../identity/useIdentity'
import { codeAmong } from '../options'
import { followsTemperature } from '../symptoms/fever'
import { readUnit, useSymptoms } from '../symptoms/useSymptoms'

type Loose = Record<string, unknown>

const asRecord = (value: unknown): Loose => (isRecord(value) ? value : {})

/** The answers as a draft holds them, and their way back into the gaps of the form. */
export function useDraftAnswers() {
  const { profile, followAge } = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { decision, isReleasePreset, chooseDisposition } = useDecision()

  function collectAnswers() {
    return {
      profile,
      vitals: symptoms.vitals,
      symptoms: Object.fromEntries(
        symptoms.answeredRows.value.map(({ symptom_code, is_present, onset_date }) => [
          symptom_code,
          { is_present, onset_date },
        ]),
      ),
      exposures: Object.fromEntries(
        exposures.answeredRows.value.map(({ exposure_code, ...answer }) => [exposure_code, answer]),
      ),
      // A proposed release must not come back as the officer's own choice.
      decision: {
        ...decision,
        ...FOLLOW_UP,
        ...(isReleasePreset.value && { final_disposition: '' }),
      },
    }
  }

  function fillProfile(drafted: Loose) {
    Object.assign(profile, answeredFields(readProfile(drafted)), answeredFields(profile))
    followAge()
  }

  function fillSymptoms(vitals: Loose, drafted: Loose) {
    function takeOnset(code: string) {
      const onset = calendarDate(asRecord(drafted[code]).onset_date)
      if (onset) symptoms.setOnset(code, onset)
    }
    const temperature = readCount(vitals.temperature_value)
    if (temperature !== null && symptoms.vitals.temperature_value === null) {
      symptoms.setTemperature(temperature, readUnit(vitals.temperature_unit))
      takeOnset('fever')
    }
    for (const [code, answer] of Object.entries(drafted)) {
      const { is_present } = asRecord(answer)
      if (followsTemperature(code) || (is_present !== 0 && is_present !== 1)) continue
      if (symptoms.prefillSymptom(code, is_present)) takeOnset(code)
    }
  }

  function fillExposures(drafted: Loose) {
    for (const [exposure_code, answer] of Object.entries(drafted)) {
      const response = codeAmong(RESPONSE_OPTIONS, asRecord(answer).response)
      const details = looseText(asRecord(answer).details) || null
      if (response) exposures.prefillExposure({ exposure_code, response, details })
    }
  }

  function fillDecision(drafted: Loose) {
    const disposition = looseText(drafted.final_disposition)
    if (disposition && (!decision.final_disposition || isReleasePreset.value)) {
      chooseDisposition(disposition)
    }
    decision.syndrome_classification ||= looseText(drafted.syndrome_classification)
    decision.risk_level ||= CASE_ENUMS.risk_level.find(risk => risk === drafted.risk_level) ?? ''
    decision.officer_notes ||= looseText(drafted.officer_notes)
    decision.followup_consent ||= drafted.followup_consent === true
    // No stored answer stands behind the channel that the form begins with.
    decision.followup_channel_pref =
      codeAmong(FOLLOWUP_CHANNELS, drafted.followup_channel_pref) || decision.followup_channel_pref
  }

  function fillGaps(draft: Loose) {
    fillProfile(asRecord(draft.profile))
    fillSymptoms(asRecord(draft.vitals), asRecord(draft.symptoms))
    fillExposures(asRecord(draft.exposures))
    fillDecision(asRecord(draft.decision))
  }

  return { collectAnswers, fillGaps }
}
