/**
 * Holds the fixed reasons for voiding a record, as literal types.
 */
export const VOID_REASONS = [
  'Duplicate entry — traveller already recorded',
  'Wrong traveller — details belong to someone else',
  'Test or training record',
] as const
