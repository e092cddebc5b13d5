/*
 * Writes as many rows as asked straight into the application's IndexedDB, modelled on rows of the
 * practice server. The models are made on the test's side and handed over as an argument, since a
 * function given to evaluate reaches nothing outside the page. One transaction takes all rows,
 * linked by fresh uuids from screening to referral to case, and from there to symptom and alert.
 * The application must have made its database before, as it is opened here without an upgrade
 * step.
 */
import type { Page } from 'playwright-core'
import { createAppServer } from '../app-server/appServer'
import { isFiled } from '../app-server/rows/cases'
import { rowsOf } from '../app-server/state'
import { officer } from './page'

interface Amounts {
  screenings: number
  /** Each with its closed referral and a symptom. */
  cases: number
  alerts: number
  /** Feverish travellers whom nobody has examined yet. */
  waiting: number
}

/** The phone keeps the rows of a case in stores of their own. */
const withoutLists = (row: object) =>
  Object.fromEntries(Object.entries(row).filter(([, value]) => !Array.isArray(value)))

/** Rows of the practice post, so that the records have the size and variety of real ones. */
function practiceRows() {
  const { state } = createAppServer({ practice: true })
  // At most 300 models of a kind; put goes round them again when more rows are asked for.
  const ofPost = <Row extends { poe_code?: unknown }>(rows: Row[]) =>
    rows.filter(row => row.poe_code === officer.poe_code).slice(0, 300)
  return {
    screenings: ofPost(rowsOf(state, 'primary_screenings')),
    referrals: ofPost(rowsOf(state, 'notifications')),
    cases: ofPost(rowsOf(state, 'secondary_screenings')).filter(isFiled).map(withoutLists),
    alerts: ofPost(rowsOf(state, 'alerts')),
  }
}

/**
 * Puts the sent work of ten weeks into the device store, behind the application's back: what that has
 * counted already stays as it is until the next start. Gives the referrals of those who wait.
 */
export function fillPhone(page: Page, amounts: Amounts) {
  return page.evaluate(
    async ({ amounts, models }) => {
      const WEEKS_MS = 70 * 24 * 3_600_000
      const FIRST_ID = 1_000_000
      const db = await new Promise<IDBDatabase>(resolve => {
        const request = indexedDB.open('poe_offline_db')
        request.onsuccess = () => resolve(request.result)
      })
      const tx = db.transaction([...db.objectStoreNames], 'readwrite')

      // Writes row n out of `of` and gives its client_uuid for links. Age grows evenly with n: row
      // 0 is from now, row 1000 of 2000 is 35 days old. Later spreads win, so the model's own ids,
      // times and sync marks are replaced, and `fields` has the last word.
      function put(store: string, like: object[], n: number, of: number, fields: object) {
        const time = new Date(Date.now() - (n / of) * WEEKS_MS).toISOString()
        const at = time.slice(0, 19).replace('T', ' ')
        const client_uuid = crypto.randomUUID()
        const ids = { client_uuid, id: FIRST_ID + n, server_id: FIRST_ID + n }
        const times = { created_at: at, updated_at: at, captured_at: at, opened_at: at }
        const sent = { sync_status: 'SYNCED', record_version: 1, last_synced_record_version: 1 }
        const model = like[n % like.length]
        tx.objectStore(store).put({ ...model, ...ids, ...times, ...sent, ...fields })
        return client_uuid
      }

      const traveller = (n: number) => ({
        traveler_full_name: `Traveller ${n}`,
        travel_document_number: `A${FIRST_ID + n}`,
      })
      const screenings = Array.from({ length: amounts.screenings }, (_, n) =>
        put('primary_screenings', models.screenings, n, amounts.screenings, {
          ...traveller(n),
          traveller_key: `key-${n}`,
          record_status: 'COMPLETED',
        }),
      )
      for (let n = 0; n < amounts.cases; n += 1) {
        // Spreads the cases evenly over the screenings. With 2000 cases and 20,000 screenings,
        // case 3 belongs to screening 30, and both get the same age because 3 / 2000 equals 30 /
        // 20,000.
        const nth = Math.floor((n * amounts.screenings) / amounts.cases)
        const ofScreening = { ...traveller(nth), primary_screening_id: screenings[nth] }
        const notification_id = put('notifications', models.referrals, n, amounts.cases, {
          ...ofScreening,
          status: 'CLOSED',
        })
        const secondary_screening_id = put('secondary_screenings', models.cases, n, amounts.cases, {
          ...ofScreening,
          notification_id,
        })
        const ofCase = { secondary_screening_id, symptom_code: 'cough', is_present: 1 }
        put('secondary_symptoms', [{}], n, amounts.cases, ofCase)
        // The first cases get one alert each, so an amount above that of the cases adds none.
        if (n >= amounts.alerts) continue
        put('alerts', models.alerts, n, amounts.alerts, {
          ...traveller(nth),
          secondary_screening_id,
        })
      }
      const waiting = Array.from({ length: amounts.waiting }, (_, n) => {
        // Numbered from 2,000,000, apart from the screenings above, which count from 1,000,000.
        // These ids come in through `fields` and so replace those that put gives.
        const ids = { id: 2 * FIRST_ID + n, server_id: 2 * FIRST_ID + n }
        const ill = { ...traveller(n), ...ids, gender: 'FEMALE', temperature_value: 38.7 }
        // Reckoned against the number of screenings, their age stays small: with 20,000 of them,
        // the fifth who waits came about 20 minutes ago.
        const primary_screening_id = put('primary_screenings', [{}], n, amounts.screenings, {
          ...ill,
          quick_symptoms_json: '["bleeding"]',
        })
        return put('notifications', models.referrals, n, amounts.screenings, {
          ...ill,
          primary_screening_id,
          status: 'OPEN',
        })
      })
      // The single puts are not awaited; this event tells that all of them are stored. The
      // listener is in time, since nothing has been awaited since the transaction was opened.
      await new Promise(done => tx.addEventListener('complete', done))
      db.close()
      return waiting
    },
    { amounts, models: practiceRows() },
  )
}
