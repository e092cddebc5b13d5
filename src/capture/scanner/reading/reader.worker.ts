/// <reference lib="webworker" />
import { OPERATIONS, PREPARATIONS } from './operations'
import type { Picture } from './surface'

declare const self: DedicatedWorkerGlobalScope

export type Role = keyof typeof PREPARATIONS
export type OperationName = keyof typeof OPERATIONS
export type RequestOf<Name extends OperationName> = Parameters<(typeof OPERATIONS)[Name]>[1]
export type AnswerOf<Name extends OperationName> = Awaited<ReturnType<(typeof OPERATIONS)[Name]>>

export interface Job<Name extends OperationName = OperationName> {
  name: Name
  picture: ImageBitmap | Blob
  request: RequestOf<Name>
}

export type Reply<Name extends OperationName> = { answer: AnswerOf<Name> } | { failure: string }

const operations: {
  [Name in OperationName]: (picture: Picture, request: RequestOf<Name>) => Promise<AnswerOf<Name>>
} = OPERATIONS

async function work<Name extends OperationName>(job: Job<Name>): Promise<Reply<Name>> {
  let bitmap: ImageBitmap | undefined
  try {
    bitmap = job.picture instanceof Blob ? await createImageBitmap(job.picture) : job.picture
    return { answer: await operations[job.name](bitmap, job.request) }
  } catch (error) {
    return { failure: error instanceof Error ? error.message : String(error) }
  } finally {
    bitmap?.close()
  }
}

/** One job after another, so that each file is loaded once. */
let queue: Promise<unknown> = Promise.resolve()

self.onmessage = ({ data, ports: [port] }: MessageEvent<Job | Role>) => {
  queue = queue.then(async () => {
    // What cannot be loaded now is tried again by the job that needs it, which tells of a failure.
    if (typeof data === 'string') await PREPARATIONS[data]().catch(() => {})
    else port?.postMessage(await work(data))
  })
}
