import type { Page } from 'playwright-core'
import { goTo } from '../app'
import { caseDesk } from './caseDesk'

/**
 * One officer refers, examines and files a traveller, up to the alert and back to the queue.
 * `onStep` looks at each step of the form once it is filled in.
 */
export async function fileBleedingTraveller(page: Page, name: string, onStep = async () => {}) {
  const desk = caseDesk(page)
  const { choice, read, press, atStep } = desk
  await goTo(page, '/PrimaryScreening')
  await choice('→ Entry').click()
  await desk.enterTraveller(name, 'Male')
  await desk.referBleeding('tanz')
  await desk
    .button(/secondary/i)
    .first()
    .click()

  await read('Traveler Identity')
  await page.getByLabel('Age (years) or Year of Birth').fill('41')
  await desk.pickCountry('Nationality', 'Tanzania')
  await onStep()
  await press('Save & continue')
  await atStep(2)
  await press('Vomiting')
  await onStep()
  await press('Next')
  await desk.answer(/dead body/, 'Yes')
  await onStep()
  await press('Analyse →')
  await read('VHF protocol — full PPE and isolation')
  await onStep()
  await desk.button('Review complete — Disposition →').last().click()
  await read('Alert Auto-Triggered')
  await onStep()
  await desk.isolateAndFile()
  await press('Back to queue')
  await page.waitForURL('**/#/NotificationsCenter')
}
