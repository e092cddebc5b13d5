import { useRouter } from 'vue-router'

/** Opens another screen. The focus must not stay behind on the one that is then hidden. */
export function useLeave() {
  const router = useRouter()
  return (path: string, { replace = false } = {}) => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    void router.push({ path, replace })
  }
}
