/*
 * Names a task by its label, or else by its code.
 */
import type { AlertTask } from '../../lifecycle/caseFile/caseFile'
import { labelOrCode } from '../texts'

export const taskName = (task: AlertTask) => labelOrCode(task.action_label, task.action_code)
