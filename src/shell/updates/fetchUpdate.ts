import type { LatestVersion } from '@capgo/capacitor-updater'
import { errorText } from '@/records/logger/errorText'
import { findUpdate } from './downloadedBundle'
import { ota, otaNow, remember } from './otaState'
import type { Updater } from './updaterPlugin'

let isFetching = false

/**
 * Has the updater fetch an offered bundle, unless it runs or waits already. The updater checks it
 * with the build's key before it hands it over here.
 */
export async function fetchUpdate(updater: Updater, offer: LatestVersion) {
  const { url = '', version, sessionKey, checksum } = offer
  // A download goes on when the page is loaded anew.
  if (isFetching || otaNow.isDownloading || version === ota.currentBundle?.version) return
  isFetching = true
  try {
    const waiting = await findUpdate(updater)
    remember({ isDownloaded: waiting !== null })
    if (waiting?.version === version) return
    await deleteRefused(updater)
    const { id } = await updater.download({ url, version, sessionKey, checksum })
    remember({ handedOverId: id, isDownloaded: true, lastResult: 'downloaded' })
  } catch (error) {
    console.debug('[ota] no bundle was handed over:', errorText(error))
    // An iPhone calls a download complete before it checks the signature.
    remember({ isDownloaded: (await findUpdate(updater)) !== null })
  } finally {
    isFetching = false
  }
}

/** An iPhone keeps what it has refused, and each further try would leave another copy. */
async function deleteRefused(updater: Updater) {
  const { bundles } = await updater.list().catch(() => ({ bundles: [] }))
  const refused = bundles.filter(
    ({ id, status }) => status === 'pending' && id !== ota.handedOverId,
  )
  await Promise.allSettled(refused.map(({ id }) => updater.delete({ id })))
}
