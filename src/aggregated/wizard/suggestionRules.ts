/*
 * Picks the suggestions shown beside a step of the wizard. Each step has its own list of rules,
 * and a rule is a fixed text with a test on the facts of the design. suggestionsFor derives those
 * facts once from the form and the enabled columns, then keeps the rules whose test holds. Nothing
 * is remembered between calls and nothing here blocks a step; the checks that do are in the
 * wizard's state.
 */
import type { IconName } from '@/shell/widgets/icons'
import { hasColumn, isNumeric } from '../model/template'
import type { TemplateForm, WizardStep, WorkingColumn } from './design'

/** What the rules judge a design by. Its words are in small letters. */
interface Facts {
  name: string
  description: string
  /** The name and the description. */
  text: string
  /**
   * Keeps its capitals, as preset does: the rules compare both with codes such as DAILY or CLONE.
   */
  frequency: string
  preset: string | null
  /**
   * Columns that are switched off are to be left out by the caller; the counts and the searches
   * for a key rely on it.
   */
  enabled: readonly WorkingColumn[]
}

interface Rule {
  level: 'tip' | 'warn' | 'insight' | 'info'
  /** In place of the level's own. */
  icon?: IconName
  /**
   * English, as is the body; suggestionsFor hands both on untranslated and with {n} still in
   * place.
   */
  title: string
  /** `{n}` is the number of enabled columns. */
  body: string
  applies(facts: Facts): boolean
}

/**
 * Typed by step, so a new step does not compile until it has a list here, even an empty one.
 */
