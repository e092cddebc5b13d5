/*
 * Turns the codes and counts of a traveller's follow-up into short display texts. The tables hold
 * English rows under upper-case keys, and the label functions read them through `labelOrWords`,
 * which translates the row it finds and otherwise puts the code itself into words. Where a blank
 * code must still show something, a default follows after `||`. The line builders further down
 * join such labels with counts and have a fallback text of their own.
 */
import { trimmedText } from '@/records/values'
import { t, tf, tn } from '@/shell/language/translate'
import { dotted, TECHNICAL_TOKEN_PATTERN, upperKey } from '@/shell/wording'
import { humaniseCode, labelIn, labelOrWords, looksLikeCode } from './codeWords'

const FOLLOWUP_REASON_LABELS = {
  ROUTINE: 'Routine arrival',
  CONTACT: 'Contact of a case',
  EVD_ORIGIN: 'Arrived from a designated country',
  FLAGGED_REFERRED: 'Referred at screening',
  SYMPTOMATIC: 'Had symptoms at entry',
}

const FOLLOWUP_STATUS_LABELS = {
  ACTIVE: 'Being followed up',
  COMPLETED: 'Follow-up finished',
  ESCALATED: 'Passed to an officer to call',
  WITHDRAWN: 'Left the follow-up',
  CLOSED: 'Follow-up closed',
}

const DELIVERY_STATUS_LABELS = {
  SENT: 'Sent',
  DELIVERED: 'Delivered',
  FAILED: 'Not delivered',
  SKIPPED: 'Not sent',
  DUE: 'Waiting to send',
  ATTEMPTED: 'Tried',
  MISSED: 'No answer',
  RECEIVED: 'Received',
  OPEN: 'Waiting',
  RESOLVED: 'Done',
}

const CONTACT_LINK_LABELS = {
  COMPANION: 'Travelled together',
  SEAT_PROXIMITY: 'Sat close by',
  SHARED_CONVEYANCE: 'Same vehicle or flight',
}

const CONTACT_DECISION_LABELS = {
  PENDING: 'To decide',
  ENROLLED: 'Added to follow-up',
  DISMISSED: 'Not followed up',
}

const CHECKIN_STATE_LABELS = {
  OK: 'Said they are well',
  SYMPTOMATIC: 'Reported symptoms',
  MISSED: 'Did not answer',
  DUE: 'Not asked yet today',
  PENDING: 'Not asked yet',
  SKIPPED: 'Not due that day',
  UNREACHABLE: 'Could not be reached',
}

const CHANNEL_LABELS = {
  SMS: 'Text message',
  WHATSAPP: 'WhatsApp',
  EMAIL: 'Email',
  CALL: 'Phone call',
  IVR: 'Automated call',
  LINK: 'Web link',
  NONE: 'No contact details',
}

export const followupStatusLabel = (code: unknown) => labelOrWords(FOLLOWUP_STATUS_LABELS, code)
export const deliveryStatusLabel = (code: unknown) => labelOrWords(DELIVERY_STATUS_LABELS, code)
/**
 * The default serves a blank code; an unknown one already comes back as words.
 */
export const contactLinkLabel = (code: unknown) =>
  labelOrWords(CONTACT_LINK_LABELS, code) || t('Linked traveller')
export const contactDecisionLabel = (code: unknown) => labelOrWords(CONTACT_DECISION_LABELS, code)
export const checkinStateLabel = (state: unknown) =>
  labelOrWords(CHECKIN_STATE_LABELS, state) || t('No answer yet')
export const channelLabel = (channel: unknown) => labelOrWords(CHANNEL_LABELS, channel)

/** Why a traveller is followed up. The server's own words serve for a code that has none here. */
export function followupReasonLabel(code: unknown, serverText?: unknown) {
  // A known code wins over the server's text, and a server text that is itself a code is dropped:
  // "NEW_RULE" with "Came by boat" gives "Came by boat", but with "BY_BOAT" it gives "New rule".
  const text = trimmedText(serverText)
  const plainText = looksLikeCode(text) ? '' : text
  return labelIn(FOLLOWUP_REASON_LABELS, code) || plainText || humaniseCode(code) || t('Follow-up')
}

export function lastAnswerLine(row: { missed_streak?: unknown; last_channel_ok?: unknown }) {
  // Null, a missing value or a text that is no number counts as no misses, so the line goes on to
  // the channel.
  const misses = Number(row.missed_streak) || 0
  if (misses >= 1) {
    return tn(misses, 'Did not answer the last check-in', 'Did not answer the last {n} check-ins')
  }
  const channel = channelLabel(row.last_channel_ok).toLowerCase()
  return channel ? tf('Last answered by {channel}', { channel }) : t('Has not answered yet')
}

export function checkinSummary(days: readonly { state?: unknown }[]) {
  const count = (state: string) => days.filter(day => upperKey(day.state) === state).length
  const [well, ill, missed] = [count('OK'), count('SYMPTOMATIC'), count('MISSED')]
  // A count of 0 stays in the list as 0 and `dotted` leaves it out. Other states, such as DUE, are
  // not counted, so days that are all DUE read "No check-ins yet".
  const counts = [
    well && tn(well, 'Well {n} day', 'Well {n} days'),
    ill && tn(ill, 'Symptoms {n} day', 'Symptoms {n} days'),
    missed && tn(missed, 'No answer {n} day', 'No answer {n} days'),
  ]
  return dotted(...counts) || t('No check-ins yet')
}

export function messageDirectionLine(message: { channel?: unknown; direction?: unknown }) {
  // A direction other than "IN", even a missing one, reads as a message to the traveller.
  const channel = channelLabel(message.channel) || t('Message')
  return upperKey(message.direction) === 'IN'
    ? tf('Reply by {channel}', { channel: channel.toLowerCase() })
    : tf('{channel} to the traveller', { channel })
}

/** A free text, or nothing when it carries a code, an identifier or a pictograph. */
export function nonTechnicalText(value: unknown) {
  // One technical token drops the whole text, not just the token.
  const text = trimmedText(value)
  return TECHNICAL_TOKEN_PATTERN.test(text) ? '' : text
}
