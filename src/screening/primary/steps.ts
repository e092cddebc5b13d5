import { journeyRules } from './journey/journeyDetails'
import type { UnmetRequirement } from './journey/journeyGaps'

const STEPS = ['who', 'journey', 'contact', 'health'] as const
export type CaptureStep = (typeof STEPS)[number]

export const STEP_TITLES: Readonly<Record<CaptureStep, string>> = {
  who: 'Traveller',
  journey: 'Journey',
  contact: 'Contact in Kavelia',
  health: 'Health check',
}

/** The requirements that each step of the capture form settles. */
export const STEP_FIELDS: Readonly<Record<CaptureStep, readonly string[]>> = {
  who: ['direction', 'name', 'gender'],
  journey: ['origin', 'visited', 'conveyance', 'conveyanceId'],
  contact: ['email', 'phone', 'address'],
  health: ['temp', 'symptoms'],
}

export type StepState = 'done' | 'now' | 'todo' | 'miss'
export type GapsByStep = Record<CaptureStep, UnmetRequirement[]>

/** The steps that are shown: who leaves is not asked for contact details. */
export function stepOrder(direction: string | null | undefined): CaptureStep[] {
  const { contact } = journeyRules(direction)
  return STEPS.filter(step => step !== 'contact' || contact)
}

export function stepOfField(key: string): CaptureStep | '' {
  return STEPS.find(step => STEP_FIELDS[step].includes(key)) ?? ''
}

export function gapsByStep(requirements: readonly UnmetRequirement[]): GapsByStep {
  const gapsOf = (step: CaptureStep) => requirements.filter(({ key }) => stepOfField(key) === step)
  return {
    who: gapsOf('who'),
    journey: gapsOf('journey'),
    contact: gapsOf('contact'),
    health: gapsOf('health'),
  }
}

interface StepProgress {
  missing: GapsByStep
  /** The open step. */
  active: CaptureStep | null
  /** A save was refused. */
  tried: boolean
}

export function stepState(step: CaptureStep, { missing, active, tried }: StepProgress): StepState {
  if (missing[step].length === 0) return 'done'
  if (tried) return 'miss'
  return step === active ? 'now' : 'todo'
}

export function firstStepWithGaps(
  steps: readonly CaptureStep[],
  missing: GapsByStep,
): CaptureStep | '' {
  return steps.find(step => missing[step].length > 0) ?? ''
}

interface OpenStep {
  step: CaptureStep | null
  gaps: number
}

/** Whether the officer has just settled the last gap of the step that stays open. */
export function gapsJustCleared(before: OpenStep, after: OpenStep): boolean {
  return after.step !== null && after.step === before.step && before.gaps > 0 && after.gaps === 0
}
