/*
 * Turns the measured vital signs into sentences for the report. A table holds, for each figure, an
 * ordered list of ranges with a text, and one function walks the table, finds the first range that
 * fits and puts the figure into its text. The lines follow the order of the table, whatever the
 * order of the input. Temperature differs from the other figures: it is shown with one decimal,
 * and a missing reading is reported instead of passed over.
 */
import { type Bounds, isWithin, readFigure } from '../rules/figures'
import type { EngineVitals } from '../scorer/findings'

/**
 * Ranges within one figure overlap on purpose, so their order carries meaning. Readings for high
 * values run from the highest limit down and those for low values from the lowest limit up; a new
 * reading must be put in its place in that sequence.
 */
interface Reading extends Bounds {
  /** `{value}` stands for the figure. */
  text: string
}

/**
 * Has no real lower limit, so any number fits. It must stay the last reading of its figure, since
 * readings after it would never be reached. Temperature and oxygen saturation end with it and so
 * describe normal values too; the other three figures have no such entry.
 */
const ANY_FIGURE: Bounds = { from: -Infinity }

/** The first reading that a figure fits tells what it means; a figure that fits none is normal. */
const VITAL_SIGNS: { figure: keyof EngineVitals; readings: Reading[] }[] = [
  {
    figure: 'temperature_c',
    readings: [
      {
        from: 40.5,
        text: 'Temperature {value}°C — extreme hyperpyrexia. This is a medical emergency threshold: bacterial sepsis, severe malaria and heat stroke are the leading differentials. Evaporative cooling is required at once.',
      },
      {
        from: 39.5,
        text: 'Temperature {value}°C — significant hyperpyrexia. Above 39.5°C the textbook gives a positive likelihood ratio for bacteraemia of more than 4.0, and several IHR-priority pathogens (Ebola, Lassa, Marburg, meningococcal disease) reach this range.',
      },
      {
        from: 38.5,
        text: 'Temperature {value}°C — meets WHO febrile illness threshold. This is the standard cut-off of the WHO AFRO IDSR case definitions for febrile syndrome screening.',
      },
      {
        from: 37.5,
        text: 'Temperature {value}°C — low-grade fever. This is below the standard IHR alert threshold, but relevant in early viral illness or after antipyretics taken before arrival.',
      },
      {
        below: 35,
        text: 'Temperature {value}°C — HYPOTHERMIA. This is paradoxical after travel in the tropics and may mean septic shock, severe malaria with circulatory compromise or a measurement artefact. Verify at once with a second reading.',
      },
      {
        ...ANY_FIGURE,
        text: 'Temperature {value}°C — within normal range. Absence of fever lowers the probability of acute viral haemorrhagic fever and of most bacterial sepsis, but does not exclude early incubation, a fever masked by antipyretics or non-febrile diseases.',
      },
    ],
  },
  {
    figure: 'oxygen_saturation',
    readings: [
      {
        below: 88,
        text: 'SpO₂ {value}% — CRITICAL HYPOXIA. WHO counts a value below 90% as severe respiratory compromise. At {value}%, supplemental oxygen is immediately lifesaving. This finding alone meets the SARI emergency criteria.',
      },
      {
        below: 90,
        text: 'SpO₂ {value}% — severe hypoxia below WHO emergency threshold of 90%. Give oxygen at once. This finding raises the SARI pathway whatever else is found.',
      },
      {
        below: 94,
        text: 'SpO₂ {value}% — moderate hypoxia. The WHO IMCI threshold for oxygen is below 90%, but 90–94% warrants close monitoring and low-flow oxygen where available.',
      },
      {
        ...ANY_FIGURE,
        text: 'SpO₂ {value}% — within acceptable range. Severe respiratory disease is less likely, though early or upper respiratory illness may still show a normal saturation.',
      },
    ],
  },
  {
    figure: 'pulse_rate',
    readings: [
      {
        above: 150,
        text: 'Pulse {value} bpm — severe tachycardia. At this rate cardiac output begins to fall; shock from sepsis, haemorrhage or severe dehydration are the leading differentials. Gain IV access and assess fluids at once.',
      },
      {
        above: 120,
        text: 'Pulse {value} bpm — significant tachycardia consistent with early sepsis, dehydration, or high fever response. Correlate with temperature and blood pressure to look for shock.',
      },
      {
        above: 100,
        text: 'Pulse {value} bpm — mild tachycardia, commonly seen with fever (heart rate rises ~10 bpm per °C of fever). Without other signs of shock this may be the physiological response to fever.',
      },
      {
        below: 50,
        text: "Pulse {value} bpm — bradycardia. In typhoid fever this is Faget's sign (relative bradycardia despite high fever); it is also seen in the recovery phase of dengue haemorrhagic fever. Verify the cardiac history.",
      },
    ],
  },
  {
    figure: 'respiratory_rate',
    readings: [
      {
        from: 30,
        text: 'Respiratory rate {value}/min — meets WHO emergency threshold (≥30 = severe respiratory distress). This activates the SARI protocol; together with the SpO₂ it sets the triage category to EMERGENCY per WHO IMCI.',
      },
      {
        from: 25,
        text: 'Respiratory rate {value}/min — elevated. In adults WHO IMCI calls 20/min a concern and 30/min an emergency. At {value}/min, this is a moderate concern warranting URGENT triage review.',
      },
      {
        below: 10,
        text: 'Respiratory rate {value}/min — critically reduced. Verify the measurement: this means CNS depression (a neurological syndrome or the effect of a drug) or a measurement error.',
      },
    ],
  },
  {
    figure: 'bp_systolic',
    readings: [
      {
        below: 80,
        text: 'BP {value} mmHg systolic — SEVERE HYPOTENSION. This is haemodynamic shock: gain IV access and give fluids at once. In viral haemorrhagic fever or severe sepsis more than 50% die within 24 hours without intervention.',
      },
      {
        below: 90,
        text: 'BP {value} mmHg systolic — hypotension meeting WHO shock threshold. With fever and infection think of septic shock, haemorrhagic fever with vascular leak or severe dehydration from cholera.',
      },
      {
        above: 180,
        text: 'BP {value} mmHg systolic — hypertensive urgency. Pre-existing hypertension is more likely, though severe pain from an infection (peritonitis, meningitis) can raise the pressure.',
      },
    ],
  },
]

