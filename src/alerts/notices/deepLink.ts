import type { RecordId } from './noticeIds'

/** The screens that a tap on a notice opens. */
export const deepLink = Object.freeze({
  /** Only an alert that the server has numbered has a war room. */
  alert(id: RecordId) {
    const text = String(id ?? '').trim()
    return /^\d+$/.test(text) ? `/alerts/${text}/war-room` : '/alerts'
  },
  secondaryCase: (id: RecordId) =>
    id ? `/primary-screening/records?open=${encodeURIComponent(id)}` : '/my-cases',
  referrals: () => '/NotificationsCenter',
  syncQueue: () => '/sync/queue',
  myCases: () => '/my-cases',
})
