import type { AlertOperation, AlertWriteKind, NotedAlert, OwnWrite } from '@/records/alertOutbox'
import { sumOf } from '@/records/numbers'
import type { JsonObject } from '@/records/server/requestJson'
import { looseText } from '@/records/values'
import { ESCALATION_LEVELS } from '../../escalation/ladder'
import { type AlertCaseFile, isOpenTask, readCaseFile, readCaseOutcome } from '../caseFile/caseFile'

/** Those that change what a later write is compared with. */
const COMPARED_KINDS: readonly AlertWriteKind[] = [
  'outcome.record',
  'escalate',
  'pheic',
  'reopen',
  'followup.update',
  'blocker.resolve',
]

/** The path of the alert or of the task, which those of all its writes begin with. */
export const subjectOf = ({ path }: Pick<AlertOperation, 'path'>) => path.split('/', 3).join('/')

const reopenedIn = ({ timeline }: AlertCaseFile) =>
  timeline.filter(event => event.event_code === 'ALERT_REOPENED' && !event.pending).length

const levelIn = ({ alert }: AlertCaseFile) => looseText(alert?.routed_to_level)

export function noteCaseFile(data: JsonObject): NotedAlert {
  const caseFile = readCaseFile(data)
  const { case_outcome: outcome } = caseFile
  return { copy: { outcome, level: levelIn(caseFile), reopened: reopenedIn(caseFile) }, own: [] }
}

/** Adds an own write, so that it never passes for a colleague's. */
export function withOwnWrite(noted: NotedAlert, write: AlertOperation, hasArrived: boolean) {
  const { id, kind, path, body } = write
  if (!COMPARED_KINDS.includes(kind)) return noted
  const times = (noted.own.find(other => other.id === id)?.times ?? 0) + 1
  const others = noted.own.filter(other => other.id !== id)
  return { ...noted, own: [...others, { id, kind, path, body, hasArrived, times }] }
}

/** All that may stand there without a colleague. What surely arrived has replaced what was before. */
function expectedValues<Value>(
  copied: Value,
  own: readonly OwnWrite[],
  valueIn: (write: OwnWrite) => Value | undefined,
) {
  let values = [copied]
  for (const write of own) {
    const value = valueIn(write)
    if (value !== undefined) values = write.hasArrived ? [value] : [...values, value]
  }
  return values
}

/** The same for outcomes that say the same. Empty for none. */
function wordingOf(outcome: unknown) {
  const { source, ...said } = readCaseOutcome(outcome) ?? {}
  const words = Object.values(said).map(value => (typeof value === 'string' ? value.trim() : value))
  return words.some(Boolean) ? JSON.stringify(words.map(word => word || null)) : ''
}

function hasOtherOutcome({ copy, own }: NotedAlert, { case_outcome }: AlertCaseFile) {
  const recorded = wordingOf(case_outcome)
  const expected = expectedValues(wordingOf(copy?.outcome), own, ({ kind, body }) =>
    kind === 'outcome.record' ? wordingOf(body) : undefined,
  )
  return recorded !== '' && !expected.includes(recorded)
}

function isReopened({ copy, own }: NotedAlert, caseFile: AlertCaseFile) {
  if (!copy) return false
  const ownReopens = own.filter(({ kind }) => kind === 'reopen')
  const expected = sumOf(ownReopens, ({ times }) => times) + copy.reopened
  return reopenedIn(caseFile) > expected
}

function levelSetBy({ kind, body }: Pick<AlertOperation, 'kind' | 'body'>) {
  if (kind === 'pheic') return 'NATIONAL'
  return kind === 'escalate' ? looseText(body.to_level) : undefined
}

const LADDER: readonly string[] = ESCALATION_LEVELS

function handsDown(op: AlertOperation, { copy, own }: NotedAlert, caseFile: AlertCaseFile) {
  const level = levelIn(caseFile)
  if (!copy || LADDER.indexOf(looseText(op.body.to_level)) >= LADDER.indexOf(level)) return false
  return !expectedValues(copy.level, own, levelSetBy).includes(level)
}

const isStart = ({ kind, body }: AlertOperation) =>
  kind === 'followup.update' && body.status === 'IN_PROGRESS'

function takesBack(op: AlertOperation, { own }: NotedAlert, { followups }: AlertCaseFile) {
  const subject = subjectOf(op)
  const isSettled = (status: unknown) => !isOpenTask({ status: looseText(status) })
  const hasSettled = ({ path, body }: OwnWrite) =>
    subjectOf({ path }) === subject && isSettled(body.status ?? body.resolution)
  const task = followups.find(({ id }) => subject.endsWith(`/${encodeURIComponent(id)}`))
  return task !== undefined && isSettled(task.status) && !own.some(hasSettled)
}

/** Whether a write is of a kind that can undo a colleague's later step. */
export const mayUndo = (op: AlertOperation) =>
  op.noted !== undefined &&
  (['outcome.record', 'close', 'escalate'].includes(op.kind) || isStart(op))

/** Whether a write would undo a step that its author did not know of. */
export function undoesColleague(op: AlertOperation, caseFile: AlertCaseFile): boolean {
  const { noted, kind } = op
  if (!noted) return false
  if (kind === 'outcome.record') return hasOtherOutcome(withOwnWrite(noted, op, false), caseFile)
  if (kind === 'escalate') return handsDown(op, noted, caseFile)
  if (kind !== 'close') return isStart(op) && takesBack(op, noted, caseFile)
  if (caseFile.alert?.status === 'CLOSED') return false
  // Who knew nothing of the alert may close it, unless the outcome that goes with it is held back.
  const isCompared = noted.copy !== null || noted.withOutcome
  return (isCompared && hasOtherOutcome(noted, caseFile)) || isReopened(noted, caseFile)
}
