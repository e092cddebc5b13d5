import { useLatest } from '@/shell/screen/useLatest'

/** The list of a tab, of which only the newest read shows its rows. */
export function useTabList(name: string) {
  const asked = useLatest()
  const followed = useLatest()

  async function read<T>(
    { run }: typeof asked,
    load: () => Promise<T>,
    show: (rows: T) => unknown,
  ) {
    await run(load, show).catch(error => console.error(`[PS] ${name}`, error))
  }

  return {
    loading: asked.loading,
    /** Another list, for which `loading` stands in until it is there. */
    replace<T>(load: () => Promise<T>, show: (rows: T) => unknown) {
      followed.cancel()
      return read(asked, load, show)
    },
    /** The same list after a change in the store; its rows stay on the screen meanwhile. */
    renew<T>(load: () => Promise<T>, show: (rows: T) => unknown) {
      return read(asked.loading.value ? asked : followed, load, show)
    },
  }
}
