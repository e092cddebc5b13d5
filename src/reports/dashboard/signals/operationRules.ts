/*
 * Judges how the post works: its referral queue, the day's and the week's volume, the records
 * still on the phone and the share of women screened. Each rule reads its own part of the figures
 * and returns one signal or null, with the more urgent condition tested first so that it hides the
 * lesser one. Nothing is stored between calls. The unsent records are the one figure taken from
 * `phone`; the others come from the loaded datasets.
 */
import { percentChange, percentOf, sumOf } from '@/records/numbers'
import { ifAny, type SignalRule, s } from './signal'

// What the figures say of how the post works.

const QUEUE = { growing: 3, backlog: 5, responseMinutes: 30 }
/** The change against yesterday, in per cent of today's count. */
const VOLUME = { surgePercent: 80, dropPercent: 50, surgeAbove: 5 }
/**
 * Differences in travellers, not in per cent. Both limits are exclusive: -20 and 50 raise nothing,
 * -21 and 51 do.
 */
const WEEKLY_CHANGE = { decline: -20, surge: 50 }
/**
 * Still quiet at 10; the signal starts at 11.
 */
const USUAL_UNSENT = 10
/**
 * The first 20 is a percentage, the second a number of screenings below which a share would say
 * little.
 */
const WOMEN = { leastPercent: 20, judgedAbove: 20 }

/**
 * A critical referral counts by itself, however short the queue. Only without one does the length
 * of the queue decide: from 5 a backlog, at 3 or 4 a growing queue.
 */
export const referralQueueRule: SignalRule = ({ sum }) => {
  const {
    open,
    critical_open: critical,
    high_open,
    oldest_open_minutes: oldest,
  } = sum.referral_queue
  if (critical > 0) {
    // Exactly 30 minutes is still within the limit. Dividing by 6 gives tenths of an hour, which
    // are rounded and then divided by 10: 95 minutes become 16 tenths, shown as 1.6 hours.
    const wait =
      oldest > QUEUE.responseMinutes
        ? `OVERDUE: oldest referral waiting ${oldest} minutes (${Math.round(oldest / 6) / 10} hours). Immediate escalation required.`
        : `Oldest referral: ${oldest} minutes. Within SLA but requires immediate attention.`
    return {
      level: 'critical',
      category: 'OPERATIONS',
      title: `${critical} Critical Referral${s(critical)} Pending`,
      desc: `CRITICAL priority referral${s(critical)} awaiting secondary screening. IHR Art.23 maximum response time: 30 minutes. ${wait}`,
      action:
        'Assign secondary officer immediately. Escalate to POE supervisor if no officer available.',
    }
  }
  // Has to come before the test for a growing queue, which 5 referrals would pass too.
  if (open >= QUEUE.backlog) {
    return {
      level: 'high',
      category: 'OPERATIONS',
      title: 'Referral Queue Backlog',
      desc: `${open} open referrals pending secondary screening. Oldest: ${oldest} minutes. ${ifAny(high_open, 'HIGH priority. ')}Consider deploying additional secondary screening officers or escalating to POE supervisor. Prolonged queue times increase cross-contamination risk in waiting areas.`,
      action: 'Deploy additional secondary officers. Reorganize waiting area.',
    }
  }
  if (open < QUEUE.growing) return null
  return {
    level: 'medium',
    category: 'CAPACITY',
    title: 'Growing Referral Queue',
    desc: `${open} referrals pending. Monitor queue clearance rate — backlog above 5 triggers escalation.`,
    action: 'Monitor queue. Prepare standby secondary officer.',
  }
}

/**
 * The summary gives only the difference, so yesterday's count is worked out: 10 today with +9
 * means 1 yesterday, with -5 it means 15.
 */
