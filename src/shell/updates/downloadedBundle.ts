import type { BundleInfo } from '@capgo/capacitor-updater'
import { BUILTIN, ota } from './otaState'
import type { Updater } from './updaterPlugin'
import { compareVersions } from './versions'

/**
 * The bundle on the phone that an update would switch to. The updater keeps earlier bundles, too:
 * one of them counts only when the update service offers it again.
 */
function pickUpdate(bundles: BundleInfo[]): BundleInfo | undefined {
  const running = ota.currentBundle?.version ?? BUILTIN
  const offered = ota.latestKnown?.version
  const updates = bundles
    .filter(({ id, version }) => version && ![id, version].includes(BUILTIN) && version !== running)
    .filter(({ status }) => status === 'success' || status === 'pending')
    .filter(({ version }) => version === offered || compareVersions(version, running) >= 0)
    .sort((a, b) => compareVersions(b.version, a.version))
  return updates.find(({ version }) => version === offered) ?? updates[0]
}

/** The waiting bundle, without its id when the updater cannot list them; null when none waits. */
export async function findUpdate(updater: Updater): Promise<{ id?: string } | null> {
  try {
    const { bundles } = await updater.list()
    return pickUpdate(bundles) ?? null
  } catch {
    return ota.isDownloaded ? {} : null
  }
}
