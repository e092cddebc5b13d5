/*
 * Carries the officer's decision from the last step into storage. Blockers are checked first, then
 * the records are looked at for news, then a question is asked, and only a yes leads to the write.
 * A serialised text of the decision is taken along the way and compared after the waits, so that a
 * change in between stops the filing. After a successful write the form holds the stored records,
 * shows the summary, announces an alert if there is one and starts the sending without waiting for
 * it.
 */
import { computed, shallowRef } from 'vue'
import { STORES } from '@/records/database/stores'
import type { Alert } from '@/records/kinds/alert'
import type { CaseDecision } from '@/records/kinds/secondaryCase'
import { errorText } from '@/records/logger/errorText'
import { logger } from '@/records/logger/logger'
import { newClientUuid } from '@/records/recordEnvelope'
import { kick, syncRecordNow } from '@/records/sync'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { t, tf } from '@/shell/language/translate'
import { hapticError } from '@/shell/plugins/haptics'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import { castrelError } from '@/shell/widgets/toasts'
import { dotted } from '@/shell/wording'
import { useAnalysis } from '../analysis/useAnalysis'
import { CaseClosedError, fileCase } from '../case/caseWrites'
import { useCaseRecords } from '../case/useCaseRecords'
import { useDraft } from '../case/useDraft'
import { useStartUp } from '../case/useStartUp'
import { useStoredAnswers } from '../case/useStoredAnswers'
import { caseLog } from '../caseLog'
import { FOLLOWUP_CONSENT_VERSION } from '../data/decisionOptions'
import { buildAlert } from '../disposition/localAlert'
import { notesToFile } from '../disposition/officerNotes'
import { RELEVANCE_VERSION, useChecklist } from '../disposition/useChecklist'
import { FOLLOW_UP, useDecision } from '../disposition/useDecision'
import { useSteps } from '../frame/useSteps'
import { useIdentity } from '../identity/useIdentity'
import { notify } from '../notify'
import { useProvenance } from '../prefill/useProvenance'
import { useReadingCheck } from '../symptoms/useReadingCheck'
import { type FiledCaseSummary, summaryLine, summaryOf } from './filedSummary'

