/*
 * Lists the war room's sections in order and adds to each the number of its items in the case
 * file.
 */
import type { AlertCaseFile } from '../lifecycle/caseFile/caseFile'

const SECTIONS = [
  { id: 'overview', label: 'Overview' },
  { id: 'case', label: 'Case file' },
  { id: 'advisor', label: 'Advisor' },
  { id: 'followups', label: 'Tasks', counted: 'blockers', tone: 'warning' },
  { id: 'timeline', label: 'Timeline', counted: 'timeline' },
  { id: 'evidence', label: 'Evidence', counted: 'evidence' },
  { id: 'comments', label: 'Comments', counted: 'comments' },
  { id: 'comms', label: 'Notifications' },
  { id: 'breach', label: 'Breaches', counted: 'breach_reports' },
] as const

export type SectionId = (typeof SECTIONS)[number]['id']

/**
 * `counted` names the case file list whose length is shown. A length of 0 becomes `undefined`, as
 * does the count of a section without such a list.
 */
export function warRoomSections(caseFile: AlertCaseFile) {
  return SECTIONS.map(section => ({
    ...section,
    count: ('counted' in section && caseFile[section.counted].length) || undefined,
  }))
}
