import { errorText } from '@/records/logger/errorText'
import type { QueueContext } from '../queueList'
import type { QueueServerItem } from './serverPage'
import { type Received, storeReferrals, withoutStoring } from './storeReferrals'

const HIGH_FEVER = 38.5

/**
 * Stores the server's referrals, shows them, and tells of each that is new to this phone. False when
 * the phone had no room for some: they show all the same, and have to be asked for again.
 */
export async function writeToIdb(
  { user, list }: QueueContext,
  items: readonly QueueServerItem[],
): Promise<boolean> {
  const refused: QueueServerItem[] = []

  function show(received: readonly Received[], areStored: boolean) {
    const news = received.filter(({ record, isNew }) => isNew && !list.isUnstored(record))
    list.takeReceived(
      received.map(({ record }) => record),
      areStored,
    )
    // Never awaited: a notice may stand at a question for permission.
    for (const { item } of news) void announce(item)
  }

  const onFailure = (item: QueueServerItem) => refused.push(item)
  for await (const received of storeReferrals(items, { user, tells: true, onFailure })) {
    show(received, true)
  }
  if (refused.length > 0) show(await withoutStoring(refused, user), false)
  return refused.length === 0
}

async function announce(item: QueueServerItem) {
  const isHot = (item.temperature_value ?? 0) >= HIGH_FEVER
  try {
    const { notifyReferralReceived } = await import('@/alerts/notices/alertNotifier')
    await notifyReferralReceived({
      notification_id: item.id ?? item.client_uuid,
      traveler_label: item.traveler_full_name ?? item.gender,
      poe_label: item.poe_code,
      urgency: item.priority ?? (isHot ? 'HIGH' : 'NORMAL'),
    })
  } catch (error) {
    console.debug('[NQ] notifyReferralReceived failed:', errorText(error))
  }
}
