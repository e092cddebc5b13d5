/*
 * Runs the composables of a screen inside a real page and moves between two addresses, since most
 * of them depend on whether their page is shown. Time, visibility and network are set by hand, and
 * each test records what happened and compares the whole record at the end or step by step. Only
 * the test of the newest answer needs no page: an effect scope takes its place there.
 */
import { IonPage } from '@ionic/vue'
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, effectScope, h, watchEffect } from 'vue'
import { startPhone } from '@/records/sync/testing'
import { closeScreens, goTo, openScreen, pressBackKey, setOnline } from '@/shell/testing'
import { useBackKey } from './useBackKey'
import { useClock } from './useClock'
import { useFollowing } from './useFollowing'
import { useLatest } from './useLatest'
import { usePoll } from './usePoll'
import { useView } from './useView'

/** Opens a page that has `setup` in a component deep inside it. */
function openPageWith(setup: () => void) {
  // The composable runs in a child of the page and not in the routed component itself, so it has
  // to learn of the page's coming and going from below.
  const part = defineComponent(() => {
    setup()
    return () => h('p')
  })
  const component = defineComponent(() => () => h(IonPage, () => h(part)))
  return openScreen('/here', 'screener', [{ path: '/here', component }])
}

function deferred() {
  // The empty function only satisfies the compiler. A promise runs its executor at once, so
  // `resolve` is the real one before it is returned.
  let resolve = (_value: string) => {}
  const promise = new Promise<string>(done => (resolve = done))
  return { promise, resolve }
}

beforeEach(() => void startPhone())
afterEach(() => void vi.useRealTimers())

// The last `leave` comes from closing the screens while the page is shown, without a move to
// another address.
it('tells each coming and going once, and the end of a shown screen', async () => {
  const story: string[] = []
  await openPageWith(() =>
    useView({ enter: () => story.push('enter'), leave: () => story.push('leave') }),
  )
  expect(story).toEqual(['enter'])
  await goTo('/elsewhere')
  await goTo('/here')
  closeScreens()
  expect(story).toEqual(['enter', 'leave', 'enter', 'leave'])
})

it('polls only while shown, and never twice at once', async () => {
  // Only the interval functions are faked, so whatever waits by `setTimeout` goes on in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const turns: ReturnType<typeof deferred>[] = []
  function work() {
    const turn = deferred()
    turns.push(turn)
    return turn.promise
  }
  await openPageWith(() => usePoll(work, 1000))

  await vi.advanceTimersByTimeAsync(3000)
  // Three intervals have passed, but the first turn is still unanswered and holds back the others.
  expect(turns).toHaveLength(1)
  turns[0]?.resolve('')
  await goTo('/elsewhere')
  await vi.advanceTimersByTimeAsync(3000)
  // The turn is finished by now, so it is the hidden page alone that keeps the work from running.
  expect(turns).toHaveLength(1)
  await goTo('/here')
  await vi.advanceTimersByTimeAsync(1000)
  expect(turns).toHaveLength(2)
})

it('knows the time at once when the phone wakes, and at a return', async () => {
  // With only the date faked, the clock's own interval of a minute runs in real time and plays no
  // part in the result.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-05-04T08:00:00Z') })
  const hours: number[] = []
  await openPageWith(() => {
    const now = useClock(60_000)
    watchEffect(() => hours.push(new Date(now.value).getUTCHours()))
  })
  const visibility = vi.spyOn(document, 'visibilityState', 'get')
  for (const state of ['hidden', 'visible'] as const) {
    vi.setSystemTime(Date.now() + 5 * 3_600_000)
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
    await flushPromises()
  }
  await goTo('/elsewhere')
  vi.setSystemTime(Date.now() + 3_600_000)
  await goTo('/here')
  // Opened at 8. At 13 the phone goes dark and nothing is noted, at 18 it wakes, and the return to
  // the page comes at 19.
  expect(hours).toEqual([8, 18, 19])
})

