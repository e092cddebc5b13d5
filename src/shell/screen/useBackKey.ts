import { useBackButton } from '@ionic/vue'
import { onScopeDispose } from 'vue'
import { lockScreen } from '@/shell/lock/appLock'
import { isSelectSheetOpen } from '@/shell/widgets/select/selectSheet'
import { useView } from './useView'

/** @english */
const OPEN_QUESTION = ':is(ion-alert, ion-action-sheet):not(.overlay-hidden)'

const isCovered = () =>
  lockScreen.open || isSelectSheetOpen() || document.querySelector(OPEN_QUESTION) !== null

/**
 * Takes the phone's back key while the screen is shown and no lock or question lies over it. The
 * highest priority hears it first: the kit's sheets have 100, its way back has 0. A handler with
 * nothing to do calls `passOn`.
 */
export function useBackKey(priority: number, handler: (passOn: () => void) => unknown) {
  const { isShown } = useView()
  const { unregister } = useBackButton(priority, passOn => {
    if (isShown.value && !isCovered()) void handler(passOn)
    else passOn()
  })
  onScopeDispose(unregister)
}
