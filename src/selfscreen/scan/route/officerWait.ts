import { promiseTimeout } from '@vueuse/core'
import { APP_CONFIG } from '@/records/appConfig'
import type { PassRouteResponse } from './routeCalls'

/** Then the officer goes on without an answer. */
export const OFFICER_WAIT_MS = APP_CONFIG.SYNC_TIMEOUT_MS

type Answering = Promise<PassRouteResponse>

/** Null when nothing has come while the officer waits. */
export async function answerInTime(answering: Answering) {
  const answer = await Promise.race([answering, promiseTimeout(OFFICER_WAIT_MS).then(() => null)])
  return answer?.failure ? null : answer
}

/** The first that comes; a failure only when there is none. */
export function firstAnswer(first: Answering, second: Answering): Answering {
  return new Promise(resolve => {
    const take = (answer: PassRouteResponse) => {
      if (!answer.failure) resolve(answer)
    }
    void Promise.all([first.then(take), second.then(take)]).then(() => resolve(second))
  })
}
