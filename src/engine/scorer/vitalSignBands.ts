import type { Bounds } from '../rules/figures'
import type { EngineVitals } from './findings'
import type { VitalAlert, VitalKey } from './types'

/** A range of one vital sign. `{value}` in the message stands for the reading. */
export interface VitalSignBand extends Bounds, VitalAlert {
  flag?: string
  warning?: string
  emergency?: true
}

/** The first band that holds the reading gives the alert. */
export const VITAL_SIGN_BANDS: {
  key: VitalKey
  figure: keyof EngineVitals
  bands: VitalSignBand[]
}[] = [
  {
    key: 'temperature',
    figure: 'temperature_c',
    bands: [
      {
        below: 35,
        level: 'CRITICAL',
        msg: 'Hypothermia (<35°C) — verify reading and warm patient.',
        flag: 'HYPOTHERMIA',
        emergency: true,
      },
      {
        below: 36,
        level: 'WARNING',
        msg: 'Low temperature (35–35.9°C) — possible mild hypothermia.',
      },
      {
        from: 40.5,
        level: 'CRITICAL',
        msg: 'Extreme hyperpyrexia ≥40.5°C — immediate cooling and EMERGENCY triage.',
        flag: 'EXTREME_FEVER',
        emergency: true,
      },
      {
        from: 39.5,
        level: 'HIGH',
        msg: 'High fever ≥39.5°C — antipyretic, IV access, urgent assessment.',
        warning: 'High fever ≥39.5°C',
      },
      {
        from: 38.5,
        level: 'ELEVATED',
        msg: 'Fever ≥38.5°C — meets WHO febrile illness threshold.',
      },
      {
        from: 37.5,
        level: 'MILD',
        msg: 'Low-grade fever 37.5–38.4°C — document carefully.',
      },
    ],
  },
  {
    key: 'pulse',
    figure: 'pulse_rate',
    bands: [
      {
        below: 35,
        level: 'CRITICAL',
        msg: 'Severe bradycardia (<35 bpm) — cardiac emergency.',
        flag: 'SEVERE_BRADYCARDIA',
        emergency: true,
      },
      {
        below: 50,
        level: 'HIGH',
        msg: 'Bradycardia (35–49 bpm) — assess for cardiac or drug cause.',
      },
      {
        above: 160,
        level: 'CRITICAL',
        msg: 'Severe tachycardia (>160 bpm) — shock, sepsis, or arrhythmia.',
        flag: 'SEVERE_TACHYCARDIA',
        emergency: true,
      },
      {
        above: 120,
        level: 'HIGH',
        msg: 'Significant tachycardia (>120 bpm) — assess hydration and sepsis.',
        warning: 'Significant tachycardia >120 bpm',
      },
      {
        above: 100,
        level: 'MILD',
        msg: 'Mild tachycardia (100–120 bpm) — monitor.',
      },
    ],
  },
  {
    key: 'respiratory',
    figure: 'respiratory_rate',
    bands: [
      {
        below: 8,
        level: 'CRITICAL',
        msg: 'Respiratory rate <8 — respiratory failure imminent.',
        flag: 'RESP_FAILURE',
        emergency: true,
      },
      {
        from: 30,
        level: 'CRITICAL',
        msg: 'Respiratory rate ≥30 — meets WHO EMERGENCY threshold. Oxygen immediately.',
        flag: 'RESP_DISTRESS',
        emergency: true,
      },
      {
        from: 25,
        level: 'HIGH',
        msg: 'Respiratory rate 25–29 — significant distress. URGENT assessment.',
        warning: 'High respiratory rate',
      },
      {
        from: 20,
        level: 'MILD',
        msg: 'Respiratory rate 20–24 — mildly elevated. Monitor.',
      },
    ],
  },
  {
    key: 'spo2',
    figure: 'oxygen_saturation',
    bands: [
      {
        below: 90,
        level: 'CRITICAL',
        msg: 'SpO₂ {value}% — CRITICAL HYPOXIA. WHO emergency threshold is SpO₂ <90%. Supplemental oxygen immediately. EMERGENCY referral.',
        flag: 'CRITICAL_HYPOXIA',
        emergency: true,
      },
      {
        below: 94,
        level: 'HIGH',
        msg: 'SpO₂ {value}% — low. WHO supplemental oxygen recommended. Urgent reassessment.',
        warning: 'Hypoxia SpO2 <94%',
      },
      {
        below: 96,
        level: 'MILD',
        msg: 'SpO₂ {value}% — borderline. Monitor closely.',
      },
    ],
  },
  {
    key: 'bp',
    figure: 'bp_systolic',
    bands: [
      {
        below: 70,
        level: 'CRITICAL',
        msg: 'BP <70 mmHg — severe shock. IV access + fluids IMMEDIATELY.',
        flag: 'SHOCK',
        emergency: true,
      },
      {
        below: 90,
        level: 'HIGH',
        msg: 'Hypotension <90 mmHg systolic — possible septic/hypovolemic shock.',
        warning: 'Hypotension',
      },
      {
        above: 180,
        level: 'HIGH',
        msg: 'Hypertensive urgency >180 mmHg — assess for hypertensive emergency.',
      },
    ],
  },
]
