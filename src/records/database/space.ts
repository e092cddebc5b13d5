import { readonly, ref } from 'vue'

const LOOK_AGAIN_MS = 30_000

const space = ref<'enough' | 'full' | 'regained'>('enough')

/** `full` from a write that was refused for want of space until some has been found. */
export const phoneSpace = readonly(space)

let timer: ReturnType<typeof setTimeout> | undefined

/** From now on `findSpace`, which fails while there is none, is run every so often. */
export function noteFull(findSpace: () => Promise<void>) {
  space.value = 'full'
  if (timer !== undefined) return
  timer = setTimeout(async () => {
    timer = undefined
    try {
      await findSpace()
      space.value = 'regained'
    } catch {
      noteFull(findSpace)
    }
  }, LOOK_AGAIN_MS)
}

/** The officer has read that there is space again. */
export function endRegained() {
  if (space.value === 'regained') space.value = 'enough'
}
