/** What earlier screenings of a traveller tell, from this device or from the server. */
export interface ReturningTraveller {
  visit_count: number
  last_seen_at: string | null
  last_poe_code: string | null
  email: string | null
  phone_number: string | null
  address_text: string | null
  /** An open 21-day follow-up; only the server knows of one. */
  active_followup: { window_end: string | null } | null
}
