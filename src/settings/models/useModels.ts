/*
 * Gives a screen the listed models, a summary computed from them, and one function to act on a
 * model. The list is read afresh when a subscribed model or a `capability-changed` event reports,
 * on entering the view and after an action has finished. Actions carry the signal of the current
 * visit, which leaving the view aborts.
 */
import { computed, onScopeDispose, shallowRef } from 'vue'
import { sumOf } from '@/records/numbers'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useView } from '@/shell/screen/useView'
import { type ModelAction, perform } from './modelActions'
import { disposeAll, listModels, type Model } from './modelManager'
import { type ModelStatus, subscribeModel } from './modelStates'

interface ModelSummary {
  storageMb: number
  ready: number
  queued: number
  error: number
  /** All the others, also those that are downloading. */
  missing: number
}

const listedModels = () => listModels().filter(model => !model.__test_fixture)

function summarize(models: readonly Model[]): ModelSummary {
  const those = (wanted: ModelStatus) => models.filter(({ status }) => status === wanted)
  const ready = those('ready').length
  const queued = those('queued').length
  const error = those('error').length
  const storageMb = sumOf(those('ready'), ({ sizeMb }) => sizeMb)
  // Of 5 models with 2 ready, 1 queued and 1 in error, 5 - 2 - 1 - 1 = 1 is missing.
  return { storageMb, ready, queued, error, missing: models.length - ready - queued - error }
}

/** The models as they stand. Nothing is downloaded behind another screen. */
export function useModels() {
  const models = shallowRef(listedModels())
  const readModels = () => (models.value = listedModels())
  let visit = new AbortController()

  for (const { id } of models.value) onScopeDispose(subscribeModel(id, readModels))
  useAppEvent('capability-changed', readModels)
  useView({
    enter() {
      // An aborted controller stays aborted, so without a new one actions after a return would
      // start with a dead signal.
      visit = new AbortController()
      readModels()
    },
    leave() {
      visit.abort()
      disposeAll()
    },
  })

  async function act(action: ModelAction, model: Model) {
    await perform(action, model, visit.signal)
    readModels()
  }
  return { models, summary: computed(() => summarize(models.value)), act }
}
