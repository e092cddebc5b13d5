import axe from 'axe-core'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

declare global {
  interface Window {
    axe?: typeof axe
  }
}

/**
 * The serious and critical findings in what the page shows now. `excused` names the rules that
 * a fixed wording of the screen cannot meet.
 */
export async function seriousFindings(page: Page, excused: string[] = []) {
  if (!(await page.evaluate(() => Boolean(window.axe)))) await page.evaluate(axe.source)
  const violations = await page.evaluate(async () => {
    // Colours are measured, so whatever fades in must have arrived.
    const finite = document
      .getAnimations()
      .filter(({ effect }) => Number.isFinite(effect?.getComputedTiming().endTime))
    for (const animation of finite) animation.finish()
    const rules = { 'label-content-name-mismatch': { enabled: true } }
    const results = await window.axe?.run(document, { rules, resultTypes: ['violations'] })
    return results?.violations ?? []
  })
  return violations
    .filter(({ id, impact }) => /serious|critical/.test(impact ?? '') && !excused.includes(id))
    .flatMap(({ id, nodes }) => nodes.map(node => `${id} at ${node.html}: ${node.failureSummary}`))
}

export async function expectAccessible(page: Page, excused: string[] = []) {
  expect(await seriousFindings(page, excused)).toEqual([])
}
