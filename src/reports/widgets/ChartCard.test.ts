/*
 * Tests what the explanation sheet of a chart card shows for a full and for an empty explanation.
 * `explain` mounts a card on a page of its own, opens the sheet and waits for a heading, so the
 * tests can read the sheet at once.
 */
import { IonPage } from '@ionic/vue'
import { expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { startPhone } from '@/records/sync/testing'
import { appears, openScreen, press, shown } from '@/shell/testing'
import ChartCard from './ChartCard.vue'
import type { Explanation } from './explanation'

async function explain(explanation: Explanation) {
  startPhone()
  const card = () => h(ChartCard, { title: 'Funnel', explanation })
  // Ionic's router outlet expects each view to have an `IonPage` at its root.
  const component = defineComponent(() => () => h(IonPage, card))
  await openScreen('/', 'screener', [{ path: '/', component }])
  await press('Explain Funnel')
  await vi.waitFor(() => expect(shown('h3')).not.toEqual([]))
}

test('the sheet leaves out what the card does not say', async () => {
  await explain({})
  expect(shown('h3')).toEqual(['Underlying data 0 rows'])
  await appears('No rows in the current filter scope.')
})

test('rows may be lists or records, and a missing cell is a dash', async () => {
  await explain({
    how: 'From the top.',
    columns: ['Stage', 'Count', '% of opened'],
    rows: [{ Count: 5, Stage: 'Opened' }, ['Closed', 0, '0%']],
    source: 'Cases',
  })
  expect(shown('h3')).toEqual(['How to read it', 'Underlying data 2 rows'])
  // Records are read by column name, so `Count` before `Stage` still gives "Opened 5", and the
  // absent third column a dash. Lists go by position, and a 0 stays a 0.
  expect(shown('tbody tr')).toEqual(['Opened 5 —', 'Closed 0 0%'])
  expect(shown('dl')).toEqual(['Source Cases'])
})
