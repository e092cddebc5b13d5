import { readonly, ref } from 'vue'

const TICK_MS = 60_000

const now = ref(Date.now())
let cards = 0
let timer: ReturnType<typeof setInterval> | undefined

/** The one "now" of all cards, in epoch milliseconds. */
export const cardNow = readonly(now)

function tick() {
  now.value = Date.now()
}

/** Keeps the clock going until the result is called. It stands still while no card is shown. */
export function retainCardClock() {
  cards += 1
  if (cards === 1) {
    tick()
    timer = setInterval(tick, TICK_MS)
  }
  return () => {
    cards -= 1
    if (cards === 0) clearInterval(timer)
  }
}
