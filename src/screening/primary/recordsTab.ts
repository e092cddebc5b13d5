/**
 * Fixes the periods and the page size for listing records.
 */
export const RECORD_PERIODS = ['Today', 'Yesterday', 'Last 7 days'] as const
export const RECORDS_PAGE_SIZE = 50
