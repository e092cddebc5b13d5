export interface PatternAlert {
  level: 'info' | 'medium' | 'high' | 'critical'
  title: string
  desc: string
}

/** What a rule gives: its alert, or false when it does not hold. */
export type Raised = PatternAlert | false

export function patternAlert(level: PatternAlert['level'], title: string, desc: string) {
  return { level, title, desc }
}
