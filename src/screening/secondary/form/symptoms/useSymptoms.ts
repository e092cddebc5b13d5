/*
 * Keeps the temperature and one answer per symptom code, and derives the rows and codes that other
 * parts of the form read. A typed temperature overwrites both fever answers, a prefilled one marks
 * them only from the fever limit up, and restoring lets the stored rows decide. All changes of
 * presence go through one setter, which also supplies the onset date. The rows must exist before
 * any answer is given, because codes without a row are ignored.
 */
import { computed, reactive, ref } from 'vue'
import type { Flag } from '@/records/kinds/codes'
import type { CaseVitalSigns, SecondarySymptom } from '@/records/kinds/secondaryCase'
import { newClientUuid } from '@/records/recordEnvelope'
import { celsiusOf } from '@/records/temperature'
import { localDateKey } from '@/records/time/timeText'
import { isFlagSet, readCount } from '@/records/values'
import { defineScreenState } from '@/shell/screen/screenState'
import type { FormRow } from '../case/caseRows'
import { SYMPTOM_GROUPS } from '../data/symptomGroups'
import { type ProvenanceSource, useProvenance } from '../prefill/useProvenance'
import { FEVER_FROM_C, feverFlags } from './fever'
import { isPossibleReading, READINGS, readUnit, type Temperature } from './readings'

/** `is_present` is null while the symptom is unanswered. */
type SymptomAnswer = Omit<FormRow<SecondarySymptom>, 'is_present'> & { is_present: Flag | null }

const SYMPTOMS = SYMPTOM_GROUPS.flatMap(group => group.symptoms)
/**
 * Codes whose onset date is filled in with today when the symptom is marked present.
 */
const ONSET_ASKED = new Set(SYMPTOMS.filter(({ asksOnset }) => asksOnset).map(({ code }) => code))

