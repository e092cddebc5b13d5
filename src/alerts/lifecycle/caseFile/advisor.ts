import { isRecord } from '@/records/guards'
import { flag, list, optional, row, text, texts } from '@/records/rowReader'
import { tf } from '@/shell/language/translate'

const ADVICE = texts('ppe_level', 'ihr_status', 'referral_level', 'next_action', 'traveler_script')

const readSampleType = (sample: unknown) => text(isRecord(sample) ? sample.sample_type : sample)

/** The advice stands in `recommendation`; some answers have it at the top instead. */
export const readAdvisor = optional(
  row({
    ...ADVICE,
    insufficient: flag,
    sufficient: flag,
    missing_inputs: list(row(texts('field', 'why'))),
    recommendation: optional(row({ ...ADVICE, samples: list(readSampleType) })),
    rules_fired: list(row(texts('rule', 'because'))),
  }),
)

export type Advisor = NonNullable<ReturnType<typeof readAdvisor>>

/** What stands in for the advice when it cannot be fetched. */
export function advisorUnavailable(status: number) {
  const why = tf(
    'Advisor unavailable (HTTP {status}) — clinical algorithm could not run for this alert.',
    { status },
  )
  const missing_inputs = [{ field: 'service', why }]
  return readAdvisor({ insufficient: true, sufficient: false, missing_inputs })
}
