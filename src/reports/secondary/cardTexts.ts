/*
 * Holds the fixed English wording of the report's cards, one entry per card, with no logic of its
 * own. The PDF takes several of its section titles from here, so editing such a title changes the
 * printed report as well. The headings for suspected diseases and travel origins are written out
 * in the PDF builder instead, and do not follow `diseases.title` or `origins.title`. Each entry
 * gives a title, the what, how and action texts, the column headings and the source, while
 * `question` and `subtitle` appear only on some cards.
 */
import type { CardTexts } from '../widgets/cardTexts'

/**
 * `satisfies` checks each entry against `CardTexts` but keeps the exact keys, so a misspelt card
 * name such as `CARDS.funel` fails to compile; a plain `Record<string, CardTexts>` annotation
 * would accept it. The numbers in the prose are copies and follow no constant. The "3 or more" and
 * "≥ 3" of `daily` repeat `SPIKE_CASES`, its "14 days" repeats the default of
 * `dailyRiskHistogram`, and the `closed_at` fallback named in `decisionTimes` repeats the rule in
 * `minutesToDecision`. Whoever changes one of those has to change the sentence here too.
 */
export const SECONDARY_CARDS = {
  funnel: {
    title: 'Case lifecycle funnel',
    question: 'How many cases were opened, reached a disposition, and closed?',
    subtitle: 'Cohort flow from referral arrival to terminal closure.',
    what: 'Each stage shows how many cases reached it. Drop-off is the number of cases that did not advance to the next stage.',
    how: 'A wide top with a narrow bottom is normal at the start of a period. Persistent narrowing between Opened → In progress means cases are stalling at intake.',
    action:
      "If 'Closed' is much smaller than 'Dispositioned', supervisors should follow up on cases still waiting to be closed.",
    columns: ['Stage', 'Count', '% of opened'],
    source: 'Filtered secondary_screenings.case_status.',
  },
  daily: {
    title: 'Daily caseload — last 14 days',
    question: 'How many cases per day, and how much of it was high or critical risk?',
    subtitle: 'Stacked by risk level. Spike detection highlights days with ≥ 3 high-risk cases.',
    what: "Per-day count of secondary cases opened, by the day on this phone's clock. Coloured by risk level; grey is a case whose risk was not assessed.",
    how: 'A surge of high or critical cases on consecutive days = early outbreak signal. Sustained low/medium with steady total = endemic baseline.',
    action:
      '3 or more high or critical cases on the same day → escalate to district + PHEOC + national IHR NFP within 24 hours.',
    columns: ['Date', 'Total cases', 'High/Critical', 'Not assessed'],
    source: "Filtered secondary_screenings; day from opened_at on this phone's calendar.",
  },
  decisionTimes: {
    title: 'Time-to-disposition distribution',
    question: 'How long do cases take to reach a disposition — where are the 7-1-7 breaches?',
    subtitle: 'How fast cases are resolved from open → final disposition.',
    what: 'Histogram of how long cases stay in the lane before being dispositioned (or closed).',
    how: 'A long right-tail (cases > 24h) means clinical decisions are getting delayed. Tight clustering under 4h means the lane is performing well.',
    action:
      'If median TTD exceeds 4 hours, audit your secondary lane staffing and IHR Annex 2 SOP adherence.',
    columns: ['Bucket', 'Cases'],
    source: 'opened_at → dispositioned_at (or closed_at fallback) on filtered secondary cases.',
  },
  risk: {
    title: 'Risk distribution',
    question: 'What share of cases sits in each risk band?',
    what: "Cases grouped by the risk level recorded on the case (Low / Medium / High / Critical). 'Not assessed' is a case with no risk level yet; it is never counted as Low.",
    how: 'A healthy POE under endemic conditions sits mostly in low or medium. A growing high or critical share is your earliest outbreak signal.',
    action:
      'If high and critical together exceed 20% over a sustained week, brief the supervisor and pre-position isolation capacity.',
    columns: ['Risk level', 'Cases', '% of cases'],
    source: 'Filtered secondary_screenings.risk_level.',
  },
  disposition: {
    title: 'Final disposition',
    what: 'What ultimately happened to each case after secondary assessment.',
    how: "High 'Released — no concern' = primary screening filtering well. High 'Isolated/admitted' = real public-health pressure on the POE.",
    action:
      "A spike in 'Referred to health facility' for a single syndrome should trigger a cluster review.",
    columns: ['Disposition', 'Cases', '% of cases'],
    source: 'Filtered secondary_screenings.final_disposition.',
  },
  syndromes: {
    title: 'Syndromic classification',
    subtitle: 'WHO/IDSR syndromic surveillance categories.',
    what: 'Cases grouped by the WHO/IDSR syndrome category recorded by the secondary officer.',
    how: 'The dominant syndrome is your main public-health pressure for this period. AWD/Bloody-diarrhea = food/water safety; ILI/SARI = respiratory clusters; VHF = maximum-priority outbreak response.',
    action:
      'Any single VHF case requires immediate notification to WHO via the IHR National Focal Point within 24 hours.',
    columns: ['Syndrome', 'Cases', '% of cases'],
    source: 'Filtered secondary_screenings.syndrome_classification.',
  },
  diseases: {
    title: 'Top suspected diseases (engine top-1)',
    subtitle: 'Highest-confidence diagnostic from the analysis engine.',
    what: 'Each case stamps a top-ranked disease via the intelligence engine. This card shows how often each disease was the #1 candidate.',
    how: 'Repetition of the same #1 disease across many cases indicates an active cluster. New diseases emerging mid-period should trigger surveillance review.',
    action:
      'Cluster of any IHR Annex 2 always-notifiable disease (Ebola, Marburg, plague, smallpox) → immediate national + WHO notification.',
    columns: ['Disease', 'Cases', '% of cases'],
    source: 'secondary_suspected_diseases joined to filtered cases (rank_order = 1).',
  },
  origins: {
    title: 'Travel-origin countries (cases)',
    subtitle: 'Geographic context for outbreak signal correlation.',
    what: 'Country cases say they are travelling from. Drives endemic-zone correlation in the engine.',
    how: 'A spike from one country combined with a specific syndrome (for example, rash with fever from one country) should be cross-checked against active outbreak alerts in that country.',
    action: 'Cross-reference with WHO Disease Outbreak News for the originating country.',
    columns: ['Country (ISO-2)', 'Cases', '% of cases'],
    source: 'secondary_screenings.journey_start_country_code or traveler_nationality_country_code.',
  },
  posts: {
    title: 'Per-POE caseload',
    what: "Caseload contributed by each POE in the country. 'HC' is the number of high and critical cases at that POE.",
    how: 'A small POE with a disproportionately high HC count should be investigated — it may be the entry corridor for an outbreak.',
    action:
      'If one POE shows >5x the HC rate of similar-volume POEs, send a deployable surveillance team within 24 hours.',
    columns: ['POE', 'Cases', 'High/Critical', '% of national'],
    source: 'Filtered secondary_screenings.poe_code.',
  },
} satisfies Record<string, CardTexts>
