/*
 * Gathers what several form composables hold into one record, keyed by kind and then by answer,
 * and writes such a record back into them. One table pairs a read with a put for each kind, so
 * both directions use the same keys. The computed `answers` runs the reads, while `putAnswers`
 * compares given values with the shown ones and calls a put only where they differ and the caller
 * wants the path. It keeps no answers of its own; the composables own them.
 */
import { computed } from 'vue'
import { calendarDate, looseText, readCount } from '@/records/values'
import { useAnalysis } from '../analysis/useAnalysis'
import { useDeclaredDiseases } from '../analysis/useDeclaredDiseases'
import { FOLLOWUP_CHANNELS } from '../data/decisionOptions'
import { TRAVEL_ROLE_OPTIONS } from '../data/identityOptions'
import { FOLLOW_UP, useDecision } from '../disposition/useDecision'
import { RESPONSE_OPTIONS, useExposures } from '../exposures/useExposures'
import { PROFILE_FIELDS, readProfile } from '../identity/profile'
import { useIdentity } from '../identity/useIdentity'
import { codeAmong } from '../options'
import { readUnit } from '../symptoms/readings'
import { useSymptoms } from '../symptoms/useSymptoms'
import { type AnswerPath, type Answers, asRecord, isSameAnswer } from './answers'

interface AnswerKind {
  read: () => Record<string, unknown>
  /** Makes the answer what `given` holds under the key; it is taken back where that is nothing. */
  put: (key: string, given: Record<string, unknown>) => void
}

/** All that the officer can answer, as a draft holds it, and its way back into the form. */
export function useDraftAnswers() {
  const { profile, visitedRows, followAge, putTravelCountry } = useIdentity()
  const symptoms = useSymptoms()
  const exposures = useExposures()
  const { decision, isReleasePreset, chooseDisposition, doneCodes, toggleAction } = useDecision()
  const { disagreement } = useAnalysis()
  const { addedDiseases, restoreDeclaredDiseases } = useDeclaredDiseases()

  /** The declared diseases come last: they are weighed on all other answers. */
  const kinds: Record<string, AnswerKind> = {
    profile: {
      read: () => ({ ...profile }),
      // An unknown key leaves the fields as they are. The whole of `given` goes through
      // `readProfile`, but only the one field is taken from it, so the others keep what the form
      // shows.
      put(key, given) {
        const field = PROFILE_FIELDS.find(known => known === key)
        if (field) Object.assign(profile, { [field]: readProfile(given)[field] })
        followAge()
      },
    },
    travel: {
      read: () =>
        Object.fromEntries(visitedRows.value.map(row => [row.country_code, row.travel_role])),
      put: (code, given) => putTravelCountry(code, codeAmong(TRAVEL_ROLE_OPTIONS, given[code])),
    },
    vitals: {
      read: () => ({ ...symptoms.vitals }),
      // Value and unit are set together whichever key differs; if both do, this runs twice with
      // the same arguments.
      put: (_, { temperature_value, temperature_unit }) =>
        symptoms.setTemperature(readCount(temperature_value), readUnit(temperature_unit)),
    },
    symptoms: {
      read: () =>
        Object.fromEntries(
          symptoms.answeredRows.value.map(({ symptom_code, is_present, onset_date }) => [
            symptom_code,
            { is_present, onset_date },
          ]),
        ),
      put(code, given) {
        const { is_present, onset_date } = asRecord(given[code])
        // Only the numbers 0 and 1 count: `true`, '1' or a missing answer become null.
        const presence = is_present === 0 || is_present === 1 ? is_present : null
        symptoms.answerSymptom(code, presence, calendarDate(onset_date))
      },
    },
    exposures: {
      read: () =>
        Object.fromEntries(
          exposures.answeredRows.value.map(({ exposure_code, ...answer }) => [
            exposure_code,
            answer,
          ]),
        ),
      put(code, given) {
        const { response, details } = asRecord(given[code])
        exposures.answerExposure(
          code,
          codeAmong(RESPONSE_OPTIONS, response),
          looseText(details) || null,
        )
      },
    },
    actions: {
      // A toggle can serve as the put because `putAnswers` calls it only for keys that differ; for
      // one already alike it would flip the answer.
      read: () => Object.fromEntries(doneCodes.value.map(code => [code, true])),
      put: toggleAction,
    },
    decision: {
      // A proposed release must not come back as the officer's own choice.
      read: () => ({
        ...decision,
        ...FOLLOW_UP,
        ...(isReleasePreset.value && { final_disposition: '' }),
      }),
      // Syndrome and risk are no answers: they come with the analysis.
      put(field, given) {
        // Fields without a branch stay untouched, yet `putAnswers` still returns their path when
        // they differ and are wanted.
        if (field === 'final_disposition') chooseDisposition(looseText(given[field]))
        if (field === 'officer_notes') decision[field] = looseText(given[field])
        if (field === 'followup_consent') decision[field] = given[field] === true
        if (field === 'followup_channel_pref') {
          decision[field] = codeAmong(FOLLOWUP_CHANNELS, given[field]) || decision[field]
        }
      },
    },
    override: {
      read: () => ({ addedDiseases: addedDiseases.value, ...disagreement }),
      put(key, { addedDiseases: ids, overrideNonCase, overrideNote }) {
        if (key === 'addedDiseases') {
          return restoreDeclaredDiseases(Array.isArray(ids) ? ids.map(looseText) : [])
        }
        // Either key sets both values from what is given, so a note without `overrideNonCase`
        // turns that flag false.
        disagreement.overrideNonCase = overrideNonCase === true
        disagreement.overrideNote = looseText(overrideNote)
      },
    },
  }

  const answers = computed<Answers>(() =>
    Object.fromEntries(Object.entries(kinds).map(([kind, { read }]) => [kind, read()])),
  )

  /** Brings the wanted answers back, and gives those that the form showed in another way. */
  function putAnswers(given: Record<string, unknown>, isWanted: (path: AnswerPath) => boolean) {
    return Object.entries(kinds).flatMap(([kind, { read, put }]) => {
      // Read after the puts of the earlier kinds, so the comparison sees what those have changed.
      const shown = read()
      const own = asRecord(given[kind])
      // Keys of both sides are needed to take answers back. With A shown and B given, both differ:
      // A is put with nothing under its key, B with its given value, and both paths are returned
      // if wanted.
      const different = Object.keys({ ...shown, ...own })
        .filter(key => !isSameAnswer(own[key], shown[key]))
        .map(key => ({ key, path: `${kind}.${key}` as const }))
        .filter(({ path }) => isWanted(path))
      for (const { key } of different) put(key, own)
      return different.map(({ path }) => path)
    })
  }

  return { answers, putAnswers }
}
