/*
 * Gives the sentence that explains a confidence band and adds a warning when the disease is deadly
 * enough.
 */
import type { ConfidenceBandName } from '../../scorer/types'

/**
 * A Map finds nothing for inherited names such as `constructor`, which a plain object would
 * answer. The `satisfies` check makes a band without a text a type error.
 */
const BAND_TEXTS = new Map<string | undefined, string>(
  Object.entries({
    very_high:
      'Clinically very likely — mandatory isolation and immediate IHR notification. Treat as confirmed until excluded by laboratory.',
    high: 'Clinically probable — urgent secondary screening escalation required. Begin protective actions now.',
    moderate:
      'Plausible differential — secondary screening and clinical investigation warranted. Do not release without assessment.',
    low: 'Possible but unlikely given current data — document and monitor. Laboratory exclusion recommended if clinical concern remains.',
    minimal:
      'Unlikely with current symptom profile — consider as a remote differential only. Standard precautions apply.',
  } satisfies Record<ConfidenceBandName, string>),
)

/** From this fatality rate on, in percent, the text presses for haste. */
const HIGH_FATALITY = 30

export function describeConfidenceBand(
  band: string | undefined,
  fatalityRate: number | null,
): string {
  const text = BAND_TEXTS.get(band) ?? 'Score within normal parameters.'
  // A missing rate counts as 0 and adds no note. The limit itself is included: 30 adds the note,
  // 29 does not.
  return (fatalityRate ?? 0) >= HIGH_FATALITY
    ? `${text} NOTE: This disease carries a case fatality rate of ${fatalityRate}% without treatment — clinical urgency is proportional to this risk.`
    : text
}
