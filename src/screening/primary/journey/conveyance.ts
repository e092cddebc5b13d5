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

export declare function findConveyance(type: unknown): Conveyance | undefined
export declare function conveyanceFromPoeType(
  poeType: string | null | undefined,
): ConveyanceType | ''
export declare function normalizeConveyanceId(type: unknown, text: string): string
export declare function flightNumberHint(type: unknown, text: string): string