it('follows what others change: at each return, network, waking and new day, and in between', async () => {
  vi.useFakeTimers({ now: new Date('2026-05-04T20:00:00Z') })
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible')
  function turnScreen(state: DocumentVisibilityState) {
    visibility.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const reloads: string[] = []
  await openPageWith(() => {
    // One follower keeps its default interval, the other has polling switched off by `everyMs: 0`.
    // The difference shows which reloads come from the interval and which from an event.
    useFollowing(() => reloads.push('polling'))
    useFollowing(() => reloads.push('called'), { everyMs: 0 })
  })
  // Empties the record after each check, so the numbers hold for one step only. The steps share
  // one clock and one page and have to stay in order.
  async function expectReloads(polling: number, called: number, happens: () => unknown = () => {}) {
    await happens()
    await flushPromises()
    const count = (kind: string) => reloads.filter(reload => reload === kind).length
    expect([count('polling'), count('called')]).toEqual([polling, called])
    reloads.length = 0
  }

  await expectReloads(1, 1)
  // The interval fires twice in this minute; the follower without polling stays still.
  await expectReloads(2, 0, () => vi.advanceTimersByTimeAsync(60_000))
  await expectReloads(0, 0, () => goTo('/elsewhere'))
  await expectReloads(0, 0, () => vi.advanceTimersByTimeAsync(60_000))
  await expectReloads(1, 1, () => goTo('/here'))
  await expectReloads(0, 0, () => turnScreen('hidden'))
  await expectReloads(0, 0, () => vi.advanceTimersByTimeAsync(60_000))
  await expectReloads(1, 1, () => turnScreen('visible'))
  await expectReloads(0, 0, () => setOnline(false))
  await expectReloads(0, 0, () => vi.advanceTimersByTimeAsync(60_000))
  // Four minutes have been spent so far, so this runs from about 20:04 to 22:04 UTC. The one
  // reload of each is that of the new day, which needs a time zone whose midnight falls in
  // between, such as UTC+3. Polling still rests without a network.
  await expectReloads(1, 1, () => vi.advanceTimersByTimeAsync(2 * 3_600_000))
  await expectReloads(1, 1, () => setOnline(true))
})

it('passes the back key on under a question and behind another screen', async () => {
  let presses = 0
  await openPageWith(() => useBackKey(150, () => (presses += 1)))
  await pressBackKey()
  // The bare element is enough: a question counts as open while it is in the document.
  const question = document.body.appendChild(document.createElement('ion-action-sheet'))
  await pressBackKey()
  question.remove()
  await goTo('/elsewhere')
  await pressBackKey()
  expect(presses).toBe(1)
})

it('applies only the newest answer, and none after the end', async () => {
  const scope = effectScope()
  // `run` gives back what the function returns, or `undefined` for a stopped scope, hence the `?.`
  // further down.
  const latest = scope.run(useLatest)
  const shown: string[] = []
  function ask(options = {}) {
    const answer = deferred()
    void latest?.run(
      () => answer.promise,
      text => shown.push(text),
      options,
    )
    return answer
  }

  const [first, second] = [ask(), ask()]
  first.resolve('old')
  await flushPromises()
  // The old answer is dropped and must not end the loading either, as the newer question is still
  // open.
  expect(latest?.loading.value).toBe(true)
  second.resolve('new')
  await flushPromises()
  expect(latest?.loading.value).toBe(false)

  ask({ silent: true }).resolve('unasked')
  // Looked at before the answer is applied: a silent question never shows as loading.
  expect(latest?.loading.value).toBe(false)
  await flushPromises()
  ask()
  const taken = ask({ silent: true })
  // The silent question replaces one that the user is waiting for. Loading therefore stays on
  // until the silent answer arrives, and the replaced question is never answered.
  expect(latest?.loading.value).toBe(true)
  taken.resolve('awaited')
  await flushPromises()

  const late = ask()
  // Stopping the scope shuts out both the answer still under way and a question asked afterwards.
  scope.stop()
  late.resolve('late')
  ask().resolve('later')
  await flushPromises()
  expect(shown).toEqual(['new', 'unasked', 'awaited'])
})