/**
 * Stands in for the temperature line when there is no figure, so that the gap itself shows in the
 * report.
 */
const NO_TEMPERATURE =
  'Temperature not recorded. A reading is strongly recommended for a complete IHR screening; without it the temperature-dependent onset modifiers cannot be computed.'

/** What the vital signs mean, one line each. The temperature always has one. */
export function narrateVitalSigns(vitals: EngineVitals): string[] {
  // Each row of the table gives one line or none, and flatMap drops the empty results.
  return VITAL_SIGNS.flatMap(({ figure, readings }) => {
    // Null is the one result treated as not recorded. The test below compares with null and not
    // for truthiness, so a figure of 0 goes on to the readings.
    const value = readFigure(vitals[figure])
    const isTemperature = figure === 'temperature_c'
    if (value === null) return isTemperature ? [NO_TEMPERATURE] : []
    // A temperature of 39.7 would also fit the ranges from 38.5 and from 37.5, but the one from
    // 39.5 comes earlier and wins. An oxygen saturation of 92 passes over the limits 88 and 90 and
    // stops at the one below 94.
    const reading = readings.find(bounds => isWithin(bounds, value))
    // Reached by normal values of pulse, respiratory rate and blood pressure: a pulse of 72 is
    // neither above 100 nor below 50 and adds no line.
    if (!reading) return []
    // Some texts name the figure twice, such as the one for critical hypoxia, hence replaceAll. A
    // temperature of 39 prints as 39.0. Rounding happens after the range is chosen and has no
    // influence on the choice.
    return [reading.text.replaceAll('{value}', isTemperature ? value.toFixed(1) : String(value))]
  })
}
