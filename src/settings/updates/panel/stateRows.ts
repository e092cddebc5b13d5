/*
 * Turns the updater's state, the breaker and the last probe into rows for display, and sums up the
 * health in one badge. The summary rows are translated and worded for reading, while the raw rows
 * keep the code's own names, which also serve as keys when the state is copied as JSON. Nothing is
 * kept between calls: the updater is read afresh each time.
 */
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { BUILTIN } from '@/shell/updates/otaState'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { resultTone } from '../updateFacts'
import { updater } from '../updater'
import type { Breaker } from './circuitBreaker'
import type { OtaServerProbeResult } from './useServerProbe'

/**
 * A row still without its label, so that a helper can settle the value and its tone together.
 */
type Value = Omit<DetailRow, 'label'>

const good = (value: string): Value => ({ value, tone: 'success' })
const bad = (value: string): Value => ({ value, tone: 'danger' })
const dim = (value: string): Value => ({ value, tone: 'neutral' })
/**
 * A known value carries no `tone` key at all, and an empty text counts as unknown. The row for the
 * last result relies on this: its own tone, written first, survives a known value and is replaced
 * by neutral when there is none.
 */
const known = (value: string | null | undefined, otherwise: string): Value =>
  value ? { value } : dim(otherwise)

/**
 * `applied` is settled here and does not reach `resultTone`.
 */
const lastResultTone = () =>
  updater.lastResult === 'applied' ? 'success' : resultTone(updater.lastResult)

export function healthBadge(): { text: string; tone: Tone } {
  // The order decides: an error outranks a waiting update, and `downloaded` is asked before
  // `updateAvailable`, so that with both set the badge says the update is ready.
  if (updater.lastError || updater.lastResult === 'failed')
    return { text: t('error'), tone: 'danger' }
  if (updater.downloaded) return { text: t('update ready'), tone: 'warning' }
  if (updater.updateAvailable) return { text: t('update available'), tone: 'warning' }
  if (updater.pluginReady) return { text: t('healthy'), tone: 'success' }
  // Reached only while the plugin is not ready, which is a passing state on a native device and
  // the lasting one in a web preview.
  return { text: updater.isNative ? t('initialising') : t('web-only'), tone: 'neutral' }
}

/**
 * `countdown` is a ref inside a plain object and needs `.value`; `circuit` is reactive and does
 * not.
 */
function breakerValue({ circuit: { open, failures }, countdown }: Breaker) {
  return open
    ? bad(tf('OPEN — {failures} failures (resets in {n}s)', { failures, n: countdown.value }))
    : good(tf('Closed — {failures} failure(s)', { failures }))
}

function probeValue(probe: OtaServerProbeResult | null) {
  if (!probe) return dim(t('— not probed yet'))
  // A failed probe shows its error in place of the latency, or an empty text if it carries none.
  return probe.ok ? good(`${probe.latencyMs}ms — ${probe.status}`) : bad(probe.error ?? '')
}

/**
 * The order of the list is the order on the screen.
 */
export function summaryRows(breaker: Breaker, probe: OtaServerProbeResult | null): DetailRow[] {
  const no = { value: t('No') }
  const values: [string, Value][] = [
    [
      t('Platform'),
      updater.isNative
        ? good(`✓ ${t('Native Android')}`)
        : bad(`✗ ${t('Web preview — OTA disabled')}`),
    ],
    [
      t('Plugin ready'),
      updater.pluginReady ? good(`✓ ${t('Initialised')}`) : dim(t('Not yet initialised')),
    ],
    [t('Active bundle'), { value: updater.currentBundle?.version ?? BUILTIN }],
    [t('Server latest'), known(updater.latestKnown?.version, t('— not checked yet'))],
    [t('Update available'), updater.updateAvailable ? good(`✓ ${t('Yes')}`) : no],
    [t('Downloaded & ready'), updater.downloaded ? good(`✓ ${t('Ready to apply')}`) : no],
    [t('Last result'), { tone: lastResultTone(), ...known(updater.lastResult, t('— none')) }],
    [t('Last error'), known(updater.lastError, t('None'))],
    [t('Circuit breaker'), breakerValue(breaker)],
    [t('Server probe latency'), probeValue(probe)],
    [t('Last check'), known(updater.lastCheckAt, t('— never'))],
    [t('Device ID'), known(updater.deviceId, t('— native only'))],
    [t('Channel'), known(updater.channel, t('— native only'))],
    [t('Plugin version'), known(updater.pluginVersion, '—')],
    [t('Download pct'), updater.isDownloading ? { value: `${updater.downloadPct}%` } : dim('—')],
  ]
  // The spread adds a tone only where the helper gave one.
  return values.map(([label, value]) => ({ label, ...value }))
}

/** The updater's state under its own names. */
export function rawStateRows(): DetailRow[] {
  const { currentBundle, latestKnown } = updater
  // Undefined and null both read `null`, while false and 0 keep their own text.
  const row = (label: string, value: unknown, tone?: Tone) => ({
    label,
    value: String(value ?? null),
    tone,
    code: true,
  })
  // The name is both the label and the key that is read, so the two cannot drift apart. A true
  // flag is marked as success; a false one takes `otherwise`, or no tone: `isNative` turns to
  // danger, `isChecking` stays plain.
  const flag = (name: keyof typeof updater, otherwise?: Tone) =>
    row(name, updater[name], updater[name] ? 'success' : otherwise)
  return [
    flag('isNative', 'danger'),
    flag('pluginReady', 'neutral'),
    row('currentBundle.version', currentBundle?.version),
    row('currentBundle.status', currentBundle?.status),
    row('latestKnown.version', latestKnown?.version),
    row('latestKnown.url', latestKnown?.url),
    row('latestKnown.checksum', latestKnown?.checksum),
    row(
      'latestKnown.breaking',
      latestKnown?.breaking,
      latestKnown?.breaking ? 'danger' : undefined,
    ),
    row('downloadPct', `${updater.downloadPct}%`),
    flag('isChecking'),
    flag('isDownloading'),
    flag('isApplying'),
    row('lastResult', updater.lastResult, lastResultTone()),
    row('lastError', updater.lastError, 'danger'),
    row('lastCheckAt', updater.lastCheckAt),
    flag('updateAvailable'),
    flag('downloaded'),
    row('pluginVersion', updater.pluginVersion),
    row('channel', updater.channel),
    row('deviceId', updater.deviceId),
  ]
}
