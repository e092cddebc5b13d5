/*
 * Holds the wording of the primary report's cards: what each chart asks, shows and means, what to
 * do about it, and where its numbers come from. It is plain data without logic, so advice such as
 * the 40% of symptomatic travellers or fevers doubling two days running is text for the reader,
 * and nothing here checks it. The PDF builder takes its headings for the funnel, hour, daily and
 * symptom tables from these titles, so rewording one changes the printed report too. Column labels
 * are not shared that way: the PDF writes its own headers for the hourly and daily tables.
 */
import type { CardTexts } from '../widgets/cardTexts'

/**
 * The fever limit of 38.0 °C and the 14 days are typed out in these texts, whereas the PDF builds
 * its fever labels from `FEVER_TEXT`; if either number changes, the sentences here must be changed
 * by hand. Entries in `columns` are in display order, label first and counts after it. `satisfies`
 * checks every card against `CardTexts` yet keeps the exact keys, so a misspelt card name such as
 * `PRIMARY_CARDS.hours` fails to compile, which an annotation with `Record<string, CardTexts>`
 * would let through. The gender card has no `question`, so code that reads one must cope without
 * it.
 */
export const PRIMARY_CARDS = {
  funnel: {
    title: 'Surveillance funnel',
    question: 'Of everyone screened, how many were symptomatic, febrile and referred on?',
    subtitle: 'Each bar is a share of everyone screened.',
    what: 'Each row shows how many travellers were in that group. The width of the bar is its share of everyone screened.',
    how: "'Referred to secondary' counts the screenings that raised a referral. A traveller with symptoms should be referred, so a much smaller 'Referred' bar than 'Symptomatic' bar means referrals are not being raised. 'Febrile' is 38.0 °C or more, read in the unit the officer typed.",
    action:
      "If 'Referred to secondary' is much smaller than 'Symptomatic', check with the officers why symptomatic travellers were not referred.",
    columns: ['Group', 'Count', '% of screened'],
    source: 'Primary screenings in the chosen period, voided records left out.',
  },
  hour: {
    title: 'Throughput by hour of day',
    question: 'When is this post busiest, and at which hours do symptomatic travellers arrive?',
    subtitle: 'Two-hour blocks on the Vemora clock. The darker bar is the busiest.',
    what: 'Each bar is a two-hour block of the day. Its height is the number of screenings in that block; the darker bar is the busiest.',
    how: 'The tallest bars are your busiest hours. The table below gives each hour, with how many of those travellers had symptoms.',
    action:
      'Put extra screeners on the busiest hours; warn the secondary lane before hours with many symptomatic travellers.',
    columns: ['Hour', 'Total screenings', 'Symptomatic'],
    source: 'Primary screenings in the chosen period, hour of capture on the Vemora clock.',
  },
  daily: {
    title: 'Daily volume — last 14 days',
    question: 'Is screening volume rising or falling, and are fevers tracking it?',
    subtitle: 'Screenings per day. The darker bar is today.',
    what: 'Screenings per day on the Vemora calendar, for the last 14 days whatever period is chosen. The darker bar is today. The table below also gives the travellers with 38.0 °C or more each day.',
    how: 'A rising total means more traffic. Rising fevers on steady traffic is an outbreak signal: look into it.',
    action:
      'If febrile travellers double two days running, tell the district / PHEOC even before an alert is raised.',
    columns: ['Date', 'Total', 'Febrile (≥ 38.0 °C)'],
    source:
      'Primary screenings of the last 14 days with the other filters applied, voided records left out.',
  },
  symptoms: {
    title: 'Symptom prevalence',
    question: 'Which symptoms are travellers reporting most in this period?',
    subtitle: 'Across symptomatic travellers only.',
    what: 'Each row is one symptom recorded at primary screening, ranked by how many symptomatic travellers reported it.',
    how: 'The top rows are the main pattern at this POE for the period. A rise in cough or breathing problems often comes before flu-like clusters; a rise in diarrhoea or vomiting before cholera.',
    action:
      'If one symptom is reported by more than 40% of symptomatic travellers, tell the secondary lane to expect that cluster.',
    columns: ['Symptom', 'Count', '% of symptomatic'],
    source: 'Primary screenings in the chosen period; only symptomatic travellers count.',
  },
  gender: {
    title: 'Gender distribution',
    subtitle: 'Travellers screened by reported gender.',
    what: 'Count of male and female travellers screened in the chosen period.',
    how: 'A balanced split is usual at most crossings. A strong skew may reflect a particular group of travellers (for example labour migrants).',
    action:
      'No clinical action by itself: use it to plan private screening rooms and female screeners.',
    columns: ['Gender', 'Count'],
    source: 'Primary screenings in the chosen period, gender field.',
  },
} satisfies Record<string, CardTexts>
