import { onScopeDispose, type Ref, shallowRef } from 'vue'
import { onAppEvent } from '@/records/appEvents'
import { BUILTIN_POE_BUNDLE, type PoeBundle } from './poeBundle'

const bundleInUse = () => globalThis.POE_MAIN ?? BUILTIN_POE_BUNDLE

/** The points of entry in use; follows the server's updates as long as the calling scope lives. */
export function usePoeBundle(): Readonly<Ref<PoeBundle>> {
  const bundle = shallowRef(bundleInUse())
  onScopeDispose(
    onAppEvent('poe-main-updated', () => {
      bundle.value = bundleInUse()
    }),
  )
  return bundle
}
