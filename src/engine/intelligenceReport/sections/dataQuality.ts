/*
 * Tells the reader how much of the symptom catalogue was assessed and what that means for the
 * reliability of the report. Present and absent symptoms both count as assessed, and their share
 * of the catalogue sets the level of the section as well as the closing verdict. The list of data
 * gaps is fixed and does not depend on the case.
 */
import { byLimit } from '../../reportTexts/byLimit'
import { uncountedSignsNote } from '../../reportTexts/uncountedSigns'
import type { SectionWriter } from '../reportFacts'

const LIMITATION =
  "The engine is a probabilistic decision-support system: its output is only as good as the completeness of the data. The points below describe this case's data and the gaps whose closing would most improve the assessment."

const READING_AID =
  'The final score of a disease can differ from the sum of its parts, because calibration and guard rails adjust it last. Where the section on vital signs is missing, all readings were normal or none was taken.'

const GAPS = [
  'DATA GAPS THAT WOULD MOST CHANGE THIS ASSESSMENT:',
  '  • Confirming or denying haemorrhagic symptoms (bleeding, petechiae) — would activate or deactivate VHF protocol.',
  '  • Clarifying exact travel dates vs. symptom onset — enables incubation window validation.',
  '  • Laboratory confirmation — required for any definitive WHO case classification.',
  '  • Vaccination history — would activate vaccination modifier weights in the engine.',
]

export const dataQuality: SectionWriter = facts => {
  const { counts, symptomCount, visited, inputSummary, diseases } = facts
  const assessed = counts.present + counts.absent
  // With 12 present and 6 absent of 60 symptoms, 18 are assessed, which is 30%, and 42 stay
  // unknown. The divisor is never 0, because readReportFacts replaces an empty catalogue by a
  // usual count.
  const completeness = Math.round((assessed / symptomCount) * 100)
  // The level is judged by the rounded share: 17 of 60 gives 28 and the level 'high', while 18 of
  // 60 gives 30 and 'info'. The count of unknown symptoms is held at 0 in case the counts exceed
  // the catalogue.
  return {
    id: 'data_quality',
    title: 'DATA QUALITY & ASSESSMENT LIMITATIONS',
    level: completeness < 30 ? 'high' : 'info',
    body: `${LIMITATION}\n\n${READING_AID}`,
    bullets: [
      `Symptoms confirmed PRESENT: ${counts.present}`,
      `Symptoms confirmed ABSENT: ${counts.absent}`,
      ...uncountedSignsNote(inputSummary, diseases).map(note => `  ${note}`),
      `Symptoms left as UNKNOWN: ~${Math.max(0, symptomCount - assessed)} (not assessed by officer)`,
      `Exposure signals assessed: ${counts.exposures}`,
      `Data completeness index: ~${completeness}% of full symptom catalog assessed`,
      `Travel history recorded: ${visited.length > 0 ? `${visited.length} countr(ies)` : 'None recorded'}`,
      `Assessment confidence baseline: ${inputSummary.confidence_baseline ?? 'N/A'}`,
      '',
      byLimit(completeness, {
        0: `LOW DATA COMPLETENESS: Only ~${completeness}% of symptoms assessed. Accuracy falls when most symptoms are UNKNOWN: complete the symptom inventory before deciding on the disposition.`,
        30: `MODERATE DATA: ~${completeness}% symptom coverage. The assessment is reasonably reliable for common syndromes, but more symptoms would sharpen it.`,
        60: `GOOD DATA COVERAGE: ~${completeness}% symptom coverage. The data suffice for a reliable assessment.`,
      }),
      '',
      ...GAPS,
    ],
  }
}
