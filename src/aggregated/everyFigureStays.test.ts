/*
 * Walks at random between the hub and the form, typing figures into weekly reports, and then
 * compares the stored drafts with what was typed. The officer keeps its own account of each figure
 * and its week while the screens save, move and reopen drafts. One random stream runs through all
 * the orders, so a seed repeats the whole walk. When an order fails, the error lists the steps
 * that led there.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { type Random, randomFrom } from '@/records/testingRandom'
import { appears, find, openScreen, press, type } from '@/shell/testing'
import { FORM_PATH, HISTORY_PATH, HUB_PATH } from './paths'
import { publishTemplate, startReporting, storedDrafts, valueIn } from './testing'

/** Another or a longer walk: `SEED=7 ORDERS=1000 npx vitest run everyFigureStays`. */
const SEED = Number(process.env.SEED ?? 1)
const ORDERS = Number(process.env.ORDERS ?? 8)

const WEEKS = [
  { start: '2025-03-03', end: '2025-03-09', name: /^Mon 3 – Sun 9 Mar/ },
  { start: '2025-02-24', end: '2025-03-02', name: /^Mon 24 Feb – Sun 2 Mar/ },
  { start: '2025-02-17', end: '2025-02-23', name: /^Mon 17 – Sun 23 Feb/ },
] as const

afterEach(() => vi.useRealTimers())

/** The store answers in order: what was asked before has been read or written. */
async function settle() {
  await storedDrafts()
  await storedDrafts()
  await vi.advanceTimersByTimeAsync(20)
}

/** Reports now in the hub, now in the form, and never types the same figure twice. */
class Officer {
  readonly steps: string[] = []
  /** What was typed and not typed over, with its week: a figure of the form may move to another. */
  private readonly figures = new Map<number, string | null>()
  /**
   * Rises with every typing, so a figure identifies the typing it came from, and 0 is left to mean
   * an untouched field.
   */
  private lastFigure = 0
  private isInHub = false

  constructor(
    private readonly random: Random,
    private readonly formPath: string,
  ) {}

  async open(isInHub = this.random() < 0.5) {
    this.isInHub = isInHub
    this.steps.push(isInHub ? 'hub' : 'form')
    await openScreen(isInHub ? HUB_PATH : this.formPath, 'data')
    await vi.waitFor(() => expect(find(isInHub ? 'Change' : 'Next')).toBeDefined())
    await settle()
  }

  async report() {
    const week = WEEKS[Math.floor(this.random() * WEEKS.length)] ?? WEEKS[0]
    this.steps.push(week.start)
    if (this.isInHub) {
      await press('Change', week.name)
      await settle()
      // The week is passed along because a figure typed in the hub must stay in that week; the
      // form passes null.
      if (this.random() < 0.7) await this.type('Male', week.start)
      return
    }
    // The dates are only on the first step, and the form may have reopened on a later one.
    while (valueIn('From') === undefined) await press('Back')
    await type('From *', week.start)
    await this.hesitate()
    await type('To *', week.end)
    // Sometimes the dates are left changed without being taken by Next.
    if (this.random() < 0.3) return
    await press('Next')
    await appears('Enter the numbers for each field.')
    await this.type('Total male *', null)
  }

  private async type(field: string, week: string | null) {
    const before = Number(valueIn(field))
    this.lastFigure += 1
    const figure = this.lastFigure
    this.steps.push(`${before} → ${figure}`)
    // Typing over a hub figure in the form inherits its week: if 3 was typed in the hub for
    // 2025-03-03, the 4 that replaces it is expected there too. The lookup has to come before the
    // old figure is deleted.
    this.figures.set(figure, week ?? this.figures.get(before) ?? null)
    this.figures.delete(before)
    await type(field, String(figure))
    // Either no time passes or 700 ms, which outlasts the 600 ms after which the form saves by
    // itself.
    await this.hesitate()
  }

  /** Long enough for a draft to be saved, or not. */
  private hesitate = () => vi.advanceTimersByTimeAsync(this.random() < 0.5 ? 0 : 700)

  async expectFigures() {
    await openScreen(HISTORY_PATH, 'data')
    await settle()
    const stored = (await storedDrafts())
      .map(draft => [Number(draft.draft_values.total_male), draft.period_start.slice(0, 10)])
      .filter(([figure]) => figure !== 0)
    const weekOf = Object.fromEntries(stored)
    // A figure without a fixed week takes the week it was found in, so only its presence is
    // tested.
    const expected = [...this.figures].map(([figure, week]) => [figure, week ?? weekOf[figure]])
    expect(stored.sort()).toEqual(expected.sort())
  }
}

it(
  `keeps every typed figure, and those of the hub in their week (seed ${SEED})`,
  async () => {
    const random = randomFrom(SEED)
    for (let order = 0; order < ORDERS; order += 1) {
      const template = publishTemplate(startReporting(), 'Weekly')
      const officer = new Officer(random, `${FORM_PATH}/${template.id}`)
      try {
        await officer.open(true)
        for (let deed = 0; deed < 9; deed += 1) {
          await (random() < 0.35 ? officer.open() : officer.report())
        }
        await officer.expectFigures()
      } catch (error) {
        throw new Error(officer.steps.join(', '), { cause: error })
      }
    }
  },
  60_000 + ORDERS * 5000,
)
