import { type Ref, ref } from 'vue'
import { type LocationQuery, useRouter } from 'vue-router'
import { errorText } from '@/records/logger/errorText'
import { PATIENCE_MS } from '@/records/server/askPatiently'
import { isServersWord } from '@/records/server/requestJson'
import { readServerCase } from '@/records/serverCase'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { castrelToast } from '@/shell/widgets/toasts'
import { isSynced } from '../../rowSync'
import { useOpenRecord } from '../../useOpenRecord'
import type { RegisterRows } from '../../useRegisterRows'
import { type SecondaryRegisterRow, toRegisterRow } from '../rows'
import {
  askForCase,
  detailOfRow,
  fetchCaseDetail,
  filledIn,
  isSameCase,
  keepWholeCase,
  readStoredDetail,
  type SecondaryCaseDetail,
  serversLinks,
  serversLists,
  storedCase,
} from './caseDetail'

interface OwnAddress {
  query: Readonly<Ref<LocationQuery>>
  isOwnRoute: Readonly<Ref<boolean>>
}

/** The case in the sheet, opened from its card or by the address. */
export function useCaseDetail(list: RegisterRows<SecondaryRegisterRow>, address: OwnAddress) {
  const user = useUser()
  const router = useRouter()
  const { open, clearDetail, ...sheet } = useOpenRecord<SecondaryRegisterRow, SecondaryCaseDetail>(
    list.rows,
    { askServer, outdated: { lacksFindings: true } },
  )
  const caseNotFound = ref(false)
  let handledName = ''

  async function askServer(row: SecondaryRegisterRow, signal: AbortSignal) {
    if (!isOnline.value || !row.id) return false
    const answer = await fetchCaseDetail(row.id, user.id, { signal, timeoutMs: PATIENCE_MS })
    if (signal.aborted || !answer || !isSameCase(answer, row)) return false
    const { outcome, record } = await keepWholeCase(answer, row).catch(error => {
      console.warn('[SSR] loadDetailFull error', errorText(error))
      return { outcome: isSynced(row) ? 'failed' : 'unsent', record: null }
    })
    const shown = sheet.detail.value
    if (signal.aborted || !shown) return false
    // What a list has told since an older whole copy brought no findings with it.
    const hasNewerFindings = outcome === 'newer' && record?.full_copy_version === undefined
    sheet.changeDetail(row.client_uuid, {
      ...(outcome === 'stored' && record && filledIn(shown, record)),
      ...(outcome !== 'unsent' && !hasNewerFindings && serversLists(answer)),
      ...serversLinks(answer),
      ...(record && { lacksFindings: false }),
    })
    return true
  }

  const openCaseDetail = (row: SecondaryRegisterRow) =>
    open(detailOfRow(row), () => readStoredDetail(row))

  /**
   * Finds a case by its uuid or its server id: in the list, on the phone, on the server. Null when the
   * server has not said whether it has the case.
   */
  async function openCaseFromQuery(name: string) {
    const isNamed = ({ client_uuid, id }: SecondaryRegisterRow) =>
      client_uuid === name || String(id ?? '') === name
    const findShown = () => list.rows.value.find(isNamed)
    const shown = findShown()
    if (shown) return shown
    const stored = await storedCase(name)
    if (stored && !stored.deleted_at) return toRegisterRow(stored)
    const ofPost = (await list.refreshIdbStats()).find(isNamed)
    if (ofPost || !isOnline.value) return ofPost
    if (!/^\d+$/.test(name)) return list.hasFailed.value ? null : undefined
    const answer = await askForCase(name, user.id)
    const told = readServerCase(answer.data)
    if (told) return toRegisterRow({ sync_status: 'SYNCED', ...told }, false)
    // A late list may have brought it meanwhile.
    return findShown() ?? (isServersWord(answer) ? undefined : null)
  }

  async function handleOpenQuery(name: string) {
    if (name === handledName) return
    handledName = name
    caseNotFound.value = false
    const row = await openCaseFromQuery(name)
    if (handledName !== name) return
    if (row) return openCaseDetail(row)
    caseNotFound.value = row === undefined
    if (row === undefined) return
    // The same link may find it the next time.
    handledName = ''
    void castrelToast(t('Unable to open record.'), 'danger')
  }

  async function forgetOpenQuery() {
    handledName = ''
    const { open: named, ...query } = address.query.value
    if (address.isOwnRoute.value && named !== undefined) await router.replace({ query })
  }

  return {
    ...sheet,
    caseNotFound,
    openCaseDetail,
    handleOpenQuery,
    onDetailDismissed() {
      clearDetail()
      void forgetOpenQuery()
    },
    /** The way back from the case form must not open the sheet again. */
    async continueScreening(referralUuid: string) {
      await forgetOpenQuery()
      clearDetail()
      await router.push(`/secondary-screening/${referralUuid}`)
    },
  }
}
