import { IonPage } from '@ionic/vue'
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, effectScope, h } from 'vue'
import { startPhone } from '@/records/sync/testing'
import { closeScreens, goTo, openScreen, pressBackKey } from '@/shell/testing'
import { useBackKey } from './useBackKey'
import { useLatest } from './useLatest'
import { usePoll } from './usePoll'
import { useView } from './useView'

/** Opens a page that has `setup` in a component deep inside it. */
function openPageWith(setup: () => void) {
  const part = defineComponent(() => {
    setup()
    return () => h('p')
  })
  const component = defineComponent(() => () => h(IonPage, () => h(part)))
  return openScreen('/here', 'screener', [{ path: '/here', component }])
}

function deferred() {
  let resolve = (_value: string) => {}
  const promise = new Promise<string>(done => (resolve = done))
  return { promise, resolve }
}

beforeEach(() => void startPhone())
afterEach(() => void vi.useRealTimers())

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
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const turns: ReturnType<typeof deferred>[] = []
  function work() {
    const turn = deferred()
    turns.push(turn)
    return turn.promise
  }
  await openPageWith(() => usePoll(work, 1000))

  await vi.advanceTimersByTimeAsync(3000)
  expect(turns).toHaveLength(1)
  turns[0]?.resolve('')
  await goTo('/elsewhere')
  await vi.advanceTimersByTimeAsync(3000)
  expect(turns).toHaveLength(1)
  await goTo('/here')
  await vi.advanceTimersByTimeAsync(1000)
  expect(turns).toHaveLength(2)
})

it('passes the back key on under a question and behind another screen', async () => {
  let presses = 0
  await openPageWith(() => useBackKey(150, () => (presses += 1)))
  await pressBackKey()
  const question = document.body.appendChild(document.createElement('ion-action-sheet'))
  await pressBackKey()
  question.remove()
  await goTo('/elsewhere')
  await pressBackKey()
  expect(presses).toBe(1)
})

it('applies only the newest answer, and none after the end', async () => {
  const scope = effectScope()
  const latest = scope.run(useLatest)
  const shown: string[] = []
  function ask() {
    const answer = deferred()
    void latest?.run(
      () => answer.promise,
      text => shown.push(text),
    )
    return answer
  }

  const [first, second] = [ask(), ask()]
  first.resolve('old')
  await flushPromises()
  expect(latest?.loading.value).toBe(true)
  second.resolve('new')
  await flushPromises()
  expect(latest?.loading.value).toBe(false)

  const late = ask()
  scope.stop()
  late.resolve('late')
  ask().resolve('later')
  await flushPromises()
  expect(shown).toEqual(['new'])
})
