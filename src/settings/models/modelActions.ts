/*
 * Ties the status of a model to what the user may do with it. `actionsFor` picks the table's
 * entries for a status, and `perform` puts the entry's question, if it has one, before handing the
 * model's id to the manager. Nothing is kept here: the manager looks up the current state itself
 * when the action runs.
 */
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import {
  cancelDownload,
  deleteModel,
  ensureModel,
  type Model,
  pauseDownload,
  resumeDownload,
  retryModel,
} from './modelManager'
import type { ModelStatus } from './modelStates'

export interface ModelAction {
  text: string
  /** What a screen reader says; the model's name stands in it as `{label}`. */
  spoken: string
  icon: IconName
  tone?: Tone
  /**
   * Each status must stand in at least one entry of the table, or its models would be left without
   * a button.
   */
  offeredWhen: ModelStatus[]
  /** What the user must agree to first. */
  question?: (model: Model) => Parameters<typeof confirmSheet>[0]
  run: (id: string) => unknown
}

/**
 * The order here is the order in which `actionsFor` returns them: "error" gives Retry, then
 * Remove. Cancel stands twice because a running download asks first, while a queued one is dropped
 * at once.
 */
const MODEL_ACTIONS: readonly ModelAction[] = [
  {
    text: 'Download',
    spoken: 'Download {label}',
    icon: 'download',
    tone: 'brand',
    offeredWhen: ['missing', 'evicted', 'unknown'],
    run: ensureModel,
  },
  {
    text: 'Pause',
    spoken: 'Pause {label}',
    icon: 'pause',
    offeredWhen: ['downloading'],
    run: pauseDownload,
  },
  {
    text: 'Cancel',
    spoken: 'Cancel download of {label}',
    icon: 'close',
    tone: 'danger',
    offeredWhen: ['downloading'],
    question: cancelQuestion,
    run: cancelDownload,
  },
  {
    text: 'Resume',
    spoken: 'Resume {label}',
    icon: 'play',
    tone: 'brand',
    offeredWhen: ['queued'],
    run: resumeDownload,
  },
  {
    text: 'Cancel',
    spoken: 'Cancel queued {label}',
    icon: 'close',
    offeredWhen: ['queued'],
    run: cancelDownload,
  },
  {
    text: 'Retry',
    spoken: 'Retry {label}',
    icon: 'refresh',
    tone: 'warning',
    offeredWhen: ['error'],
    run: retryModel,
  },
  {
    text: 'Remove',
    spoken: 'Remove {label}',
    icon: 'trash',
    tone: 'danger',
    offeredWhen: ['ready', 'error'],
    question: removeQuestion,
    run: deleteModel,
  },
]

function cancelQuestion() {
  return {
    title: t('Cancel this download?'),
    message: t('Progress will be lost. You can restart the download later.'),
    cancelText: t('Keep downloading'),
    confirmText: t('Cancel download'),
  }
}

function removeQuestion({ label, sizeMb }: Model) {
  const question = tf('Remove "{label}"? You can re-download it later.', { label: t(label) })
  // Models with a size of 0 are supplied by the platform, so the sentence about freed space is
  // left out for them.
  return {
    title: t('Remove model?'),
    message: sizeMb ? `${question} ${tf('This frees {sizeMb} MB.', { sizeMb })}` : question,
    confirmText: t('Remove'),
  }
}

export const actionsFor = (status: ModelStatus) =>
  MODEL_ACTIONS.filter(({ offeredWhen }) => offeredWhen.includes(status))

/** `signal` withdraws the action's question. */
export async function perform({ question, run }: ModelAction, model: Model, signal: AbortSignal) {
  if (question && !(await confirmSheet({ ...question(model), destructive: true, signal }))) return
  // The state may have changed while the question was open. If the model became ready meanwhile,
  // `cancelDownload` finds no attempt to stop and leaves it ready.
  await run(model.id)
}
