/*
 * Judges the health figures against fixed thresholds, each rule giving one signal or null. A rule
 * with several levels tests the gravest first and returns at once, so a lesser level is reached
 * only when the graver ones have failed. The rules keep no state and do not see each other's
 * results; assess runs them on the same figures and drops the nulls. The fever counts they find in
 * `sum.today` are those that assess has put there from `todaySum`. The two syndrome rules share
 * one way of adding up cases over several codes.
 */
import { percentOf, sumOf } from '@/records/numbers'
import { oneDecimal } from '@/records/temperature'
import { ifAny, type SignalFigures, type SignalRule, s } from './signal'

// What the figures say of the travellers' health.

const RATE_PERCENT = { critical: 30, high: 20, elevated: 10 }
/**
 * In per cent of today's travellers, and reached at exactly 15: 3 fevers of 20 are enough. The
 * signal's text spells the number out, so the two have to be changed together.
 */
const FEBRILE_PERCENT = 15
/**
 * Counted over both meningitis codes together.
 */
const MENINGITIS_CLUSTER = 2

// The case form's own code, and the older one that stored cases may bear.
export const VHF_CODES = ['ACUTE_HAEMORRHAGIC_FEVER', 'VHF']
/**
 * One case under each code makes two, which is already a cluster. A code missing from this list is
 * not counted at all.
 */
export const MENINGITIS_CODES = ['MENINGITIS_ENCEPHALITIS', 'MENINGITIS']

/**
 * The rate that is compared is the one that is shown, in whole per cent: 13 of 40 counts as 33.
 * The texts name the 30% and 10% limits in words, so a change to RATE_PERCENT has to be carried
 * over to them.
 */
export const symptomaticRateRule: SignalRule = ({ sum: { today } }) => {
  const rate = percentOf(today.symptomatic, today.total)
  // The highest limit has to be tested first, since a rate of 33 passes the lower two as well.
  if (rate >= RATE_PERCENT.critical) {
    return {
      level: 'critical',
      category: 'IHR ANNEX 2',
      title: 'Critical Symptomatic Rate',
      desc: `${rate}% of ${today.total} travelers screened today are symptomatic — exceeds the 30% IHR Annex 2 threshold. This triggers the IHR 2005 decision instrument assessment. The national IHR focal point should be notified. Consider enhanced screening measures, increased PPE levels, and activation of the POE public health emergency contingency plan.`,
      action: 'Notify IHR Focal Point. Activate POE contingency plan. Increase PPE.',
    }
  }
  // Only rates from 20 up to just under 30 get this far and match; 8 of 40 is exactly 20 and
  // counts.
  if (rate >= RATE_PERCENT.high) {
    return {
      level: 'high',
      category: 'SURVEILLANCE',
      title: 'High Symptomatic Rate',
      desc: `${rate}% symptomatic rate (${today.symptomatic} of ${today.total}) — significantly above the 10% baseline. Review syndrome classification patterns from secondary screening and verify the referral pipeline has capacity. Cross-reference with syndromic surveillance data from neighboring POEs and district health facilities.`,
      action:
        'Review syndrome patterns. Verify referral capacity. Cross-reference with district data.',
    }
  }
  // What is left from 10 upwards is the medium level, so 4 of 40 still raises a signal.
  if (rate < RATE_PERCENT.elevated) return null
  return {
    level: 'medium',
    category: 'MONITORING',
    title: 'Elevated Symptomatic Rate',
    desc: `${rate}% symptomatic rate — at upper baseline threshold. Monitor trend across next 48 hours for sustained increase. If rate persists above 10% for 3+ consecutive days, escalate to enhanced surveillance protocol.`,
    action: 'Monitor 48-hour trend. Document in shift log.',
  }
}

/**
 * A high fever outranks the share of fevers: a single one is critical however many were screened,
 * while ordinary fevers have to reach a share of the day's travellers.
 */
export const feverRule: SignalRule = ({ sum: { today } }) => {
  const { total, fever_count: fevers, high_fever_count: high, avg_temp_c } = today
  // Both counts are needed for a share. A high fever count with a total fever count of 0 therefore
  // raises nothing.
  if (total <= 0 || fevers <= 0) return null
  const share = percentOf(fevers, total)
  if (high > 0) {
    // The average comes from the summary, unlike the fever counts. Only null becomes a dash, so an
    // average of 0 would be printed as a number.
    const average = avg_temp_c === null ? '—' : oneDecimal(avg_temp_c)
    return {
      level: 'critical',
      category: 'CLINICAL',
      title: `${high} High Fever Case${s(high)} (≥38.5°C)`,
      desc: `${high} traveler${s(high)} with temperature ≥38.5°C detected today. Total febrile: ${fevers} (${share}% of screened). Average temperature: ${average}°C. High fever is a cardinal sign for VHF, SARI, meningitis, and malaria. Correlate with travel history from secondary screening and endemic disease patterns at this POE.`,
      action:
        'Correlate with travel history. Check VHF/SARI/Meningitis differential. Ensure isolation protocols.',
    }
  }
  // Reached only without high fevers: 3 of 20 is 15% and goes on, 2 of 20 is 10% and stops here.
  if (share < FEBRILE_PERCENT) return null
  return {
    level: 'high',
    category: 'EPI',
    title: 'Febrile Illness Cluster',
    desc: `${fevers} fever cases (${share}% of ${total} screened) — exceeds 15% threshold. Check for ILI/SARI cluster signal. Verify screening area ventilation and decontamination protocols. Consider temporal and geographic clustering of febrile cases.`,
    action: 'Verify ventilation. Check for ILI/SARI clustering. Decontaminate screening area.',
  }
}

