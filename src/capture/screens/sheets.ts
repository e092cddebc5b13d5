import { computed, onScopeDispose, ref } from 'vue'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { BACK_EVENT } from '../engine/events'

const shownSheets = ref(0)

export const isSheetShown = computed(() => shownSheets.value > 0)

/** While the calling component lives, the back key ends it and leaves the scanner open. */
export function useSheet(onBack: () => void) {
  shownSheets.value += 1
  onScopeDispose(() => (shownSheets.value -= 1))
  useAppEvent(BACK_EVENT, onBack)
}