export const volumeRule: SignalRule = ({ sum }) => {
  const { total, vs_yesterday: delta } = sum.today
  const yesterday = total - delta
  // The share is taken of today's count and multiplied out, so nothing is divided: for 10 today
  // and +9, 900 is at least 800. Eighty per cent of today means five times yesterday. The text
  // gives the growth over yesterday instead, here 900%, and 100% when yesterday was 0. Days of 5
  // travellers or fewer are left out.
  if (total > VOLUME.surgeAbove && delta * 100 >= total * VOLUME.surgePercent) {
    return {
      level: 'high',
      category: 'OPERATIONS',
      title: 'Screening Volume Surge',
      desc: `Today's volume (${total}) is ${percentChange(total, yesterday) ?? 100}% higher than yesterday (${yesterday}). This may indicate increased border traffic, a public event, or seasonal migration. Verify screening station capacity, consumable stock levels (PPE, thermometers), and officer availability.`,
      action:
        'Verify consumable stock. Prepare additional screening lanes. Check officer schedules.',
    }
  }
  // For 10 today and -5, 500 reaches the limit of 500; with -4 it is 400 and nothing is raised. A
  // day with no travellers is never called a drop, whatever yesterday was.
  if (total <= 0 || -delta * 100 < total * VOLUME.dropPercent) return null
  return {
    level: 'medium',
    category: 'OPERATIONS',
    title: 'Volume Drop Detected',
    desc: `Today's count (${total}) is significantly below yesterday (${yesterday}). Verify screening operations are running normally — possible equipment failure, staffing gap, or connectivity issue preventing records from syncing.`,
    action: 'Check equipment. Verify staffing. Check device sync status.',
  }
}

/**
 * Failed uploads hide the waiting ones: with 23 unsent and 3 failed, only the 3 are reported.
 */
export const unsentRecordsRule: SignalRule = ({ phone: { unsent, failed } }) => {
  if (failed > 0) {
    return {
      level: 'high',
      category: 'DATA INTEGRITY',
      title: `${failed} Sync Failure${s(failed)}`,
      desc: `${failed} screening record${s(failed)} failed to upload to the central server. Data integrity at risk — these records exist only on the device. Loss or damage to the device would result in permanent data loss. Check network connectivity, server availability, and retry sync from the device.`,
      action: 'Check network. Retry sync. Document failure in data quality log.',
    }
  }
  if (unsent <= USUAL_UNSENT) return null
  return {
    level: 'medium',
    category: 'SYNC',
    title: `${unsent} Records Pending Sync`,
    desc: `${unsent} records awaiting server upload. Normal during offline operation — will resolve on connectivity restoration.`,
    action: 'Monitor. Will auto-resolve on connectivity.',
  }
}

export const weeklyChangeRule: SignalRule = ({ weekly }) => {
  if (!weekly?.report) return null
  const { vs_previous_week: change, total_screened, previous_week_total } = weekly.report
  // The change is negative here, so its sign is turned for the text: -21 reads as 21 fewer.
  if (change < WEEKLY_CHANGE.decline) {
    return {
      level: 'medium',
      category: 'TREND',
      title: 'Week-over-Week Decline',
      desc: `This week's screening volume is ${-change} fewer than last week (${total_screened} vs ${previous_week_total}). Verify no operational disruptions at POE entry points.`,
      action: 'Verify screening operations. Check for route/traffic changes.',
    }
  }
  if (change <= WEEKLY_CHANGE.surge) return null
  return {
    level: 'medium',
    category: 'TREND',
    title: 'Week-over-Week Surge',
    desc: `This week's volume (${total_screened}) is +${change} vs last week. May indicate seasonal migration, event-driven traffic, or improved screening compliance.`,
    action: 'Assess cause. Ensure capacity matches demand.',
  }
}

/**
 * Without `epi` the list is empty and the total 0, which ends in null because so few are not
 * judged.
 */
export const genderGapRule: SignalRule = ({ epi }) => {
  const sexes = epi?.by_gender ?? []
  // All rows go into the total, so a further gender in the list lowers the share of women.
  const screened = sumOf(sexes, row => row.total)
  // No row for women counts as 0 women, not as unknown. 4 of 21 gives 19%, just under the limit.
  const share = percentOf(sexes.find(row => row.gender === 'FEMALE')?.total ?? 0, screened)
  // Both conditions must hold for a signal: 0 women among 20 screened raises none, since 20 is not
  // above 20.
  if (screened <= WOMEN.judgedAbove || share >= WOMEN.leastPercent) return null
  return {
    level: 'medium',
    category: 'EQUITY',
    title: 'Gender Screening Gap',
    desc: `Only ${share}% of screenings are female travelers. This may indicate gender-biased screening practices, separate entry lanes not being monitored, or cultural barriers to screening. WHO recommends equitable screening regardless of gender, age, or nationality.`,
    action: 'Review screening lane coverage. Ensure female screeners are available.',
  }
}