/** The end of the road: the case, its referral, its rows and its alert are written as one. */
export const [provideFiling, useFiling] = defineScreenState(() => {
  const records = useCaseRecords()
  const { user, startedAt, secondaryCase, inTurn, whileBusy, ensureCase, hold } = records
  const { goToStep } = useSteps()
  const { provenanceSources } = useProvenance()
  const { profile, showsErrors } = useIdentity()
  const { decision, doneActions, doneCodes } = useDecision()
  const { result, suspected, nonCaseObjection } = useAnalysis()
  const { blockers, checklistProgress } = useChecklist()
  const { withGivers, clearAutosave } = useDraft()
  const { lookBeforeFiling } = useStartUp()
  const { allAnswers } = useStoredAnswers()
  const acceptsReading = useReadingCheck()

  const filedSummary = shallowRef<FiledCaseSummary | null>(null)
  // Built anew on each call from live state, so two calls differ when the name, the decision or
  // the suspected diseases changed between them.
  const summary = () => summaryOf(profile.traveler_full_name, decision, suspected.value)
  /** All that the officer confirms. */
  const decidedText = () => JSON.stringify([summary(), decision, doneCodes.value])
  // The disease is that of the first suspected row, and undefined while the list is empty.
  const alertGrounds = computed(() => ({
    decision,
    result: result.value,
    disease: suspected.value[0]?.disease_code,
  }))

  // Reasons are joined by a full stop and the sentence adds the last one, so they should come
  // without their own: A and B read "This case was not filed. A. B."
  function tellNotFiled(...reasons: string[]) {
    void castrelError(tf('This case was not filed. {reasons}.', { reasons: reasons.join('. ') }))
    hapticError()
  }

  // Runs before the question and again just before the write. A refused reading ends it without a
  // message from here; blockers are all told at once, and one of the kind 'identity' also opens
  // step 1 with its errors shown.
  function mayFile(): boolean {
    if (!acceptsReading()) return false
    if (blockers.value.length === 0) return true
    tellNotFiled(...blockers.value.map(({ text }) => t(text)))
    if (blockers.value.some(({ kind }) => kind === 'identity')) {
      showsErrors.value = true
      goToStep(1)
    }
    return false
  }

  function confirmFiling() {
    const filed = summary()
    const consent = decision.followup_consent && t('follow-up consent recorded')
    return confirmSheet({
      title: t('File this disposition?'),
      message: dotted(summaryLine(filed), filed.suspected.join(', '), consent),
      confirmText: t('File disposition'),
    })
  }

  /** Without a consent now, the case keeps one that was recorded earlier. */
  function decidedFields(): CaseDecision {
    // An empty risk level or empty notes are stored as null. Spreading a false consent adds no
    // keys, whereas nulls in that place would overwrite what the case already has.
    return {
      syndrome_classification: decision.syndrome_classification,
      risk_level: decision.risk_level || null,
      final_disposition: decision.final_disposition,
      officer_notes: notesToFile(decision.officer_notes, nonCaseObjection.value) || null,
      ...FOLLOW_UP,
      ...(decision.followup_consent && {
        followup_consent_at: sqlTimestampNow(),
        followup_consent_version: FOLLOWUP_CONSENT_VERSION,
        followup_channel_pref: decision.followup_channel_pref,
      }),
    }
  }

  /** What is written is taken before the first wait, so that it is what the officer confirmed. */
  async function writeFiling() {
    const answers = withGivers(allAnswers())
    const grounds = alertGrounds.value
    // The decided fields come last and win over an answer of the same name.
    const fields = { ...answers.fields, ...decidedFields() }
    // Ranks follow the order of the list from 1, so the first of three rows gets 1 and the last
    // gets 3.
    const ranked = suspected.value.map((row, place) => ({
      ...row,
      client_uuid: newClientUuid(),
      rank_order: place + 1,
    }))
    const rows = { ...answers.rows, actions: doneActions.value, suspected: ranked }
    // The first wait of this method. Reading live state below it could file something the officer
    // was not shown.
    const held = await ensureCase()
    // The alert points to its case by client_uuid, which is certain only once the case exists; its
    // grounds were taken before the wait.
    const alert = buildAlert(user, held.secondaryCase.client_uuid, grounds)
    // The order matters: the merged fields and rows must replace the plain ones that the answers
    // bring along.
    return fileCase({ ...held, ...answers, fields, rows, alert })
  }

  function announce({ client_uuid, alert_code, alert_title, risk_level, ...alert }: Alert) {
    const { secondary_screening_id, routed_to_level } = alert
    caseLog.ok('dispositionCase: alert record created in IDB', { alert_code, routed_to_level })
    notify(notifier =>
      notifier.notifyAlert({
        id: client_uuid,
        alert_code,
        alert_title,
        risk_level,
        secondary_screening_id,
      }),
    )
  }

  /** The alert needs the server's id of its case, so it goes second. */
  async function send(alert: Alert | null) {
    const reason = 'after-disposition'
    kick(reason)
    await records.syncCaseToServer(reason)
    // Looked at after the case was sent, so a connection lost meanwhile also ends it here.
    if (!alert || !isOnline.value) return
    await syncRecordNow(STORES.ALERTS, alert.client_uuid, { reason, fallbackUserId: user.id })
  }

  // What this returns stands in for the written case in file, where a falsy value ends the filing.
  // A case that was closed elsewhere is no failure to report: the form takes over the stored one.
  function tellFailure(error: unknown) {
    if (error instanceof CaseClosedError) return hold({ secondaryCase: error.stored })
    logger.report('CASE_SAVE_FAILED', `disposition save failed: ${errorText(error)}`, {
      stack: error instanceof Error ? error.stack : null,
      case_uuid: secondaryCase.value?.client_uuid,
    })
    void castrelError(t('Failed to save disposition. Please try again.'))
  }

  async function askAndFile() {
    if (!mayFile()) return
    const decided = decidedText()
    const hasNews = await lookBeforeFiling()
    const asked = decidedText()
    // News alone does not stop the filing. It must also have changed the text, as when another
    // disease is now suspected; otherwise the question follows as usual.
    if (hasNews && asked !== decided) {
      return tellNotFiled(t('Another officer has found more · Check your decision'))
    }
    // The write waits for its turn among the form's other writes, and takes along the text that
    // was on screen when the question was asked.
    if (await confirmFiling()) await inTurn(() => file(asked))
  }

  /** While the question was open, others may have outdated the analysis or the consent. */
  async function file(asked: string) {
    if (!mayFile()) return
    if (decidedText() !== asked) {
      return tellNotFiled(t('The decision changed while the question was open'))
    }
    // A failure has been told by the time this resolves, and leaves the autosave and the summary
    // untouched.
    const filed = await writeFiling().catch(tellFailure)
    if (!filed) return
    hold(filed)
    filedSummary.value = summary()
    // Only after the write has succeeded, since until then the autosave may be the one copy of
    // unsaved answers.
    clearAutosave()
    if (filed.alert) announce(filed.alert)
    // Not awaited, so the form is not kept busy by a slow network.
    void send(filed.alert)
    logger.timing('secondary', 'submit', performance.now() - startedAt.value, {
      sources: provenanceSources.value,
      relevance_version: RELEVANCE_VERSION,
      completeness: checklistProgress.value.percent,
      suspected: suspected.value.length,
      disposition: decision.final_disposition,
    })
  }

  return { filedSummary, alertGrounds, dispositionCase: () => whileBusy('save', askAndFile) }
})
