/*
 * Builds the report section that tells the officer what to do, as one list ordered by urgency.
 * Isolation comes first, then the top disease's own actions, the actions its flags call for, the
 * duty to document, and the laboratory tests. The array literal fixes that order, so moving a
 * spread changes the priority that the section text promises.
 */
import type { GlobalFlag } from '../../scorer/types'
import type { SectionWriter } from '../reportFacts'

const ORDER_OF_ACTIONS =
  'The actions below are required by the clinical assessment, the triage override rules, the WHO guidance on the disease and the notification requirements of IHR 2005. They stand in order of priority.'

/**
 * Kept apart from the flag table because it has to stand before the disease's own actions, while
 * the table's entries follow them.
 */
const ISOLATION = 'IMMEDIATE ISOLATION — Full IPC precautions before any other action.'

/** What a flag of the case adds to the disease's own actions. */
const FLAG_ACTIONS: [flag: GlobalFlag, action: string][] = [
  [
    'NEEDS_IHR_NOTIFICATION',
    'NOTIFY IHR NATIONAL FOCAL POINT within 24 hours per IHR 2005 Article 6.',
  ],
  ['NEEDS_EMERGENCY_REFERRAL', 'EMERGENCY MEDICAL REFERRAL — do not delay for documentation.'],
  [
    'AFP_SURVEILLANCE_ACTIVATED',
    'AFP SURVEILLANCE: Collect bilateral stool specimens within 14 days. Notify WHO GPEI surveillance officer.',
  ],
  [
    'CHOLERA_PROTOCOL_ACTIVATED',
    'CHOLERA PROTOCOL: Aggressive ORS/IV rehydration immediately. Enteric precautions. GTFCC notification.',
  ],
  [
    'RABIES_PROTOCOL_ACTIVATED',
    'RABIES: Once symptomatic, virtually 100% fatal. Palliative care referral. Assess bite history for contact tracing.',
  ],
  [
    'BIOTERRORISM_PROTOCOL_ACTIVATED',
    'BIOTERRORISM PROTOCOL: Notify law enforcement and national health security authority simultaneously with WHO.',
  ],
]

/**
 * The table sets the order of the flag actions, not the flags themselves: a case flagged for AFP
 * surveillance and then IHR notification still lists the notification first.
 */
export const recommendedActions: SectionWriter = ({ isNonCase, topRow, flags }) => {
  if (isNonCase || !topRow) return null
  return {
    id: 'recommended_actions',
    title: 'IMMEDIATE ACTIONS REQUIRED',
    level: 'critical',
    body: ORDER_OF_ACTIONS,
    bullets: [
      ...(flags.includes('NEEDS_IMMEDIATE_ISOLATION') ? [ISOLATION] : []),
      ...topRow.immediate_actions,
      ...FLAG_ACTIONS.filter(([flag]) => flags.includes(flag)).map(([, action]) => action),
      'DOCUMENT ALL FINDINGS in Castrel secondary screening record before releasing or escalating.',
      ...topRow.recommended_tests.map(test => `LAB: ${test}`),
    ],
  }
}