/** The temperature and the symptoms: the answers of step 2. */
export const [provideSymptoms, useSymptoms] = defineScreenState(() => {
  const { marks, tagProvenance } = useProvenance()
  const answers = reactive(new Map<string, SymptomAnswer>())
  const vitals = reactive<Temperature>({ temperature_value: null, temperature_unit: 'C' })

  /** How often the officer was sent back to a reading that cannot be. */
  const refusedReadings = ref(0)

  const celsius = computed(() => celsiusOf(vitals))
  const readingLimits = computed(() => READINGS[vitals.temperature_unit])
  const isReadingPossible = computed(() => isPossibleReading(vitals))
  // Unanswered symptoms are left out, so a reader of these rows can take a presence of 0 as a real
  // no.
  const answeredRows = computed(() =>
    [...answers.values()].flatMap(({ is_present, ...row }) =>
      is_present === null ? [] : { ...row, is_present },
    ),
  )
  const presentCodes = computed(() =>
    answeredRows.value.filter(row => row.is_present).map(row => row.symptom_code),
  )

  function initSymptomRows() {
    answers.clear()
    // high_fever is added by hand, since the temperature answers it; without a row its flag would
    // be lost.
    for (const code of [...SYMPTOMS.map(({ code }) => code), 'high_fever']) {
      const blank = { is_present: null, onset_date: null, details: null }
      answers.set(code, { client_uuid: newClientUuid(), symptom_code: code, ...blank })
    }
    Object.assign(vitals, { temperature_value: null, temperature_unit: 'C' })
  }

  function setSymptomPresence(code: string, presence: Flag | null) {
    const row = answers.get(code)
    if (!row) return
    row.is_present = presence
    // A date that is already there is kept, also when the symptom was switched to absent and back
    // in between.
    if (presence === 1 && ONSET_ASKED.has(code)) row.onset_date ||= localDateKey(Date.now())
  }

  function setOnset(code: string, date: string) {
    const row = answers.get(code)
    if (row) row.onset_date = date || null
  }

  /** Unanswered, present, absent, and round again. */
  function toggleSymptom(code: string) {
    const presence = answers.get(code)?.is_present
    // The officer's touch makes the answer their own, so the mark of its source goes.
    marks.symptoms.delete(code)
    setSymptomPresence(code, presence === null ? 1 : presence === 1 ? 0 : null)
  }

  /** Makes the answer exactly this one, whatever it was. */
  function answerSymptom(code: string, presence: Flag | null, onset: string) {
    marks.symptoms.delete(code)
    setSymptomPresence(code, presence)
    // The onset must be set after the presence, which may have put in today's date. An empty onset
    // then clears that date again.
    setOnset(code, onset)
  }

  /** Answers a symptom that is still unanswered, and tells whether it did. */
  function prefillSymptom(code: string, presence: Flag, source?: ProvenanceSource) {
    // An unknown code gives undefined here, which is not null either, so it is refused like an
    // answered one.
    if (answers.get(code)?.is_present !== null) return false
    setSymptomPresence(code, presence)
    if (source) marks.symptoms.set(code, source)
    return true
  }

  function markFever(degrees = celsius.value) {
    // 38.2 gives fever 1 and high_fever 0, 39.5 gives 0 and 1. Null, passed explicitly, sets both
    // back to unanswered, while a call without an argument uses the present temperature.
    for (const [code, flag] of Object.entries(feverFlags(degrees))) {
      marks.symptoms.delete(code)
      setSymptomPresence(code, flag)
    }
  }

  function setTemperature(temperature_value: number | null, unit = vitals.temperature_unit) {
    Object.assign(vitals, { temperature_value, temperature_unit: unit })
    // The flags come from the converted value, so they must be set after both the number and its
    // unit.
    markFever()
  }

  const isFeverish = () => (celsius.value ?? 0) >= FEVER_FROM_C

  /** A normal reading from elsewhere marks nothing: the traveller may still report a fever. */
  function prefillTemperature(value: unknown, unit: unknown, source: ProvenanceSource) {
    const temperature_value = readCount(value)
    // A reading of 0 counts as none, and a temperature that is already there is never replaced.
    if (!temperature_value || vitals.temperature_value !== null) return false
    Object.assign(vitals, { temperature_value, temperature_unit: readUnit(unit) })
    tagProvenance('temperature', () => vitals.temperature_value, source)
    // At 36.8 both fever answers stay open for a later source; at 37.5 fever is marked present and
    // high_fever absent.
    if (isFeverish()) markFever()
    return true
  }

  /** The stored answers win over what the temperature would mark. */
  function restoreSymptoms(stored: CaseVitalSigns, rows: readonly FormRow<SecondarySymptom>[]) {
    const temperature = readCount(stored.temperature_value)
    if (temperature !== null) {
      setTemperature(temperature, readUnit(stored.temperature_unit ?? vitals.temperature_unit))
      // setTemperature has just marked a normal reading as no fever. That is taken back, so that
      // without a stored row the two answers stay unanswered.
      if (!isFeverish()) markFever(null)
    }
    for (const { client_uuid, symptom_code, is_present, onset_date, details } of rows) {
      const answer = answers.get(symptom_code)
      if (!answer) continue
      // The stored onset goes in before the presence, so that today's date is used only where none
      // was stored. The client_uuid of the stored row replaces the new one, which keeps the
      // identity of the record.
      Object.assign(answer, { client_uuid, onset_date, details })
      setSymptomPresence(symptom_code, isFlagSet(is_present) ? 1 : 0)
    }
  }

  // Runs once at set-up, so that the first prefill or restore already finds a row for each code.
  initSymptomRows()
  return {
    answers,
    vitals,
    celsius,
    readingLimits,
    isReadingPossible,
    refusedReadings,
    answeredRows,
    presentCodes,
    initSymptomRows,
    toggleSymptom,
    setOnset,
    answerSymptom,
    setTemperature,
    prefillSymptom,
    prefillTemperature,
    restoreSymptoms,
  }
})
