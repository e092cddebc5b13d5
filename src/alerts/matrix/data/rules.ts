// What IHR 2005 and the 7-1-7 target ask for. @translated

export const MATRIX_TABS = [
  { id: 't1', label: 'Tier 1' },
  { id: 't2', label: 'Tier 2' },
  { id: 'annex', label: 'Annex 2' },
  { id: '717', label: '7-1-7' },
  { id: 'esc', label: 'Escalation' },
  { id: 'pheic', label: 'PHEIC' },
] as const

/**
 * Shared by the questions of Annex 2 and the conditions of a PHEIC.
 */
export interface Criterion {
  /**
   * Unique within one list only: `spread` stands in both, so a view that mixes the lists needs
   * more than this as its key.
   */
  key: string
  title: string
  description: string
  /**
   * Given for the Annex 2 questions and left out for a PHEIC, so a reader has to allow for
   * undefined. The texts begin with a small letter, to follow on from other words.
   */
  example?: string
}

/**
 * Two yes out of these four call for a notification, as the ladder below says in words. Yellow
 * fever in a passenger from a district that never had it answers `unusual` and `spread` with yes,
 * which is enough. A question added or removed here would make the ladder's "2 of 4" wrong.
 */
export const ANNEX2_CRITERIA: readonly Criterion[] = [
  {
    key: 'serious',
    title: 'Serious public health impact?',
    description:
      'Cases or deaths are many for this place and time, could become so, or need outside help.',
    example: 'several deaths from fever with bleeding in one village.',
  },
  {
    key: 'unusual',
    title: 'Unusual or unexpected?',
    description:
      'The cause is unknown, or the disease is new to the area, out of season or more severe than usual.',
    example: 'yellow fever in a district that has never reported it.',
  },
  {
    key: 'spread',
    title: 'Significant risk of international spread?',
    description:
      'The event is linked to another country, or people, goods or vectors are likely to carry it across a border.',
    example: 'an infectious passenger on an international flight or bus.',
  },
  {
    key: 'trade',
    title: 'Significant risk of international travel or trade restrictions?',
    description:
      'Similar events have led to restrictions, or this one involves exports, tourism or foreign media.',
    example: 'a neighbouring country considers closing a crossing because of cholera.',
  },
]

/**
 * Each title continues its number, with singular or plural written in, so a change from 1 to 2
 * must also change "day". The spans follow one another: an event that emerges on day 0 is detected
 * by day 7, notified by day 8 and answered by day 15. As 7 occurs twice, `days` cannot identify an
 * entry.
 */
export const TARGETS_717 = [
  {
    days: 7,
    title: 'days to detect',
    description: 'From emergence until the public health system identifies the event.',
  },
  {
    days: 1,
    title: 'day to notify',
    description: 'From detection to notifying the authorities and starting the investigation.',
  },
  {
    days: 7,
    title: 'days to respond',
    description: 'From notification to completing the 14 early response actions.',
  },
]

/**
 * There are 14, and the last target above states that number in its text; it is not taken from the
 * length, so both have to change together.
 */
export const EARLY_RESPONSE_ACTIONS = [
  'Start the case investigation',
  'Isolate and treat the index case',
  'List the contacts',
  'Follow up the contacts daily',
  'Collect and send laboratory specimens',
  'Obtain laboratory confirmation',
  'Keep a line list of cases',
  'Communicate the risk to the community',
  'Put infection prevention and control in place',
  'Start vector control where it applies',
  'Strengthen surveillance at the border',
  'Activate the coordination structure (EOC or PHEOC)',
  'Mobilise staff, supplies and funds',
  'Notify WHO and partners under IHR Article 6',
]

/**
 * The first three steps lead upward from the border to WHO, and the last one comes back down, so
 * the order carries meaning. The places are worded for reading: one step ends at `District
 * Surveillance` and the next starts from `District`, so steps cannot be joined by comparing them.
 * The targets are texts as well, not numbers to reckon with.
 */
export const NOTIFICATION_LADDER = [
  {
    from: 'POE / Health facility',
    to: 'District Surveillance',
    target: '≤ 2 hours',
    detail:
      'For notifiable diseases: a verbal report by phone first, then a written one within 24 h.',
    cite: 'Kavelia IDSR Technical Guidelines §2',
  },
  {
    from: 'District',
    to: 'National PHEOC',
    target: '≤ 24 hours',
    detail: 'Through the weekly IDSR line list, or at once for priority events.',
    cite: 'WHO AFRO IDSR 2019',
  },
  {
    from: 'National IHR Focal Point',
    to: 'WHO',
    target: '≤ 24 hours',
    detail: 'When a Tier 1 event occurs or the Annex 2 instrument gives 2 of 4 yes.',
    cite: 'IHR 2005 Article 6',
  },
  {
    from: 'WHO',
    to: 'State Party (verification)',
    target: '≤ 24 hours',
    detail: 'WHO asks for verification, and the State Party answers within 24 hours.',
    cite: 'IHR 2005 Article 10',
  },
]

/**
 * Unlike the Annex 2 questions, where two of four are enough, these belong together: a PHEIC has
 * to meet all three.
 */
export const PHEIC_CRITERIA: readonly Criterion[] = [
  {
    key: 'extraordinary',
    title: 'Extraordinary event',
    description: 'The situation is serious, sudden, unusual or unexpected.',
  },
  {
    key: 'spread',
    title: 'Risk to other States through international spread',
    description: 'It matters for public health beyond the borders of the affected State.',
  },
  {
    key: 'coordination',
    title: 'Requires coordinated international response',
    description: 'It may call for immediate action by several countries together.',
  },
]

/**
 * Oldest first, by the year of the declaration and not of the first cases: COVID-19 stands under
 * 2020. A year can occur twice, as 2014 does, so it does not identify an entry without the name.
 */
export const PHEIC_HISTORY = [
  { year: 2009, name: 'H1N1 pandemic influenza' },
  { year: 2014, name: 'Polio international spread' },
  { year: 2014, name: 'Ebola — West Africa' },
  { year: 2016, name: 'Zika virus' },
  { year: 2019, name: 'Ebola — DRC' },
  { year: 2020, name: 'COVID-19 (SARS-CoV-2)' },
  { year: 2022, name: 'Mpox — multi-country outbreak' },
  { year: 2024, name: 'Mpox — clade I' },
]
