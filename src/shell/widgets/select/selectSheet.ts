import { nextTick, shallowReactive } from 'vue'
import type { SelectSheetOption } from './options'

interface SelectSheetRequest {
  title: string
  options: SelectSheetOption[]
  selectedIndex: number
  /** The element that asks: a sheet for a field in a modal is drawn inside that modal. */
  anchor: Element | null
}

/** The one sheet that the whole application shares; `SelectSheetHost` draws it. */
export const selectSheetState = shallowReactive({
  open: false,
  title: '',
  options: [] as SelectSheetOption[],
  selectedIndex: -1,
  anchor: null as Element | null,
  teleportTo: 'body' as SheetPlace,
})

export type SheetPlace = 'body' | Element

let settle: ((index: number | null) => void) | null = null

export function placeOfSheet(anchor: Element | null): SheetPlace {
  return anchor?.closest('ion-modal') ?? 'body'
}

export const isSelectSheetOpen = () => selectSheetState.open

/** Lets the user pick one option; gives its index, or null when the sheet was dismissed. */
export async function openSelectSheet(request: SelectSheetRequest): Promise<number | null> {
  while (selectSheetState.open) {
    closeSelectSheet(null)
    await nextTick()
  }
  Object.assign(selectSheetState, request, {
    teleportTo: placeOfSheet(request.anchor),
    open: true,
  })
  return new Promise(resolve => {
    settle = resolve
  })
}

export function closeSelectSheet(index: number | null) {
  selectSheetState.open = false
  settle?.(index)
  settle = null
}
