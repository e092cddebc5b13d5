/*
 * Matches a phone's facts against an ordered table of rules and turns the first rule they meet
 * into the limits for capture: resolution, burst length and the facts themselves. A caller can ask
 * beforehand whether the frame rate matters for this phone, then choose with or without it. The
 * guard admits an unknown value only when it carries the version of the current table, so a
 * profile made under another version is refused.
 */
import { isRecord } from '@/records/guards'
import { DEVICE_CAPTURE_PROFILES, type ProfileRule } from '../data/devices'
import type { AnalysisResolution } from '../scanner/scannerTypes'

interface PhoneFacts {
  /** Null when the memory alone decides. */
  fps: number | null
  totalMemMb: number
  lowRam: boolean
}

/** How hard this phone may be worked, decided once. */
export interface DeviceCaptureProfile extends PhoneFacts {
  version: number
  name: string
  resolution: AnalysisResolution
  /** Frames a still. */
  burst: number
}

const { version, profiles } = DEVICE_CAPTURE_PROFILES
const BURSTS: readonly unknown[] = [1, 2, 3, 4, 5]

export function isCaptureProfile(value: unknown): value is DeviceCaptureProfile {
  return (
    isRecord(value) &&
    value.version === version &&
    (value.resolution === '720p' || value.resolution === '1080p') &&
    BURSTS.includes(value.burst) &&
    typeof value.name === 'string' &&
    (value.fps === null || Number.isFinite(value.fps)) &&
    Number.isFinite(value.totalMemMb) &&
    typeof value.lowRam === 'boolean'
  )
}

/**
 * A rule without a memory floor counts as 0, and low RAM excludes a phone only where the rule asks
 * for that.
 */
function meetsProfileFloors(rule: ProfileRule, { totalMemMb, lowRam }: PhoneFacts) {
  return totalMemMb >= (rule.minTotalMemMb ?? 0) && !(rule.notLowRam && lowRam)
}

export function chooseCaptureProfile(facts: PhoneFacts): DeviceCaptureProfile {
  const { fps, totalMemMb, lowRam } = facts
  // An unmeasured rate counts as 0, so a rule with minFps 20 passes a phone at 24 and refuses one
  // whose fps is null.
  const isFastEnough = ({ minFps }: ProfileRule) => !minFps || (fps ?? 0) >= minFps
  const borne = profiles.find(rule => meetsProfileFloors(rule, facts) && isFastEnough(rule))
  // When no rule is met the last one applies, so the order of the table matters.
  const { name, resolution, burst } = borne ?? profiles.at(-1) ?? profiles[0]
  return { version, name, resolution, burst, fps, totalMemMb, lowRam }
}

/**
 * Looks at the first rule whose memory floors are met. If that rule has no minFps it will be
 * chosen at any rate, and measuring would change nothing.
 */
export function needsRateMeasurement(facts: PhoneFacts): boolean {
  return profiles.find(rule => meetsProfileFloors(rule, facts))?.minFps !== undefined
}

/** A profile in numbers alone, for the log. */
export function profileFactsOf(profile: DeviceCaptureProfile | null) {
  // An unmeasured rate becomes -1, and others keep one decimal: 23.976 is logged as 24.
  if (!profile) return null
  return {
    profileVersion: profile.version,
    analysisHeight: profile.resolution === '1080p' ? 1080 : 720,
    burst: profile.burst,
    fps: profile.fps === null ? -1 : Math.round(profile.fps * 10) / 10,
    totalMemMb: profile.totalMemMb,
    lowRam: Number(profile.lowRam),
  }
}
