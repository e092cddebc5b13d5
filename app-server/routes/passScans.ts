/*
 * Turns an officer's scan of a pass into a screening, and a referral where one is needed. The scan
 * route checks the pass, its country and post, and its status, in that order, then has judged
 * decide what should happen. A dry run ends there; otherwise the screening is inserted, the
 * referral made and the pass marked as used, and recorded reads the outcome back from those rows.
 * The verify route only shows a few details of a pass and changes nothing.
 */
import { randomUUID } from 'node:crypto'
import type { Context, Hono } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import { followUpRequired } from '@/records/countryRules'
import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import { words } from '@/records/rowReader'
import { celsiusOf, oneDecimal } from '@/records/temperature'
import { selfScreenTriageInput, triageSelfScreen } from '@/selfscreen/selfScreenTriage'
import type { Account } from '../accounts'
import { refuse, success } from '../answers'
import { Chance } from '../practice/chance'
import { findPass, isGenuine, type PassRow } from '../rows/passes'
import { countryNames, displayName } from '../rows/passView'
import { refer, referralOf } from '../rows/referrals'
import { PASS_DEVICE, type ScreeningRow } from '../rows/screenings'
import { isInScope, userOf } from '../scope'
import { type Fields, findById, insertRow, type ServerState, updateRow } from '../state'
import { serverTime } from '../time'

const BEARINGS = ['north-east', 'east', 'south-east', 'south', 'south-west', 'west']

/** What an officer's scan of a pass means, and the screening that comes of it. */
export function passScanRoutes(app: Hono, state: ServerState) {
  app.post('/self-screenings/:ref/route', async c => {
    const body = await c.req.json<Fields>()
    const user = userOf(c, state)
    const pass = findPass(state, c.req.param('ref'))
    if (!pass || !isGenuine(pass, body.token)) {
      return refuseScan(c, 404, 'This is not a valid pass.', { next_action: 'INVALID' })
    }
    const elsewhere = refuseElsewhere(c, pass, user)
    if (elsewhere) return elsewhere

    const first = findById(state, 'primary_screenings', pass.primary_screening_id)
    // A second scan of a used pass gets the outcome of the first instead of a second screening.
    // This must come before the test for ISSUED, which would refuse it.
    if (first && pass.pass_status === 'USED') {
      return success(c, { ...recorded(state, pass, first), already_routed: true })
    }
    if (pass.pass_status !== 'ISSUED') return refuseBlocked(c, pass)

    // Symptoms the officer saw count only with force_refer, and then at least one is needed.
    const observed = body.force_refer ? words(body.observed_symptom_codes) : []
    if (body.force_refer && observed.length === 0) {
      return refuseScan(c, 422, 'Pick at least one symptom.', { reason: 'SYMPTOM_REQUIRED' })
    }
    const declared = withBoothTemperature(pass.declared, body)
    const preview = judged(pass, declared, observed.length)
    // Up to here nothing has been written, so a dry run passes the same checks as a real scan and
    // leaves the pass unused.
    if (body.dry_run) return success(c, preview)

    const screening = insertRow(state, 'primary_screenings', {
      ...screeningOf(pass, declared),
      captured_by_user_id: user.id,
      symptoms_present: preview.next_action === 'REFER' ? 1 : 0,
      quick_symptoms_json: observed.length > 0 ? JSON.stringify(observed) : null,
    })
    // The referral has to exist before recorded is called, which looks it up to tell whether the
    // traveller was referred.
    if (screening.symptoms_present) refer(state, screening)
    // The pass takes its time of use from the screening, so the two rows agree. recorded then
    // reads used_at from the pass, so this update must come before it.
    const { id: primary_screening_id, created_at: used_at } = screening
    updateRow(pass, {
      pass_status: 'USED',
      primary_screening_id,
      used_at,
      used_by_user_id: user.id,
    })
    const scan = {
      client_uuid: body.client_uuid,
      public_ref: pass.public_ref,
      primary_screening_id,
    }
    insertRow(state, 'self_screen_routes', scan)
    return success(c, recorded(state, pass, screening))
  })

  app.get('/public/self-screen/verify/:token', c => {
    const token = c.req.param('token')
    // The reference is what stands before the first dot: "ABC.xyz" looks for the pass "ABC".
    const pass = findPass(state, token.split('.')[0])
    if (!pass || !isGenuine(pass, token.includes('.') && token)) {
      return refuse(c, 404, 'This is not a valid pass.')
    }
    // Each word of the name is cut to its first letter and a dot: "Ana Maria" becomes "A. M.". A
    // word of a single letter stays as it is.
    return success(c, {
      public_ref: pass.public_ref,
      pass_status: pass.pass_status,
      name_initial: pass.declared.traveller_full_name?.replace(/(?<=\S)\S+/g, '.'),
      intended_poe_name: pass.poe_code,
      expected_arrival_date: pass.declared.expected_arrival_date,
    })
  })
}

/** Unlike other refusals, these say why in their `data`. */
function refuseScan(c: Context, status: ContentfulStatusCode, message: string, data: Fields) {
  return c.json({ success: false, message, data }, status)
}

