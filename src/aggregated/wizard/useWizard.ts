/*
 * Holds the state of the wizard for one screen and its parts: the form, the columns, the current
 * step and the messages about the purpose. It begins with the design kept for the user, and from
 * then on every change to form, columns or step schedules an autosave. next() checks the step
 * being left before it goes on, and the same checks are exposed for the final save. A check that
 * fails moves to the step where the trouble can be mended.
 */
import { until, watchIgnorable } from '@vueuse/core'
import { computed, ref } from 'vue'
import { t, tf } from '@/shell/language/translate'
import { defineScreenState } from '@/shell/screen/screenState'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { isColumnKey, type NewColumn } from '../newColumn'
import { countryOf } from '../requests'
import { toast } from '../toast'
import { useAutosave } from '../useAutosave'
import { useSteps } from '../useSteps'
import type { Preset } from './choices'
import {
  areLimitsSound,
  codeFromName,
  dropKeptDesign,
  keepDesign,
  keptDesign,
  purposeErrors,
  readDesign,
  WIZARD_STEPS,
  workingColumn,
} from './design'
import { coreColumns, startingColumns } from './startingColumns'

const AUTOSAVE_MS = 600
/**
 * A type that is not listed gives undefined, which leaves the aggregation to the default of the
 * column reader.
 */
const AGGREGATION_BY_TYPE = new Map([
  ['PERCENT', 'AVG'],
  ['BOOLEAN', 'COUNT'],
])
const NO_ERRORS = { name: '', code: '' }

/** The template that is being designed. It is kept on this phone until it is saved or discarded. */
export const [provideWizard, useWizard] = defineScreenState(() => {
  const user = useUser()
  const country = countryOf(user)
  const kept = keptDesign(user.id)
  // The country is always that of the signed-in user, whatever the kept design says.
  const form = ref({ ...kept.form, country_code: country })
  const columns = ref(kept.workingCols)
  const keptAt = ref(kept.at)
  const { step, position, goOn, goBack } = useSteps(WIZARD_STEPS)
  // Set before the watcher below exists, so restoring a design does not count as a change to it.
  step.value = kept.step
  const errors = ref(NO_ERRORS)
  const preparing = useLatest()
  let isCodeTyped = false

  const enabledColumns = computed(() => columns.value.filter(column => column.is_enabled))

  const autosave = useAutosave(() => {
    const at = new Date().toISOString()
    const design = { form: form.value, workingCols: columns.value, step: step.value, at }
    // The time moves on only when the phone really stored the design, so a failed write does not
    // look like a kept one.
    if (keepDesign(user.id, design)) keptAt.value = at
  }, AUTOSAVE_MS)
  // Deep, so that an edit inside a column counts; sync, so that each change is reported as it
  // happens.
  const changes = watchIgnorable([form, columns, step], autosave.schedule, {
    deep: true,
    flush: 'sync',
  })

  function discard() {
    // Both are cancelled before the reset: a waiting save or columns that arrive late would bring
    // the discarded design back.
    autosave.cancel()
    preparing.cancel()
    dropKeptDesign(user.id)
    // The reset is itself a change of all three; unless ignored, it would schedule a save and keep
    // an empty design again.
    changes.ignoreUpdates(() => {
      form.value = { ...readDesign(null).form, country_code: country }
      columns.value = []
      step.value = 'purpose'
    })
    keptAt.value = ''
    errors.value = NO_ERRORS
    isCodeTyped = false
  }

  function setName(name: string) {
    form.value.template_name = name
    // The code follows the name until setCode is called: "Cholera tally 2" gives
    // CHOLERA_TALLY_2_V1.
    if (!isCodeTyped) form.value.template_code = codeFromName(name)
  }

  function setCode(code: string) {
    form.value.template_code = code
    isCodeTyped = true
  }

  function choosePreset(preset: Preset) {
    form.value.preset = preset
    return preparing.run(
      signal => startingColumns(preset, country, signal),
      start => {
        // With no start the columns stay as they were, but the preset is already set. leaveStart
        // can therefore go on, and puts in the core columns if there are none.
        if (!start) return
        columns.value = start.columns
        form.value.clone_source_id = start.clonedId
      },
    )
  }

  /** Gives the words of a refusal; empty when the column was added. */
  function addColumn(column: NewColumn) {
    if (!isColumnKey(column.column_key)) {
      return t('Key must be lowercase a-z/0-9/_ starting with a letter (2-60 chars).')
    }
    // Compared with all columns, switched off or not, because removeColumn finds a column by its
    // key alone.
    if (columns.value.some(({ column_key }) => column_key === column.column_key)) {
      return t('A column with this key already exists.')
    }
    if (!column.column_label) return t('Label is required.')
    const aggregation_fn = AGGREGATION_BY_TYPE.get(column.data_type)
    const added = workingColumn({ is_enabled: true, aggregation_fn, _local_new: true })
    // The given fields come last and win over the defaults that workingColumn filled in.
    columns.value.push({ ...added, ...column })
    return ''
  }

  function removeColumn(key: string) {
    columns.value = columns.value.filter(({ column_key }) => column_key !== key)
  }

  /** When it is not, the first step shows why. */
  function isPurposeSound() {
    // Replaced on every check, so older messages vanish once the purpose is sound.
    errors.value = purposeErrors(form.value)
    if (!errors.value.name && !errors.value.code) return true
    step.value = 'purpose'
    return false
  }

  /** When there is none, the step of the columns asks for one. */
  function hasEnabledColumn() {
    if (enabledColumns.value.length > 0) return true
    step.value = 'columns'
    toast(t('Enable at least one column'), 'warning')
    return false
  }

  /** When a column takes no figure at all, the step of the rules names it. */
  function hasSoundLimits() {
    // Only the first wrong column is named. One with minimum 10 and maximum 5 is wrong, but does
    // not matter while it is switched off.
    const wrong = enabledColumns.value.find(column => !areLimitsSound(column))
    if (!wrong) return true
    step.value = 'validation'
    const column = wrong.column_label || wrong.column_key
    toast(tf('{column}: the minimum lies above the maximum', { column }), 'warning')
    return false
  }

  async function leaveStart() {
    if (!form.value.preset) return toast(t('Pick a starting point'), 'warning')
    // A preset may still be loading. Going on at once would find no columns and put the core ones
    // in its place.
    await until(preparing.loading).toBe(false)
    // During the wait the user may have gone back or discarded the design; going on would then
    // move them from the wrong step.
    if (step.value !== 'start') return
    if (columns.value.length === 0) columns.value = coreColumns()
    goOn()
  }

  async function next() {
    if (step.value === 'start') return leaveStart()
    if (step.value === 'purpose' && !isPurposeSound()) return
    if (step.value === 'columns' && !hasEnabledColumn()) return
    if (step.value === 'validation' && !hasSoundLimits()) return
    goOn()
  }

  return {
    country,
    form,
    columns,
    enabledColumns,
    step,
    position,
    keptAt,
    errors,
    isPreparing: preparing.loading,
    setName,
    setCode,
    choosePreset,
    addColumn,
    removeColumn,
    isPurposeSound,
    hasEnabledColumn,
    hasSoundLimits,
    next,
    goBack,
    discard,
  }
})
