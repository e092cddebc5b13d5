import type { UnmetRequirement } from './journey/journeyGaps'

export type CaptureStep = 'who' | 'journey' | 'contact' | 'health'
export type StepState = 'done' | 'now' | 'todo' | 'miss'
export type GapsByStep = Record<CaptureStep, UnmetRequirement[]>

export declare function stepOrder(direction: string | null | undefined): CaptureStep[]
export declare function stepOfField(key: string): CaptureStep | ''
export declare function gapsByStep(requirements: readonly UnmetRequirement[]): GapsByStep
export declare function stepState(
  step: CaptureStep,
  state: { missing: GapsByStep; active: CaptureStep | null; tried: boolean },
): StepState
export declare function firstStepWithGaps(
  steps: readonly CaptureStep[],
  missing: GapsByStep,
): CaptureStep | ''
export declare function gapsJustCleared(
  before: { step: CaptureStep | null; gaps: number },
  after: { step: CaptureStep | null; gaps: number },
): boolean
