import type { AlertTask } from '../../lifecycle/caseFile/caseFile'
import { labelOrCode } from '../texts'

export const isOpenTask = ({ status }: AlertTask) =>
  status !== 'COMPLETED' && status !== 'NOT_APPLICABLE'

export const taskName = (task: AlertTask) => labelOrCode(task.action_label, task.action_code)