const RULES: Record<WizardStep, Rule[]> = {
  purpose: [
    {
      applies: ({ name }) => name === '',
      level: 'tip',
      title: 'Name your report',
      body: 'Start with what the report measures (e.g. "Weekly VHF surveillance"). POE users will see this exact name on their card — keep it short and specific.',
    },
    {
      // An empty name is left to the rule above, so the two do not show together. "VHF" is long
      // enough for purposeErrors, which wants 3 characters, but is still warned about here, being
      // under 6.
      applies: ({ name }) => name !== '' && name.length < 6,
      level: 'warn',
      title: 'Name looks short',
      body: "Aim for 3-6 words so POE users know exactly what they're submitting.",
    },
    {
      // The description is searched as well, and a match inside a longer word counts. Both EVENT
      // and AD_HOC silence the rule.
      applies: ({ text, frequency }) =>
        /outbreak|sitrep|event|cluster/.test(text) && !['EVENT', 'AD_HOC'].includes(frequency),
      level: 'insight',
      title: 'Consider EVENT frequency',
      body: 'The name sounds like an outbreak/sitrep report — EVENT or AD_HOC usually fits better than a fixed cadence.',
    },
    {
      // Looks at the name alone. Only WEEKLY and MONTHLY bring it up, so a quarterly tally gets no
      // advice.
      applies: ({ name, frequency }) =>
        /tally|count|daily|check/.test(name) && ['WEEKLY', 'MONTHLY'].includes(frequency),
      level: 'insight',
      title: 'Consider DAILY frequency',
      body: 'Short-cycle tally reports are usually submitted daily. Weekly cadence risks stale operational data.',
    },
    {
      // The stem "meningit" catches several endings, and ".?" allows one character or none:
      // "yellow fever", "yellow-fever" and "yellowfever" all match.
      applies: ({ text }) =>
        /vhf|ebola|marburg|cholera|polio|meningit|mpox|yellow.?fever/.test(text),
      level: 'info',
      title: 'IHR Tier 1/2 disease detected',
      body: 'This looks disease-specific. Consider enabling IHR-aligned columns (lab samples, isolation, WHO notification flag) in the Columns step.',
    },
    {
      // Does not depend on the name: an empty design gets this tip together with the one that asks
      // for a name.
      applies: ({ description }) => description.length < 20,
      level: 'tip',
      icon: 'edit',
      title: 'Add a description',
      body: 'A one-sentence description tells POE users what context to capture. It also surfaces in dashboards.',
    },
  ],
  start: [
    {
      applies: ({ frequency }) => frequency === 'DAILY',
      level: 'insight',
      title: 'Start with Daily Tally',
      body: 'DAILY reports work best with a minimal column set (5-9 fields). The Daily Tally preset is purpose-built for this cadence.',
    },
    {
      // Goes away as soon as any preset is chosen, unlike the rules for DAILY and EVENT, which
      // stay whatever the preset is.
      applies: ({ frequency, preset }) => frequency === 'WEEKLY' && !preset,
      level: 'insight',
      title: 'Start with WHO AFRO baseline',
      body: "Weekly IDSR-aligned reports match the full WHO AFRO 57-column baseline out of the box. Toggle off what you don't need in the next step.",
    },
    {
      applies: ({ frequency }) => frequency === 'EVENT',
      level: 'insight',
      title: 'Clone an existing sitrep template',
      body: 'Event/outbreak reports reuse most columns between templates. Cloning is faster than building from scratch.',
    },
  ],
  columns: [
    {
      applies: ({ enabled }) => enabled.length < 3,
      level: 'warn',
      title: 'Too few enabled columns',
      body: 'Only {n} enabled — WHO baseline for any aggregated report is ≥ 5 (total screened, gender, symptomatic).',
    },
    {
      // Starts at 41 columns. A daily design of that size meets the next rule too, which starts at
      // 16, and gets both.
      applies: ({ enabled }) => enabled.length > 40,
      level: 'warn',
      title: 'Lots of columns enabled',
      body: '{n} enabled — long forms discourage submission. If this is meant for a busy POE user, prune to essentials.',
    },
    {
      applies: ({ enabled, frequency }) => frequency === 'DAILY' && enabled.length > 15,
      level: 'insight',
      title: 'Daily forms should be short',
      body: 'Aim for ≤ 15 columns for daily cadence so POE users can complete in under 2 minutes.',
    },
    {
      // Searches the enabled columns, so a fever column that exists but is switched off still
      // brings up the tip.
      applies: ({ enabled, frequency }) =>
        !hasColumn(enabled, 'fever_above_38') && ['DAILY', 'WEEKLY'].includes(frequency),
      level: 'tip',
      icon: 'thermometer',
      title: 'Consider enabling "Fever ≥ 38 °C"',
      body: 'A near-universal IDSR indicator — your dashboards will expect it.',
    },
    {
      applies: ({ enabled, frequency }) =>
        !hasColumn(enabled, 'ill_travellers_detected') && frequency !== 'EVENT',
      level: 'tip',
      icon: 'ambulance',
      title: 'Enable "Ill travellers detected"',
      body: 'The denominator for all outcomes (isolation, referral, contact tracing) — enable it unless this report is syndrome-only.',
    },
    {
      // Two booleans that differ mean that exactly one of the columns is enabled. With both or
      // neither the rule is silent.
      applies: ({ enabled }) =>
        hasColumn(enabled, 'total_male') !== hasColumn(enabled, 'total_female'),
      level: 'warn',
      title: 'Gender breakdown is incomplete',
      body: 'Enable BOTH total_male and total_female so the submission wizard can validate the gender sum.',
    },
  ],
  validation: [
    {
      // The first test is needed because every() holds for an empty list: a design without numeric
      // columns would otherwise be asked for limits. One minimum or maximum on any numeric column
      // is enough to end the tip.
      applies: ({ enabled }) =>
        enabled.some(isNumeric) &&
        enabled.filter(isNumeric).every(each => each.min_value === null && each.max_value === null),
      level: 'tip',
      icon: 'lock',
      title: 'Add at least one max limit',
      body: 'Max limits catch data entry typos (e.g. "1000000" for 1,000). Set max_value on the top 3 highest-signal fields.',
    },
    {
      // Only numeric columns are counted, so one required number and three required texts still
      // give 1 and bring up the tip.
      applies: ({ enabled }) =>
        enabled.filter(each => isNumeric(each) && each.is_required).length < 2,
      level: 'tip',
      title: 'Mark at least 2 fields required',
      body: 'Required fields force completeness. Core columns are implicitly required — but consider marking domain-specific ones too.',
    },
  ],
  publish: [
    {
      // Advice only: hasEnabledColumn lets a design with one or two columns through.
      applies: ({ enabled }) => enabled.length < 3,
      level: 'warn',
      title: 'Not enough columns to publish',
      body: 'Server requires at least 1 enabled column — 3+ is the sensible minimum for a useful report.',
    },
    {
      // Applies to every design, so the last step has at least one suggestion.
      applies: () => true,
      level: 'info',
      icon: 'wifi',
      title: 'Publishing propagates instantly',
      body: 'Every POE in your country will see this template within 30 seconds. You can always retire it later — historical submissions are preserved.',
    },
    {
      applies: ({ preset }) => preset === 'CLONE',
      level: 'info',
      title: 'This is a clone',
      body: 'You started from an existing template — the original is untouched. Any changes you made here only apply to this new template.',
    },
  ],
}

/** The rules of a step that apply to a design; their texts are English. */
export function suggestionsFor(
  step: WizardStep,
  form: TemplateForm,
  enabled: readonly WorkingColumn[],
) {
  // The patterns above are in small letters and have no flag to ignore case, so "Ebola" would be
  // missed without this.
  const [name, description] = [form.template_name.toLowerCase(), form.description.toLowerCase()]
  const { reporting_frequency: frequency, preset } = form
  // The space keeps the end of the name and the start of the description from running together
  // into a word that neither contains.
  const facts = { name, description, text: `${name} ${description}`, frequency, preset, enabled }
  // Several rules may apply at once; they come in the order in which they are listed.
  return RULES[step].filter(rule => rule.applies(facts))
}
