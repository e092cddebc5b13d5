/// <reference lib="webworker" />
import { errorText } from '@/records/logger/errorText'
import { loadCodeReader } from '@/shell/plugins/codeReader'
import { type DecodeReply, type DecodeRequest, decodeQr, NO_DECODER } from './decoded'

declare const self: DedicatedWorkerGlobalScope

/**
 * Loaded once, as the worker starts; frames that come sooner wait for it. A failed load resolves
 * to false, so that it can be told in a reply.
 */
const isUsable = loadCodeReader().then(
  () => true,
  () => false,
)

async function replyTo({ id, buf, w, h }: DecodeRequest): Promise<DecodeReply> {
  if (!(await isUsable)) return { id, error: NO_DECODER }
  try {
    const decoded = await decodeQr({ data: new Uint8ClampedArray(buf), width: w, height: h })
    return { id, ...(decoded ?? { text: null, loc: null }) }
  } catch (error) {
    // Keeps the id, since the asker's promise waits under that number.
    return { id, error: errorText(error) }
  }
}

self.onmessage = async ({ data }: MessageEvent<DecodeRequest>) => {
  self.postMessage(await replyTo(data))
}
