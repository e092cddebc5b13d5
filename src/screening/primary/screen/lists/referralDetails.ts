/*
 * Turns a queued referral into the labelled rows of its sheet. What concerns the traveller is read
 * from the linked screening if there is one, and otherwise from the referral itself. The reason
 * was written as an English sentence, so it is taken apart and put together again in the display
 * language.
 */
import { t, tf, tKnown } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { NO_VALUE } from '@/shell/wording'
import type { QueuedReferral } from '../../captureState'
import { formatDayTime } from '../captureTimes'
import { directionText, serverIdText, sexText, temperatureText, travellerOf } from './detailTexts'

/** As the capture writes it, in English whatever the screen speaks. */
const WRITTEN_REASON =
  /^Symptoms present\. Direction: (?<direction>.+)\. Sex: (?<sex>.+)\. Temp: (?<temperature>.+)\. Priority: (?<priority>.+)\. Traveler: (?<name>.+)\. POE: (?<post>.+)\. Officer: (?<officer>.+)\.$/

function reasonText({ reason_text: written }: QueuedReferral) {
  const facts = WRITTEN_REASON.exec(written ?? '')?.groups
  // A reason worded in another way is shown as written, and an empty one as a dash.
  if (!facts) return written || NO_VALUE
  const { direction = '', sex = '', temperature = '', priority = '' } = facts
  // Name, post and officer pass through the spread unchanged. The sentence repeats the wording of
  // the pattern above, so the two have to change together.
  return tf(
    'Symptoms present. Direction: {direction}. Sex: {sex}. Temp: {temperature}. Priority: {priority}. Traveler: {name}. POE: {post}. Officer: {officer}.',
    {
      ...facts,
      direction: tKnown(direction),
      sex: tKnown(sex),
      temperature: tKnown(temperature),
      priority: tKnown(priority),
    },
  )
}

/** Everything that the sheet of a referral tells, in its order. */
export function referralDetails(referral: QueuedReferral): DetailRow[] {
  const traveller = travellerOf(referral)
  return [
    { label: t('Traveler'), value: traveller.traveler_full_name || NO_VALUE },
    { label: t('Sex'), value: sexText(traveller) },
    { label: t('Direction'), value: directionText(traveller) },
    { label: t('Temperature'), value: temperatureText(traveller, NO_VALUE) },
    { label: t('Reason'), value: reasonText(referral) },
    { label: t('Created'), value: formatDayTime(referral.created_at) },
    { label: t('Server ID'), value: serverIdText(referral) },
  ]
}
