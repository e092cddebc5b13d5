import { t } from '@/shell/language/translate'
import { mapFields } from '../../answers'
import { PERSON_FIELDS, type PoeContact, RECEIVE_FLAGS, readContact } from '../contact'

export interface ContactForm extends Omit<PoeContact, 'priority_order'> {
  /** Empty while the input is. */
  priority_order: number | '' | null
  /** Narrows the districts that are offered; it is never sent. */
  province_code: string
}

export const BLANK_CONTACT = readContact({
  level: 'DISTRICT',
  priority_order: 1,
  preferred_channel: 'EMAIL',
  receives_critical: true,
  receives_high: true,
  receives_tier1: true,
  receives_tier2: true,
  receives_breach_alerts: true,
  receives_followup_reminders: true,
  receives_lifecycle: true,
})

/** The first thing that keeps the form from being saved; null when there is none. */
export function contactFormError(form: ContactForm, allowedLevels: readonly string[]) {
  if (!form.level) return t('Escalation level is required.')
  if (!allowedLevels.includes(form.level)) {
    return t('Your role cannot create contacts at that escalation level.')
  }
  if (!form.full_name.trim()) return t('Full name is required.')
  if (!form.email.trim() && !form.phone.trim()) return t('Provide at least one of email or phone.')
  if (!form.country_code) return t('Country is required.')
  if (!form.district_code) return t('District is required.')
  if (!form.poe_code) return t('POE is required — every contact must be attached to a POE.')
  return null
}

/** Whoever is saved is meant to be told: an inactive contact comes back active. */
export function contactBody(form: ContactForm) {
  return {
    country_code: form.country_code,
    district_code: form.district_code,
    poe_code: form.poe_code,
    level: form.level,
    priority_order: form.priority_order || 1,
    ...mapFields(PERSON_FIELDS, field => form[field]),
    preferred_channel: form.preferred_channel,
    escalates_to_contact_id: form.escalates_to_contact_id,
    ...mapFields(RECEIVE_FLAGS, flag => form[flag]),
    notes: form.notes,
    is_active: true,
  }
}
