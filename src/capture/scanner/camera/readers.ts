import type { AnswerOf, Job, OperationName, Reply, RequestOf, Role } from '../reading/reader.worker'

/** Travellers follow one another, so a worker stays for the next; then its memory is freed. */
const IDLE_MS = 5 * 60_000

/** A worker that is started when it is needed, also after one that has crashed. */
function createReader(role: Role) {
  let worker: Worker | undefined
  let idleTimer: ReturnType<typeof setTimeout> | undefined
  const waiting = new Set<(error: Error) => void>()

  function end() {
    worker?.terminate()
    worker = undefined
    for (const reject of waiting) reject(new Error('camera-reader-unavailable'))
    waiting.clear()
  }

  function prepare() {
    clearTimeout(idleTimer)
    idleTimer = setTimeout(end, IDLE_MS)
    if (worker) return worker
    worker = new Worker(new URL('../reading/reader.worker.ts', import.meta.url), { type: 'module' })
    worker.onerror = end
    worker.postMessage(role)
    return worker
  }

  /** A bitmap is handed over, and closed there. */
  function ask<Name extends OperationName>(
    name: Name,
    picture: ImageBitmap | Blob,
    request: RequestOf<Name>,
  ) {
    return new Promise<AnswerOf<Name>>((resolve, reject) => {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = ({ data }: MessageEvent<Reply<Name>>) => {
        waiting.delete(reject)
        port1.close()
        if ('answer' in data) resolve(data.answer)
        else reject(new Error(data.failure))
      }
      const job: Job<Name> = { name, picture, request }
      prepare().postMessage(job, picture instanceof Blob ? [port2] : [port2, picture])
      waiting.add(reject)
    })
  }

  return { prepare, ask }
}

export const frameReader = createReader('frames')

/** Print takes ten times as long as all else: on one worker it would hold up outline and zone. */
export const textReader = createReader('text')
