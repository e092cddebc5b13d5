/*
 * Lays out what is known of the traveller: three fixed sections of labelled rows, and an entry for
 * each country of the journey. Codes are put into words on the way, while free text is passed on
 * nearly as it stands. Missing values do not remove a row, so the layout is the same for each
 * case.
 */
import type { AuthSession } from '@/records/access/session'
import { formatDateTime } from '@/records/time/timeText'
import { looseText, readCount } from '@/records/values'
import { travelRoleLabel } from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import { dotted, NO_VALUE, sentenceCase, yearsText } from '@/shell/wording'
import type { Entry, Section } from '../../views'
import {
  codeWords,
  countryText,
  detailRow,
  districtPlaceName,
  sexText,
  shownWords,
} from '../../words'
import type { SecondaryCaseDetail } from './caseDetail'

/**
 * For values that are joined into a longer text, where `detailRow` could not tell that one part is
 * missing.
 */
const orDash = (value: unknown) => looseText(value) || NO_VALUE

/**
 * `user` serves only to name the destination district.
 */
export function travellerSections(held: SecondaryCaseDetail, user: AuthSession): Section[] {
  // A stay that is missing, unreadable or 0 leaves the row without a value, not with "0 days".
  const days = readCount(held.planned_length_of_stay_days)
  // The dash keeps the place of the name, so a phone number without a name is not mistaken for
  // one.
  const contact = dotted(orDash(held.emergency_contact_name), held.emergency_contact_phone)
  // Joined in the same way: an identifier without a known type follows a dash.
  const conveyance = dotted(orDash(codeWords(held.conveyance_type)), held.conveyance_identifier)
  const district = districtPlaceName(held.destination_district_code, user)
  // The marks are written by hand, so adding or moving a section means renumbering them. Trimming
  // turns a name made only of blanks into an empty text. The arrival is the one time here that is
  // formatted with 'wall' instead of the default of `formatDateTime`.
  return [
    {
      mark: '1',
      title: t('Identity'),
      rows: [
        detailRow(t('Full Name'), held.traveler_full_name?.trim(), { missing: t('Name missing') }),
        detailRow(t('Gender'), sexText(held.traveler_gender)),
        detailRow(t('Age'), yearsText(held.traveler_age_years)),
        detailRow(t('Date of Birth'), held.traveler_dob),
        detailRow(t('Nationality'), countryText(held.traveler_nationality_country_code)),
        detailRow(t('Occupation'), held.traveler_occupation),
        detailRow(t('Document Type'), codeWords(held.travel_document_type)),
        detailRow(t('Document No.'), held.travel_document_number),
      ],
    },
    {
      mark: '2',
      title: t('Contact & Destination'),
      rows: [
        detailRow(t('Phone'), held.phone_number),
        detailRow(t('Alt. Phone'), held.alternative_phone),
        detailRow(t('Email'), held.email),
        detailRow(t('Residence'), countryText(held.residence_country_code)),
        detailRow(t('Home Address'), held.residence_address_text),
        detailRow(t('Destination District'), district),
        detailRow(t('Address in Kavelia'), held.destination_address_text),
        detailRow(t('Emergency Contact'), contact),
      ],
    },
    {
      mark: '3',
      title: t('Travel Itinerary'),
      rows: [
        detailRow(t('Journey Start'), countryText(held.journey_start_country_code)),
        detailRow(t('Embarkation Port'), held.embarkation_port_city),
        detailRow(t('Conveyance'), conveyance),
        detailRow(t('Seat'), held.seat_number),
        detailRow(t('Arrival'), formatDateTime(held.arrival_datetime, 'wall')),
        detailRow(t('Purpose'), sentenceCase(held.purpose_of_travel)),
        detailRow(t('Planned Stay'), days ? tf('{days} days', { days }) : ''),
      ],
    },
  ]
}

/**
 * Entries keep the order of the list, and no role is left out; only the tone sets VISITED apart
 * from the others.
 */
export function countriesVisited({ travel_countries }: SecondaryCaseDetail): Entry[] {
  // Either date may be missing: an arrival on 2026-03-01 without a departure reads "2026-03-01 →
  // —", so the side that is unknown stays visible.
  return travel_countries.map(({ country_code, travel_role, arrival_date, departure_date }) => ({
    title: countryText(country_code),
    tag: {
      text: shownWords(travelRoleLabel(travel_role)),
      tone: travel_role === 'VISITED' ? 'info' : 'neutral',
    },
    lines: [`${orDash(arrival_date)} → ${orDash(departure_date)}`],
  }))
}
