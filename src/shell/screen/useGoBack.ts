import { useIonRouter } from '@ionic/vue'

/** Leads to the screen before; to the fallback when this one was opened by its address. */
export function useGoBack() {
  const router = useIonRouter()
  return (fallback: string) => (router.canGoBack() ? router.back() : router.replace(fallback))
}
