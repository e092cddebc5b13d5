import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'

export declare function directionLabel(code: unknown): string
export declare function sexLabel(code: unknown): string
export declare function captureQueueLabel(code: unknown): string
export declare function priorityLabel(code: unknown): string
export declare function priorityTone(code: unknown): 'critical' | 'high' | 'normal'
export declare function quickSymptomNames(value: unknown): string[]
export declare function travellerSummaryLine(
  record: Partial<PrimaryScreeningRecord> | null | undefined,
  translate?: (text: string) => string,
): string
