/*
 * Turns a stored contact into the object that goes to the server, with empty optional details as
 * null and a flag for each subscription.
 */
import type { UserId } from '../../kinds/codes'
import { CONTACT_SUBSCRIPTIONS, type PoeContact } from '../../kinds/others'

/**
 * `user_id` is the caller's value as given, with no fallback to the contact.
 */
export function buildContactPayload(contact: PoeContact, userId?: UserId | null) {
  // Each key in `CONTACT_SUBSCRIPTIONS` is sent as true or false, so an unset one goes out as
  // false. A contact without `is_active` counts as active.
  return {
    user_id: userId,
    poe_code: contact.poe_code,
    country_code: contact.country_code,
    district_code: contact.district_code,
    level: contact.level,
    priority_order: contact.priority_order || 1,
    full_name: contact.full_name,
    position: contact.position || null,
    organisation: contact.organisation || null,
    phone: contact.phone || null,
    alternate_phone: contact.alternate_phone || null,
    email: contact.email || null,
    alternate_email: contact.alternate_email || null,
    preferred_channel: contact.preferred_channel || 'EMAIL',
    escalates_to_contact_id: contact.escalates_to_contact_id || null,
    ...Object.fromEntries(CONTACT_SUBSCRIPTIONS.map(key => [key, Boolean(contact[key])])),
    notes: contact.notes || null,
    is_active: contact.is_active !== false,
  }
}
