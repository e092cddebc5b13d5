/*
 * Turns the codes for why a traveller was flagged into readable phrases. The input is cut into
 * items, each item into a code and a value, and the resulting phrases lose empties and repeats
 * while keeping their order.
 */
import { parseJson } from '@/records/keyValueStorage'
import { words } from '@/records/rowReader'
import { tf } from '@/shell/language/translate'
import { dotted, sentenceCase } from '@/shell/wording'

/** `{value}` is what follows the code's colon, `{words}` the same as words. */
const PHRASES = new Map([
  ['FEVER_HIGH', 'High fever · {value} °C'],
  ['FEVER', 'Fever · {value} °C'],
  ['RED_FLAG_SYMPTOM', 'Red-flag symptom · {words}'],
  ['HIGH_RISK_EXPOSURE', 'High-risk exposure · {words}'],
  ['ENDEMIC_ORIGIN', 'Travelling from an endemic / outbreak area ({value})'],
  ['ENDEMIC_VISITED', 'Visited an endemic / outbreak area ({value})'],
  ['EBOLA_PRONE_ORIGIN', 'Travelling from an Ebola-prone region ({value})'],
  ['EBOLA_PRONE_VISITED', 'Visited an Ebola-prone region ({value})'],
  ['IHR_TIER1_SUSPECT', 'Possible notifiable disease · {words}'],
  ['SELF_REPORTED_UNWELL', 'Traveller says they feel unwell'],
])

function itemsOf(reasons: unknown) {
  if (typeof reasons !== 'string') return words(reasons)
  // A text that does not hold a JSON array is split at its commas.
  const parsed = parseJson(reasons)
  return Array.isArray(parsed) ? words(parsed) : reasons.split(',')
}

function phraseOf(item: string) {
  // Only the first colon divides: "DENGUE_RISK:from_south:far" has the value "from_south:far". A
  // code without a phrase is shown in its own words, here "Dengue risk · From south:far".
  const [code = '', ...rest] = item.split(':')
  const value = rest.join(':').trim()
  const phrase = PHRASES.get(code.trim())
  if (phrase) return tf(phrase, { value, words: sentenceCase(value) })
  return dotted(sentenceCase(code), sentenceCase(value))
}

/** Why a traveller was flagged, from codes in a list, in a JSON text or between commas. */
export function flagReasonPhrases(reasons: unknown) {
  return [...new Set(itemsOf(reasons).map(phraseOf).filter(Boolean))]
}
