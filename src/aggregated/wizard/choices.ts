/*
 * Supplies the fixed options offered in the design of a template: how often it is reported, its
 * accent colour and the preset that its columns start from. Frequencies and presets share one
 * shape, whose value is typed by a union, so an option outside that union does not compile.
 */
import type { IconName } from '@/shell/widgets/icons'
import { DEFAULT_COLOUR, type ReportingFrequency } from '../model/template'

interface Choice<Value> {
  value: Value
  label: string
  hint: string
  icon: IconName
}

export const FREQUENCIES: readonly Choice<ReportingFrequency>[] = [
  { value: 'DAILY', label: 'Daily', hint: 'End-of-day', icon: 'sun' },
  { value: 'WEEKLY', label: 'Weekly', hint: 'By Monday', icon: 'calendar' },
  { value: 'MONTHLY', label: 'Monthly', hint: 'Month close', icon: 'table' },
  { value: 'QUARTERLY', label: 'Quarterly', hint: 'Every quarter', icon: 'chart' },
  { value: 'AD_HOC', label: 'Ad-hoc', hint: 'On demand', icon: 'bolt' },
  { value: 'EVENT', label: 'Event', hint: 'Outbreak/sitrep', icon: 'siren' },
]

/**
 * The default comes first and is taken from the model, so a design without a colour of its own can
 * still match an entry here.
 */
export const ACCENT_COLOURS = [
  DEFAULT_COLOUR,
  '#059669',
  '#DC2626',
  '#9333EA',
  '#CA8A04',
  '#0F172A',
  '#EA580C',
  '#0284C7',
]

export type Preset = 'BLANK' | 'WHO' | 'DAILY' | 'CLONE'

/**
 * The 57 of the WHO preset stands in both its hint and its columnCount, so a change has to touch
 * the two.
 */
export const PRESETS: readonly (Choice<Preset> & { columnCount?: number })[] = [
  { value: 'BLANK', label: 'Blank', hint: 'Core columns only — 7 fixed fields', icon: 'document' },
  {
    value: 'WHO',
    label: 'WHO AFRO IDSR baseline',
    hint: 'Full 57-column WHO AFRO + IHR + RTSL baseline',
    icon: 'globe',
    columnCount: 57,
  },
  {
    value: 'DAILY',
    label: 'Daily POE tally',
    hint: 'Lightweight daily screening count',
    icon: 'chart',
    columnCount: 9,
  },
  {
    value: 'CLONE',
    label: 'Clone existing template',
    hint: 'Start from one of your published templates',
    icon: 'copy',
  },
]
