import type { AlertOperation, NotedAlert } from '@/records/alertOutbox'
import { type AlertAnswer, isRefusal } from '../alertApi'
import { readCaseFile } from '../caseFile/caseFile'
import { mayUndo, undoesColleague } from './notedAlert'
import { askCaseFile } from './noting'

type Look =
  /** Should the write fail now, its next attempt asks what has changed since this look. */
  | { finds: 'nothing'; noted?: NotedAlert }
  | { finds: 'newerStep' }
  | { finds: 'noAnswer'; answer: AlertAnswer }

/**
 * What the server holds by now, where a write may undo a colleague's step. The write is read again
 * after the answer, since its author's other writes may have been noted meanwhile.
 */
export async function lookFirst(writeNow: () => AlertOperation | undefined): Promise<Look> {
  const write = writeNow()
  if (!write || !mayUndo(write)) return { finds: 'nothing' }
  const answer = await askCaseFile(write.alert_id, write.uid)
  // Where nobody may look, the server judges the write itself.
  if (isRefusal(answer)) return { finds: 'nothing' }
  if (!answer.ok) return { finds: 'noAnswer', answer }
  return undoesColleague(writeNow() ?? write, readCaseFile(answer.data))
    ? { finds: 'newerStep' }
    : { finds: 'nothing', noted: answer.noted }
}
