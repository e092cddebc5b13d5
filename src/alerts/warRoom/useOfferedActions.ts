/*
 * Works out which actions the user can start on the alert in the war room. `may` joins the
 * server's permission flags with the phone's own rule, and both computed results read it together
 * with the alert's status, so they follow changes of the case file. Many actions just open a sheet
 * by setting the room's shared `sheet`; acknowledging asks first and then writes through the
 * room's `runExclusive`.
 */
import { computed } from 'vue'
import type { Feature } from '@/records/access/permissions'
import { errorText } from '@/records/logger/errorText'
import { t } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { castrelError } from '@/shell/widgets/toasts'
import type { AlertCaseFile } from '../lifecycle/caseFile/caseFile'
import { useAlertPermissions } from '../lifecycle/useAlertPermissions'
import type { SheetName, WarRoom } from './useWarRoom'

/**
 * The result of `run` is left open because some actions set a ref and others return a promise.
 */
export interface OfferedAction {
  label: string
  line?: string
  icon: IconName
  tone?: Tone
  run: () => unknown
}

type Right = keyof AlertCaseFile['permissions']

/**
 * `satisfies` makes the compiler demand a feature for each permission of the case file, so a new
 * permission does not compile until it is paired here.
 */
const FEATURES = {
  can_acknowledge: 'alerts.acknowledge',
  can_close: 'alerts.close',
  can_reopen: 'alerts.reopen',
  can_escalate: 'alerts.escalate',
  can_reassign: 'alerts.reassign',
  can_record_outcome: 'alerts.outcome.record',
  can_log_breach: 'alerts.breach.log',
} satisfies Record<Right, Feature>

/** What this user is offered on this alert: one next step, and the rest behind "More actions". */
export function useOfferedActions(room: WarRoom) {
  const { lifecycle, caseFile } = room
  const { can, isAdmin } = useAlertPermissions()
  // Gives back a function, so that the sheet opens when the action is run and not while the action
  // is being built.
  const opens = (name: SheetName) => () => (room.sheet.value = name)

  // A missing or null flag counts as not given, and `may` then asks the phone's rule.
  const serverAllows = (right: Right) => caseFile.value.permissions[right] === true
  /** The server's flags can only add to what the phone's own rule allows. */
  const may = (right: Right) => serverAllows(right) || can(FEATURES[right], caseFile.value.alert)

  async function acknowledgeWithConfirm() {
    // Without this check the officer could confirm an action that `runExclusive` would then drop
    // because another one is running.
    if (room.actionBusy.value) return
    const subject = caseFile.value.alert?.alert_code || t('This alert')
    const isConfirmed = await confirmSheet({
      title: t('Acknowledge alert?'),
      message: `${subject}\n${t('This records you as the responding officer.')}`,
      confirmText: t('Acknowledge'),
    })
    if (!isConfirmed) return
    // The busy flag is set only now, after the answer, and `runExclusive` tests it once more. A
    // failure ends in a toast and is not passed on to the caller.
    await room
      .runExclusive(lifecycle.acknowledge)
      .catch(error => castrelError(errorText(error) || t('Acknowledge failed')))
  }

  // The order of the cases decides: on an open alert acknowledging goes before closing, so "Close"
  // is offered there to a user who may close but not acknowledge. When no case fits, or there is
  // no alert, the step is to add a comment, so the result is never empty.
  const primaryAction = computed((): OfferedAction => {
    const status = caseFile.value.alert?.status
    if (status === 'OPEN' && may('can_acknowledge')) {
      return {
        label: t('Acknowledge'),
        icon: 'check',
        tone: 'warning',
        run: acknowledgeWithConfirm,
      }
    }
    if (status === 'ACKNOWLEDGED' && may('can_close')) {
      return { label: t('Close case'), icon: 'done', tone: 'success', run: opens('close') }
    }
    if (status === 'CLOSED' && may('can_reopen')) {
      return { label: t('Reopen'), icon: 'undo', tone: 'info', run: opens('reopen') }
    }
    if (status === 'OPEN' && may('can_close')) {
      return { label: t('Close'), icon: 'archive', tone: 'success', run: opens('close') }
    }
    const run = () => (room.activeSection.value = 'comments')
    return { label: t('Add comment'), icon: 'message', tone: 'neutral', run }
  })

  // Escalating and declaring need an alert that is not closed; the other rows depend on the user's
  // rights alone. A row that does not apply leaves `false` in the list, and the filter at the end
  // takes it out.
  const moreActions = computed(() => {
    const { alert } = caseFile.value
    if (!alert) return []
    const isLive = alert.status !== 'CLOSED'
    const rows: (OfferedAction | false)[] = [
      isLive &&
        may('can_escalate') && {
          label: t('Escalate'),
          line: t('Route up the IHR ladder'),
          icon: 'arrowUp',
          run: opens('escalate'),
        },
      may('can_reassign') && {
        label: t('Reassign owner'),
        line: t('Hand to another officer'),
        icon: 'swap',
        run: opens('reassign'),
      },
      may('can_record_outcome') && {
        label: t('Record outcome'),
        line: t('Classification · lab · clinical'),
        icon: 'clipboard',
        run: opens('outcome'),
      },
      may('can_log_breach') && {
        label: t('Log SLA breach'),
        line: t('7-1-7 root-cause RCA'),
        icon: 'hourglass',
        tone: 'warning',
        run: opens('breach'),
      },
      isLive &&
        isAdmin.value && {
          label: t('Declare PHEIC'),
          line: t('WHO coordination pathway'),
          icon: 'siren',
          tone: 'danger',
          run: () => lifecycle.declarePheic('PHEIC pathway entered.'),
        },
    ]
    return rows.filter(row => row !== false)
  })

  return { primaryAction, moreActions }
}
