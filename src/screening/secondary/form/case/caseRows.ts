/*
 * Reads and replaces the five lists of rows that belong to one case, found by the index on the
 * case's id. Reading drops rows marked as deleted and brings older fever answers into the present
 * form; writing stamps each row with its case and marks it unsynced. Except for `readCaseRows`,
 * which opens its own transaction, the work is done in the caller's, so it can be joined with
 * other steps there.
 */
import { STORES } from '@/records/database/stores'
import { type Transaction, transact } from '@/records/database/transact'
import type {
  CaseChild,
  SecondaryAction,
  SecondaryExposure,
  SecondarySuspectedDisease,
  SecondarySymptom,
  SecondaryTravelCountry,
} from '@/records/kinds/secondaryCase'
import { isFlagSet } from '@/records/values'

/** A row while it is on the form, where there may be no case yet to belong to. */
export type FormRow<Row extends CaseChild> = Omit<Row, 'secondary_screening_id' | 'sync_status'>

export interface CaseRows {
  travel: FormRow<SecondaryTravelCountry>[]
  symptoms: FormRow<SecondarySymptom>[]
  exposures: FormRow<SecondaryExposure>[]
  actions: FormRow<SecondaryAction>[]
  suspected: FormRow<SecondarySuspectedDisease>[]
}

/**
 * Gives both the stores that the transaction opens and the type `RowStore`, so a store must stand
 * here before the functions below can use it.
 */
export const ROW_STORES = [
  STORES.SECONDARY_TRAVEL_COUNTRIES,
  STORES.SECONDARY_SYMPTOMS,
  STORES.SECONDARY_EXPOSURES,
  STORES.SECONDARY_ACTIONS,
  STORES.SECONDARY_SUSPECTED_DISEASES,
] as const

type RowStore = (typeof ROW_STORES)[number]

const BY_CASE = 'secondary_screening_id'

export const readCaseRows = (caseUuid: string) =>
  transact(ROW_STORES, tx => caseRowsIn(tx, caseUuid))

export async function caseRowsIn(tx: Transaction<RowStore>, caseUuid: string): Promise<CaseRows> {
  async function read<Store extends RowStore>(store: Store) {
    const rows = await tx.getAllByIndex(store, BY_CASE, caseUuid)
    return rows.filter(row => !row.deleted_at)
  }
  // Results are matched to names by position, so both lists must keep the same order.
  const [travel, symptoms, exposures, actions, suspected] = await Promise.all([
    read(STORES.SECONDARY_TRAVEL_COUNTRIES),
    read(STORES.SECONDARY_SYMPTOMS),
    read(STORES.SECONDARY_EXPOSURES),
    read(STORES.SECONDARY_ACTIONS),
    read(STORES.SECONDARY_SUSPECTED_DISEASES),
  ])
  // The first suspect is the leading one, so the order is restored from the stored rank and not
  // left to the index.
  suspected.sort((a, b) => a.rank_order - b.rank_order)
  return { travel, symptoms: withFever(symptoms), exposures, actions, suspected }
}

const isLowFever = ({ symptom_code, is_present }: SecondarySymptom) =>
  symptom_code === 'low_grade_fever' && isFlagSet(is_present)

/** Earlier releases told a low fever from a fever. */
function withFever(symptoms: SecondarySymptom[]) {
  const low = symptoms.find(isLowFever)
  if (!low) return symptoms
  // A stored fever row gives way to the low fever, or the code would appear twice: low fever
  // present, fever absent and cough become cough and fever present.
  const others = symptoms.filter(row => row !== low && row.symptom_code !== 'fever')
  return [...others, { ...low, symptom_code: 'fever' }]
}

/** Each list that is given takes the place of the case's stored rows of that kind. */
export async function replaceCaseRows(
  tx: Transaction<RowStore>,
  caseUuid: string,
  { travel, symptoms, exposures, actions, suspected }: Partial<CaseRows>,
) {
  // The case id and status come after the spread, so they win over values that a row read from
  // storage still carries.
  const owned = <Row>(rows: Row[]) =>
    rows.map(row => ({
      ...row,
      secondary_screening_id: caseUuid,
      sync_status: 'UNSYNCED' as const,
    }))
  // A list left undefined is skipped and its stored rows stay. An empty array is truthy, so it
  // still replaces them, with nothing.
  await Promise.all([
    travel &&
      tx.replaceByIndex(STORES.SECONDARY_TRAVEL_COUNTRIES, BY_CASE, caseUuid, owned(travel)),
    symptoms && tx.replaceByIndex(STORES.SECONDARY_SYMPTOMS, BY_CASE, caseUuid, owned(symptoms)),
    exposures && tx.replaceByIndex(STORES.SECONDARY_EXPOSURES, BY_CASE, caseUuid, owned(exposures)),
    actions && tx.replaceByIndex(STORES.SECONDARY_ACTIONS, BY_CASE, caseUuid, owned(actions)),
    suspected &&
      tx.replaceByIndex(STORES.SECONDARY_SUSPECTED_DISEASES, BY_CASE, caseUuid, owned(suspected)),
  ])
}
