import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { decodeBarcode } from '@/recognition/barcodes/decodeBarcode'
import { bcbpLeg, boardingPassText } from '@/recognition/barcodes/testPayloads'
import type { AuthSession } from '@/records/access/session'
import { startPhone } from '@/records/sync/testing'
import { actAs } from '@/shell/testing'
import { toScreeningIntake } from './documents/screeningIntake'
import { createCapture } from './useCaptureView'

export const POE = 'Northgate Land Post'

export type Desk = Awaited<ReturnType<typeof openDesk>>

/** The capture view as the application mounts it, on the phone and the server that are there. */
export async function openView(address = '/PrimaryScreening') {
  const component = { template: '<div />' }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/:path(.*)', component }],
  })
  await router.push(address)
  const scope = effectScope()
  const capture = scope.run(() => createCapture(router))
  if (!capture) throw new Error('The capture was not made')
  await capture.lifecycle.mount()
  const close = () => {
    capture.lifecycle.leave()
    scope.stop()
  }
  return { ...capture, router, close }
}

/** A screener at the desk of a new phone, with the stand-in server behind it. */
export async function openDesk(user?: Partial<AuthSession>) {
  sessionStorage.clear()
  const server = startPhone()
  actAs(user)
  return { ...(await openView()), server }
}

/** Fills in an arriving traveller who lacks nothing. */
export function fillTraveller(desk: Pick<Desk, 'state' | 'chooseDirection'>, name = 'ANNA BELL') {
  desk.chooseDirection('ENTRY')
  Object.assign(desk.state.form, { name, gender: 'FEMALE' })
  Object.assign(desk.state.journey, {
    origin: 'TZ',
    visitedNone: true,
    conveyanceType: 'FOOT',
    noContact: true,
    address: 'Hill Road 5',
  })
}

/** What the scanner hands over for a boarding pass of these flights. */
export function boardingPass(...legs: Parameters<typeof bcbpLeg>[0][]) {
  const rawValue = boardingPassText(legs.map(bcbpLeg))
  const intake = toScreeningIntake(decodeBarcode({ format: 'PDF417', rawValue }))
  if (!intake.ok || intake.kind !== 'bcbp') throw new Error('No boarding pass')
  return intake.payload
}