/**
 * Critical alerts hide the rest: with 3 open and 1 of them critical, the one signal speaks of 1
 * alert and does not mention the other two.
 */
export const openAlertsRule: SignalRule = ({ sum: { alerts } }) => {
  const { open, critical_open: critical, high_open: high } = alerts
  if (critical > 0) {
    return {
      level: 'critical',
      category: 'IHR',
      title: `${critical} Critical IHR Alert${s(critical)}`,
      desc: `Active CRITICAL-level IHR alert${s(critical)}. Per IHR 2005 Art. 6, events that may constitute a PHEIC must be notified to WHO within 24 hours of assessment. Verify that district DHIS2 reporting and PHEOC notification channels are active. Confirm alert acknowledgment within 60 minutes per national protocol.`,
      action:
        'Verify DHIS2 notification. Confirm PHEOC channel. Document WHO notification timeline.',
    }
  }
  // From here on no alert is critical. The number of HIGH ones appears in the text only when it is
  // above 0, and the sentence after it follows on without a gap.
  if (open <= 0) return null
  return {
    level: 'high',
    category: 'IHR',
    title: `${open} Active IHR Alert${s(open)}`,
    desc: `IHR alert${s(open)} requiring attention. ${ifAny(high, 'at HIGH priority. ')}Review syndrome classification and confirm appropriate routing to district/PHEOC.`,
    action: 'Review alert details. Confirm routing. Ensure acknowledgment.',
  }
}

/**
 * A missing funnel, missing case counts and a count of 0 all end in null through the same test.
 * Quarantined and isolated cases only add to the text; they raise no signal of their own.
 */
export const criticalCasesRule: SignalRule = ({ fun }) => {
  if (!fun?.secondary_cases?.risk_critical) return null
  const { risk_critical: critical, quarantined, isolated } = fun.secondary_cases
  return {
    level: 'critical',
    category: 'CASE MANAGEMENT',
    title: `${critical} Critical-Risk Secondary Case${s(critical)}`,
    desc: `Secondary screening case${s(critical)} opened in this period at CRITICAL risk level. Verify isolation/quarantine measures are in place per IHR Annex 1 core capacity requirements. Check if IHR Annex 2 decision instrument criteria are met for national focal point notification. ${ifAny(quarantined, 'quarantined. ')}${ifAny(isolated, 'isolated.')}`,
    action:
      'Verify isolation. Run Annex 2 decision instrument. Notify IHR focal point if criteria met.',
  }
}

/**
 * Adds up the counts of the given codes. A code without a row, or figures without `epi`, count as
 * 0. Only the first row of a code is taken, so this relies on there being one row for each
 * syndrome.
 */
function casesOf({ epi }: SignalFigures, codes: string[]) {
  return sumOf(codes, code => epi?.syndromes.find(row => row.syndrome === code)?.count ?? 0)
}

/**
 * One case under either code is enough; there is no cluster size and no lower level.
 */
export const haemorrhagicFeverRule: SignalRule = figures => {
  const cases = casesOf(figures, VHF_CODES)
  if (cases <= 0) return null
  return {
    level: 'critical',
    category: 'DISEASE SURVEILLANCE',
    title: `VHF Syndrome Detected (${cases} case${s(cases)})`,
    desc: `Viral Hemorrhagic Fever syndrome classification detected in ${cases} secondary screening case${s(cases)}. VHF is an IHR Annex 2 Tier 1 "always notifiable" event. Immediate notification to WHO through the national IHR focal point is mandatory. Activate full VHF response protocol: enhanced PPE (protective coverall, N95, goggles, double gloves), dedicated isolation area, contact tracing initiation.`,
    action:
      'IMMEDIATE: Activate VHF protocol. Notify IHR focal point. Isolate patient. Begin contact tracing.',
  }
}

/**
 * The title can do without the plural helper, since at least two cases are certain by then.
 */
export const meningitisRule: SignalRule = figures => {
  const cases = casesOf(figures, MENINGITIS_CODES)
  if (cases < MENINGITIS_CLUSTER) return null
  return {
    level: 'high',
    category: 'DISEASE SURVEILLANCE',
    title: `Meningitis Cluster (${cases} cases)`,
    desc: `${cases} meningitis cases detected. In meningitis belt countries, ≥2 cases at a single POE within a week meets the WHO epidemic threshold for investigation. Verify vaccination status of cases and consider prophylaxis for contacts.`,
    action: 'Investigate cluster. Check vaccination status. Consider prophylaxis.',
  }
}
