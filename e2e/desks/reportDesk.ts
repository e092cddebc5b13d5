import type { Page } from 'playwright-core'
import { goTo } from '../app'
import { screeningDesk } from './screeningDesk'

/** Aggregated reports, worked by the words that an officer reads there. */
export function reportDesk(page: Page) {
  const desk = screeningDesk(page)
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name }).filter({ visible: true })
  const figure = (label: string) =>
    page.getByRole('spinbutton', { name: label, exact: true }).filter({ visible: true })

  /** Opens the hub; where several reports are published, on the one that is named. */
  async function openReport(name?: string) {
    await goTo(page, '/aggregated-data')
    if (name) await button(name).click()
    await desk.read(/^Report for /)
  }

  /** By the labels of the fields, in the hub or in the form. */
  async function enterFigures(figures: Record<string, number>) {
    for (const [label, value] of Object.entries(figures)) await figure(label).fill(String(value))
  }

  /** Submits the report that the hub shows. */
  async function submitReport() {
    await button(/^Submit report for /).click()
    await desk.read(/^Submitted for /)
  }

  /** From the hub into the form of four steps. */
  async function openForm() {
    await desk.press('Change', 'Report another period')
    await desk.read('Tell us what period this report covers.')
  }

  /** As the national administrator: a weekly template of the five totals. */
  async function publishTemplate(name: string) {
    await goTo(page, '/admin/aggregated-wizard')
    await desk.field('Report name').fill(name)
    await desk.press('Next')
    await button(/^Blank/).click()
    await desk.press('Next', 'Next', 'Next', 'Publish to all POEs')
    await desk.read('Published to all POEs')
  }

  return {
    ...desk,
    button,
    figure,
    openReport,
    enterFigures,
    submitReport,
    openForm,
    publishTemplate,
  }
}
