/** What the server does wrong on purpose; every field may stand alone or beside the others. */
export interface Fault {
  status?: number
  body?: unknown
  headers?: Record<string, string>
  /** Waits this long before it answers. */
  delayMs?: number
  /** Breaks the connection without taking the request. */
  drop?: boolean
  /** Takes the request and breaks the connection before the answer. */
  loseAnswer?: boolean
  /** Takes the request at once, but its answer is on its way for this long, lost ones too. */
  answerMs?: number
}

/** A fault, or what makes one for each request. */
export type FaultSource = Fault | (() => Fault)

/** A line on which each answer takes `from` to `to` ms, and a share of them gets lost. */
export function slowLine(random: () => number, [from, to]: [number, number], lostShare = 0) {
  return (): Fault => ({
    answerMs: from + random() * (to - from),
    loseAnswer: random() < lostShare,
  })
}

interface PlannedFault {
  path: string
  fault: FaultSource
  times: number
}

/** Faults planned for the next requests whose path begins with a text. */
class FaultPlan {
  private planned: PlannedFault[] = []

  add(path: string, fault: FaultSource, times: number) {
    this.planned.push({ path, fault, times })
  }

  clear() {
    this.planned = []
  }

  take(path: string): Fault | undefined {
    const next = this.planned.find(({ path: begin, times }) => times > 0 && path.startsWith(begin))
    if (!next) return undefined
    next.times -= 1
    return typeof next.fault === 'function' ? next.fault() : next.fault
  }
}

export function waitFor(milliseconds: number) {
  return new Promise<void>(resolve => setTimeout(resolve, milliseconds))
}

export interface SeenRequest {
  method: string
  /** Below the base path, with its query. */
  path: string
  body: unknown
}

export interface FaultyServer {
  /** Rejects like a broken connection when a fault says so. */
  fetch(request: Request): Promise<Response>
  /** Every request that arrived, faults included, in order. */
  requests: SeenRequest[]
  /** Plans a fault for the next requests whose path begins with `path`, such as "/alerts". */
  fail(path: string, fault: FaultSource, times?: number): void
  /** Forgets the planned faults. */
  recover(): void
}

function readBody(text: string): unknown {
  try {
    return text ? JSON.parse(text) : null
  } catch {
    return text
  }
}

/** Puts a record of requests and a plan of faults in front of a server's answers. */
export function withFaults(
  basePath: string,
  answer: (request: Request) => Response | Promise<Response>,
): FaultyServer {
  const faults = new FaultPlan()
  const requests: SeenRequest[] = []

  async function fetch(request: Request): Promise<Response> {
    const { pathname, search } = new URL(request.url)
    const path = pathname.slice(basePath.length) + search
    const body = readBody(await request.clone().text())
    requests.push({ method: request.method, path, body })

    const fault = faults.take(path)
    if (fault?.delayMs) await waitFor(fault.delayMs)
    if (fault?.drop) throw new TypeError('Failed to fetch')
    if (fault?.status) {
      return Response.json(fault.body ?? { success: false, message: `Fault ${fault.status}` }, {
        status: fault.status,
        headers: fault.headers,
      })
    }
    const response = await answer(request)
    if (fault?.answerMs) await waitFor(fault.answerMs)
    response.headers.set('Date', new Date().toUTCString())
    if (fault?.loseAnswer) throw new TypeError('Failed to fetch')
    return response
  }

  return {
    fetch,
    requests,
    fail: (path, fault, times = 1) => faults.add(path, fault, times),
    recover: () => faults.clear(),
  }
}
