import { onScopeDispose } from 'vue'
import type { LadderDecoder } from '../../ladder/scanLadder'
import { extractPassToken } from '../../passText'

export type Ladder = ReturnType<typeof useLadder>

/** The screen's one decoder, loaded when it is first needed. After a failure the next call tries again. */
export function useLadder() {
  let attempt: Promise<LadderDecoder | null> | undefined
  let hasCode = false

  async function create() {
    const module = await import('../../ladder/scanLadder').catch(() => null)
    hasCode = module !== null
    const ladder = module?.ScanLadder.create({
      isSelfValidating: text => extractPassToken(text) !== null,
    })
    if (ladder && (await ladder.ready())) return ladder
    attempt = undefined
    return null
  }

  onScopeDispose(() => void attempt?.then(ladder => ladder?.destroy()))
  return { loadLadder: () => (attempt ??= create()), hasCode: () => hasCode }
}