function refuseElsewhere(c: Context, pass: PassRow, user: Account) {
  // The country comes first, so a pass of another country is refused as such, without naming the
  // post it was meant for.
  if (pass.country_code !== user.country_code) {
    const message = 'This pass was issued for another country.'
    return refuseScan(c, 403, message, { next_action: 'WRONG_COUNTRY' })
  }
  // Null tells the caller to go on with the scan.
  if (isInScope(user, pass)) return null
  // The posts have no coordinates, so each pair of them gets a made-up distance.
  const chance = new Chance(`${user.poe_code} ${pass.poe_code}`)
  return refuseScan(c, 403, `This traveller is registered for ${pass.poe_code}.`, {
    next_action: 'WRONG_POE',
    intended_poe_code: pass.poe_code,
    intended_poe_name: pass.poe_code,
    distance_km: chance.between(40, 600),
    bearing_label: chance.pick(BEARINGS),
  })
}

function refuseBlocked(c: Context, pass: PassRow) {
  // The status becomes part of the sentence, as in "This pass is revoked." A used pass also ends
  // here if its screening is not found.
  const message = `This pass is ${pass.pass_status.toLowerCase()}. Screen the traveller by hand.`
  return refuseScan(c, 409, message, {
    next_action: 'BLOCKED',
    blocked_reason: pass.pass_status,
    public_ref: pass.public_ref,
    traveller_display: displayName(pass),
    risk_band: pass.declared.risk_band,
  })
}

function withBoothTemperature(declared: SelfScreenDeclaration, body: Fields) {
  const value = Number(body.observed_temperature_value)
  // A missing, zero or unreadable value leaves the traveller's own temperature in place.
  if (!value) return declared
  const unit = body.observed_temperature_unit === 'F' ? 'F' : 'C'
  const celsius = celsiusOf({ temperature_value: value, temperature_unit: unit })
  const display = `${oneDecimal(value)} °${unit}`
  // This is a copy, so the declaration kept on the pass stays as the traveller gave it. The number
  // and unit are kept as measured, for the screening row, beside the Celsius value.
  return { ...declared, temperature: { celsius, display, value, unit, source: 'observed' } }
}

function judged(pass: PassRow, declared: SelfScreenDeclaration, observedSymptoms = 0) {
  // The symptom count comes from the declared list; symptoms the officer saw are passed to the
  // triage separately.
  const facts = { ...declared, ...countryNames(pass), symptom_count: declared.symptoms.length }
  const { next_action, follow_up } = triageSelfScreen(
    selfScreenTriageInput(facts, observedSymptoms),
  )
  const journey = { origin: declared.from_country_code, visited: declared.visited_country_codes }
  // Follow-up is needed if the triage says so, or if the countries of the journey ask for it. The
  // journey matters only for a traveller who is cleared.
  return {
    ...facts,
    traveller_display: displayName(pass),
    next_action,
    follow_up_required:
      follow_up || (next_action === 'CLEARED' && followUpRequired(journey).required),
    already_routed: false,
  }
}

function recorded(state: ServerState, pass: PassRow, screening: ScreeningRow) {
  // The outcome is judged again from the snapshot, which includes a temperature taken at the
  // booth. A referral stands for one observed symptom, so a traveller referred by the officer is
  // not judged on the declaration alone when the pass is scanned again.
  const referral = referralOf(state, screening.client_uuid)
  return {
    ...judged(pass, screening.self_screen_snapshot ?? pass.declared, referral ? 1 : 0),
    primary_screening_id: screening.id,
    recorded_at: pass.used_at,
    recorded_poe_code: screening.poe_code,
    recorded_poe_name: screening.poe_code,
    referral: referral && {
      notification_uuid: referral.client_uuid,
      notification_id: referral.id,
      status: referral.status,
    },
  }
}

function screeningOf(pass: PassRow, declared: SelfScreenDeclaration) {
  // The declaration is stored whole as the snapshot and also spread over the columns of an
  // ordinary screening. Any sex but MALE or FEMALE becomes UNKNOWN, and without a temperature its
  // value is null.
  const { sex, temperature } = declared
  return {
    client_uuid: randomUUID(),
    captured_at: serverTime(),
    device_id: PASS_DEVICE,
    record_version: 1,
    poe_code: pass.poe_code,
    public_ref: pass.public_ref,
    self_screen_snapshot: declared,
    traveler_direction: 'ENTRY',
    gender: sex === 'MALE' || sex === 'FEMALE' ? sex : 'UNKNOWN',
    traveler_full_name: declared.traveller_full_name,
    traveler_dob: declared.date_of_birth,
    traveler_nationality_country_code: declared.nationality_country_code,
    traveler_origin_country_code: declared.from_country_code,
    travel_document_type: declared.travel_document_type,
    travel_document_number: pass.document_number,
    phone_number: declared.phone,
    email: declared.email,
    destination_address_text: declared.in_country_address,
    countries_visited_json: JSON.stringify(declared.visited_country_codes),
    conveyance_type: declared.conveyance_type,
    conveyance_identifier: declared.conveyance_identifier,
    temperature_value: temperature?.value ?? null,
    temperature_unit: temperature && (temperature.unit === 'F' ? 'F' : 'C'),
  } as const
}
