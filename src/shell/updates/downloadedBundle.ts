import type { BundleInfo } from '@capgo/capacitor-updater'
import { BUILTIN, ota } from './otaState'
import type { Updater } from './updaterPlugin'
import { compareVersions } from './versions'

/**
 * The bundle on the phone that an update would switch to. The updater keeps earlier bundles, too:
 * one of them counts only when the update service offers it again. One that has never run counts
 * once the updater has handed it over: an iPhone also lists those that it has refused.
 */
function pickUpdate(bundles: BundleInfo[]): BundleInfo | undefined {
  const running = ota.currentBundle?.version ?? BUILTIN
  const offered = ota.latestKnown?.version
  const updates = bundles
    .filter(({ id, version }) => version && ![id, version].includes(BUILTIN) && version !== running)
    .filter(({ id, status }) =>
      status === 'pending' ? id === ota.handedOverId : status === 'success',
    )
    .filter(({ version }) => version === offered || compareVersions(version, running) >= 0)
    .sort((a, b) => compareVersions(b.version, a.version))
  return updates.find(({ version }) => version === offered) ?? updates[0]
}

/** The waiting bundle, empty when the updater cannot list them; null when none waits. */
export async function findUpdate(updater: Updater): Promise<Partial<BundleInfo> | null> {
  try {
    const { bundles } = await updater.list()
    return pickUpdate(bundles) ?? null
  } catch {
    return ota.isDownloaded ? {} : null
  }
}
