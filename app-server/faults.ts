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
}

interface PlannedFault {
  path: string
  fault: Fault
  times: number
}

/** Faults planned for the next requests whose path begins with a text. */
export class FaultPlan {
  private planned: PlannedFault[] = []

  add(path: string, fault: Fault, times: number) {
    this.planned.push({ path, fault, times })
  }

  clear() {
    this.planned = []
  }

  take(path: string): Fault | undefined {
    const next = this.planned.find(({ path: begin, times }) => times > 0 && path.startsWith(begin))
    if (next) next.times -= 1
    return next?.fault
  }
}

export function waitFor(milliseconds: number) {
  return new Promise<void>(resolve => setTimeout(resolve, milliseconds))
}
