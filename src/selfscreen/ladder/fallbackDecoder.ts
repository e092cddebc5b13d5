/*
 * Reads frames in a worker while one runs, and otherwise on the main thread. `load` has to come
 * first: it starts the worker and also loads the reader here, so that a frame can be read again
 * when the worker is given up. Each question waits in `pending` under its number, until its reply
 * comes or `destroy` answers it with null.
 */
import { loadCodeReader, type Pixels } from '@/shell/plugins/codeReader'
import { type Decoded, type DecodeReply, type DecodeRequest, decodeQr, NO_DECODER } from './decoded'

/** Our own QR decoder: in a worker, and on the main thread once that has failed. It never throws. */
export function createFallbackDecoder(useWorker: boolean) {
  const pending = new Map<number, (decoded: Decoded | null) => void>()
  let worker: Worker | null = null
  let isBroken = false
  let isLoadedHere = false
  let seq = 0

  function destroy() {
    worker?.terminate()
    worker = null
    for (const answer of pending.values()) answer(null)
    pending.clear()
  }

  function giveUpWorker() {
    isBroken = true
    destroy()
  }

  function takeReply({ data: reply }: MessageEvent<DecodeReply>) {
    if ('error' in reply && reply.error === NO_DECODER) return giveUpWorker()
    // Any other error counts as a frame without a code, and the worker is kept.
    pending.get(reply.id)?.('text' in reply && reply.text !== null ? reply : null)
    pending.delete(reply.id)
  }

  function startWorker() {
    try {
      worker = new Worker(new URL('./decoder.worker.ts', import.meta.url), { type: 'module' })
      worker.onmessage = takeReply
      worker.onerror = giveUpWorker
    } catch {
      giveUpWorker()
    }
  }

  async function load() {
    if (useWorker) startWorker()
    const [loading] = await Promise.allSettled([loadCodeReader()])
    isLoadedHere = loading.status === 'fulfilled'
  }

  /** The worker gets a copy, so that the frame can still be read here. */
  function ask(asked: Worker, { data, width, height }: Pixels) {
    seq += 1
    const request: DecodeRequest = { id: seq, buf: data.slice().buffer, w: width, h: height }
    return new Promise<Decoded | null>(resolve => {
      asked.postMessage(request, [request.buf])
      // Entered after the post: if that throws, the promise rejects and no entry is left behind.
      pending.set(request.id, resolve)
    })
  }

  async function fallbackDecode(frame: Pixels) {
    try {
      if (worker) {
        const decoded = await ask(worker, frame)
        // Null from a working worker stands, as it does after a mere `destroy`. Only a worker that
        // was given up has its frame read again here.
        if (decoded || !isBroken) return decoded
      }
      return isLoadedHere ? await decodeQr(frame) : null
    } catch {
      return null // The next frame is only moments away.
    }
  }

  function name() {
    if (worker) return 'qr-worker'
    return isLoadedHere ? 'qr-main' : 'none'
  }

  return { load, fallbackDecode, name, destroy }
}
