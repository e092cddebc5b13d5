import { buildSettings } from '@/buildSettings'
import { setPoeClock } from '@/recognition/poeClock'
import { getServerSkewMs } from '@/records/time/clock'
import { capEmbedding } from './settings/captureApp'
import { initEmbeddedCapture } from './settings/captureSettings'

/** Sets the engine up to serve a form, and lets the readers judge dates by the post's own clock. */
export function embedCapture() {
  capEmbedding.embedded = true
  capEmbedding.settingsKey = 'qv_folioscan_scan_v1'
  setPoeClock({ timeZone: buildSettings.timeZone, offsetMs: getServerSkewMs })
  initEmbeddedCapture(buildSettings.tenant)
}
