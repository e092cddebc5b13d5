export type ConveyanceType = 'AIR' | 'LAND' | 'FOOT' | 'SEA'

export interface Conveyance {
  value: ConveyanceType
  label: string
  /** What its identifier is called; null for one without. */
  idLabel: string | null
  idPlaceholder: string
  needsId: boolean
}

/** In the order of the choice buttons. */
export const CONVEYANCE_TYPES: readonly Conveyance[] = [
  {
    value: 'AIR',
    label: 'Flight',
    idLabel: 'Flight number',
    idPlaceholder: 'KQ 706',
    needsId: true,
  },
  {
    value: 'LAND',
    label: 'Vehicle',
    idLabel: 'Vehicle number',
    idPlaceholder: 'BAH 1234',
    needsId: true,
  },
  { value: 'FOOT', label: 'On foot', idLabel: null, idPlaceholder: '', needsId: false },
  {
    value: 'SEA',
    label: 'Boat',
    idLabel: 'Boat name or number',
    idPlaceholder: '',
    needsId: false,
  },
]

export function findConveyance(type: unknown): Conveyance | undefined {
  return CONVEYANCE_TYPES.find(({ value }) => value === type)
}

/** The first that fits counts: an airport is no port, and an island is not reached by land. */
const POE_TYPE_WORDS: [RegExp, ConveyanceType][] = [
  [/air/i, 'AIR'],
  [/port|lake|harbou?r|water|island/i, 'SEA'],
  [/land|border|road|rail/i, 'LAND'],
]

/** How travellers usually arrive at a kind of point of entry; empty when that cannot be told. */
export function conveyanceFromPoeType(poeType: string | null | undefined): ConveyanceType | '' {
  return POE_TYPE_WORDS.find(([words]) => words.test(poeType ?? ''))?.[1] ?? ''
}

const AIRLINE = '[A-Z][A-Z0-9]|[0-9][A-Z]|[A-Z]{3}'
const FLIGHT_NUMBER = new RegExp(`^(${AIRLINE}) ?0*([0-9]{1,4}[A-Z]?)$`)
const TIDY_FLIGHT_NUMBER = new RegExp(`^(?:${AIRLINE}) [0-9]{1,4}[A-Z]?$`)
const VEHICLE_NUMBER = /^([A-Z]{2,3}) ?([0-9]{2,5})([A-Z]{0,2})$/

const MAX_ID_LENGTH = 80

/** One way of writing the identifier of a flight, vehicle or boat: "kq0706" as "KQ 706". */
export function normalizeConveyanceId(type: unknown, text: string): string {
  const id = text
    .toUpperCase()
    .replace(/[^A-Z0-9]+/g, ' ')
    .trim()
    .slice(0, MAX_ID_LENGTH)
  if (type === 'AIR') return id.replace(FLIGHT_NUMBER, '$1 $2')
  if (type === 'LAND') return id.replace(VEHICLE_NUMBER, '$1 $2 $3').trim()
  return id
}

export function flightNumberHint(type: unknown, text: string): string {
  const id = type === 'AIR' ? normalizeConveyanceId(type, text) : ''
  return !id || TIDY_FLIGHT_NUMBER.test(id) ? '' : 'A flight number looks like KQ 706 — check it'
}
