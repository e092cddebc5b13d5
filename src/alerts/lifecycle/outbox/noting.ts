import type { AlertOperation, NotedAlert } from '@/records/alertOutbox'
import { isRecord } from '@/records/guards'
import { alertApiRequest } from '../alertApi'
import { noteCaseFile, withOwnWrite } from './notedAlert'

export const NOTHING_NOTED: NotedAlert = { copy: null, own: [] }

/** Somebody who reads or changes an alert, and what they know of it. */
interface Noting {
  readonly alertId: number
  readonly userId: number
  noted: NotedAlert
}

const underway = new Set<Noting>()

/** Until the work ends, the same user's other writes on the alert are noted as they are answered. */
export async function whileNoting<Result>(noting: Noting, work: () => Promise<Result>) {
  underway.add(noting)
  try {
    return await work()
  } finally {
    underway.delete(noting)
  }
}

export function noteUnderway(write: AlertOperation, hasArrived: boolean) {
  for (const noting of underway) {
    if (noting.alertId !== write.alert_id || noting.userId !== write.uid) continue
    noting.noted = withOwnWrite(noting.noted, write, hasArrived)
  }
}

/** The server's case file, and what its reader can know by it. */
export async function askCaseFile(alertId: number, userId: number) {
  const noting = { alertId, userId, noted: NOTHING_NOTED }
  const answer = await whileNoting(noting, () =>
    alertApiRequest('GET', `/alerts/${alertId}/case-file`, { uid: userId }),
  )
  const { copy } = noteCaseFile(isRecord(answer.data) ? answer.data : {})
  return { ...answer, noted: { copy, own: noting.noted.own } }
}
