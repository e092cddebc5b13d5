/*
 * Keeps a catalogue of report columns, grouped by category as short tuples, and turns it into
 * plain rows that give a column's key, label, category and whether it is switched on. The
 * flattening happens once, when the module loads, and the rows keep the order of the table. The
 * picker at the end chooses from those rows and returns switched-on copies, so the shared rows
 * keep their own settings. A new column is added to the table alone, since the other two are
 * derived from it.
 */
import type { Fields } from '../../state'

/** Key, label, and whatever sets the column apart from an optional count that is switched off. */
type Column = [key: string, label: string, more?: Fields]

/**
 * Spread into a column's third element to override the `is_enabled: 0` that the flattening sets
 * first. It is the number 1, like the 0 it replaces, not a boolean.
 */
const ON = { is_enabled: 1 }
/**
 * Builds on ON, so a required column cannot be left switched off by mistake.
 */
const REQUIRED = { ...ON, is_required: 1 }

/**
 * A column is switched on only if its third element says so: `who_notified` has one that sets just
 * the type and the aggregation, so it stays off. Keys have to be unique across categories, because
 * `totalsAnd` looks them up without the category, and a key that starts with `total_` is picked
 * there without being asked for.
 */
const BASELINE: Record<string, Column[]> = {
  CORE: [['total_screened', 'Total screened', REQUIRED]],
  GENDER: [
    ['total_male', 'Total male', REQUIRED],
    ['total_female', 'Total female', REQUIRED],
  ],
  AGE: [
    ['age_under_5', 'Under 5 years'],
    ['age_5_14', '5 to 14 years'],
    ['age_15_49', '15 to 49 years'],
    ['age_50_plus', '50 years and over'],
  ],
  SYMPTOMS: [
    ['total_symptomatic', 'Total symptomatic', REQUIRED],
    ['total_asymptomatic', 'Total asymptomatic', REQUIRED],
    ['fever_above_38', 'Fever ≥ 38 °C', ON],
    ['cough', 'Cough'],
    ['difficulty_breathing', 'Difficulty breathing'],
    ['diarrhoea', 'Diarrhoea'],
    ['vomiting', 'Vomiting'],
    ['rash', 'Rash'],
    ['jaundice', 'Jaundice'],
    ['bleeding', 'Unexplained bleeding'],
  ],
  DISEASE: [
    ['suspected_vhf', 'Suspected haemorrhagic fever', ON],
    ['suspected_cholera', 'Suspected cholera', ON],
    ['suspected_mpox', 'Suspected mpox'],
    ['suspected_measles', 'Suspected measles'],
    ['suspected_yellow_fever', 'Suspected yellow fever'],
    ['suspected_meningitis', 'Suspected meningitis'],
    ['suspected_polio', 'Acute flaccid paralysis'],
    ['suspected_sari', 'Severe acute respiratory infection'],
    ['suspected_plague', 'Suspected plague'],
  ],
  OUTCOMES: [
    ['ill_travellers_detected', 'Ill travellers detected', ON],
    ['isolated_on_site', 'Isolated on site', ON],
    ['referred_to_hospital', 'Referred to hospital'],
    ['quarantined', 'Quarantined'],
    ['contacts_listed', 'Contacts listed'],
    ['boarding_denied', 'Denied boarding'],
    ['deaths', 'Deaths on arrival or on board'],
  ],
  TRAVEL: [
    ['arrivals', 'Arriving travellers'],
    ['departures', 'Departing travellers'],
    ['in_transit', 'Travellers in transit'],
    ['from_affected_areas', 'From affected areas'],
  ],
  CONVEYANCE: [
    ['aircraft_inspected', 'Aircraft inspected'],
    ['ships_inspected', 'Ships inspected'],
    ['vehicles_inspected', 'Vehicles inspected'],
    ['conveyances_disinfected', 'Conveyances disinfected'],
  ],
  ENVIRONMENT: [
    [
      'water_chlorine',
      'Free chlorine in water (mg/l)',
      {
        ...ON,
        data_type: 'DECIMAL',
        aggregation_fn: 'AVG',
        min_value: '0.00',
        max_value: '5.00',
        help_text: 'The lowest reading of the week',
      },
    ],
    ['last_vector_check', 'Last vector check', { ...ON, data_type: 'DATE', aggregation_fn: 'MAX' }],
    ['food_premises_inspected', 'Food premises inspected'],
  ],
  VACCINE: [
    ['yf_certificates_checked', 'Yellow fever certificates checked'],
    ['yf_certificates_missing', 'Without a valid certificate'],
    ['vaccinated_on_site', 'Vaccinated on site'],
  ],
  LAB: [
    ['samples_collected', 'Samples collected'],
    ['samples_sent', 'Samples sent'],
    ['samples_positive', 'Positive results'],
    ['samples_pending', 'Results pending'],
  ],
  QUALITY: [
    [
      'screening_coverage',
      'Travellers screened (%)',
      { ...ON, data_type: 'PERCENT', aggregation_fn: 'AVG' },
    ],
    [
      'scanner_working',
      'Thermal scanner working',
      { ...ON, data_type: 'BOOLEAN', aggregation_fn: 'COUNT' },
    ],
    [
      'ppe_stock',
      'Protective equipment stock',
      {
        ...ON,
        data_type: 'SELECT',
        aggregation_fn: 'LATEST',
        select_options: ['Enough', 'Running low', 'Out of stock'],
      },
    ],
    [
      'officer_in_charge',
      'Officer in charge',
      { ...ON, data_type: 'TEXT', aggregation_fn: 'NONE' },
    ],
    ['staff_on_duty', 'Staff on duty'],
    ['who_notified', 'WHO notified', { data_type: 'BOOLEAN', aggregation_fn: 'COUNT' }],
  ],
}

/**
 * `more` is spread last so that it wins over the default 0. For example, `cough` under SYMPTOMS
 * becomes a row with `is_enabled: 0`, while `fever_above_38` ends with 1.
 */
export const BASELINE_COLUMNS = Object.entries(BASELINE).flatMap(([category, columns]) =>
  columns.map(([column_key, column_label, more]) => ({
    column_key,
    column_label,
    category,
    is_enabled: 0,
    ...more,
  })),
)

/** The five totals and the named columns of the baseline, all switched on. */
export function totalsAnd(...keys: string[]) {
  // The result follows the order of the baseline, not of the arguments, and a key that matches no
  // column is silently ignored. The copies are shallow, so a list such as `select_options` is
  // still shared with the baseline.
  return BASELINE_COLUMNS.filter(
    ({ column_key }) => column_key.startsWith('total_') || keys.includes(column_key),
  ).map(column => ({ ...column, ...ON }))
}
