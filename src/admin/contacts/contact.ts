import { CONTACT_SUBSCRIPTIONS } from '@/records/kinds/others'
import { number, row, texts } from '@/records/rowReader'
import { isFlagSet } from '@/records/values'
import { mapFields } from '../answers'

/** Who somebody is and how they are reached, in the order in which it is sent. */
export const PERSON_FIELDS = [
  'full_name',
  'position',
  'organisation',
  'phone',
  'alternate_phone',
  'email',
  'alternate_email',
] as const

export const RECEIVE_FLAGS = [...CONTACT_SUBSCRIPTIONS, 'receives_lifecycle'] as const
export type ReceiveFlag = (typeof RECEIVE_FLAGS)[number]

export const readContact = row({
  id: number,
  ...texts('country_code', 'district_code', 'poe_code', 'level'),
  priority_order: number,
  ...texts(...PERSON_FIELDS, 'preferred_channel', 'notes', 'created_at', 'updated_at'),
  escalates_to_contact_id: number,
  ...mapFields(CONTACT_SUBSCRIPTIONS, () => isFlagSet),
  /** On for a contact that was entered before there was this choice. */
  receives_lifecycle: value => value == null || isFlagSet(value),
  is_active: isFlagSet,
  /** The server's verdict. */
  can_edit_by_me: isFlagSet,
})

/** Somebody to whom the server routes the alerts of one point of entry, at one level. */
export type PoeContact = ReturnType<typeof readContact>
