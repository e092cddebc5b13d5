import type { AuthSession } from '@/records/access/session'

/** Shows on the console whose session runs; contacts and anything secret stay out of it. */
export function logSession(title: string, session: AuthSession) {
  const { id, role_key, server_role_key, poe_code, district_code, pheoc_code, country_code } =
    session
  console.groupCollapsed(`[POE AUTH] ${title}`)
  console.info({ id, role_key, server_role_key })
  console.info({ poe_code, district_code, pheoc_code, country_code })
  console.info({ since: session._logged_in_at, server: session._server_key })
  if (!session.assignment) console.warn(`User ${id} has no assignment`)
  console.groupEnd()
}
