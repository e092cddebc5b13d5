/*
 * Lists the exposures that were confirmed, with a note on how an answer becomes engine signals.
 * The codes are shown as they were passed, and the section disappears when there are none.
 */
import type { SectionWriter } from '../reportFacts'

const CODE_TRANSLATION =
  'ENGINE CODE TRANSLATION: The exposure catalogue (version 2.0.0) maps each WHO-aligned exposure category to one to four engine codes, so that one answer activates several related signals. Contact with a dead body, for example, activates contact_dead_body, funeral_or_burial_exposure and contact_body_fluids, the three heaviest VHF exposure signals.'

export const exposureProfile: SectionWriter = ({ exposures }) => {
  if (exposures.length === 0) return null
  // One exposure gives the level 'medium', two or more give 'high'; only the number counts, not
  // the weight of the exposures.
  return {
    id: 'exposure_profile',
    title: 'CONFIRMED EXPOSURE RISK PROFILE',
    level: exposures.length >= 2 ? 'high' : 'medium',
    body: `${exposures.length} high-risk exposure(s) were confirmed YES by the officer. The exposure weights come from GeoSentinel network data and WHO outbreak investigation reports, calibrated for travellers at points of entry.`,
    bullets: [
      ...exposures.map(
        exposure =>
          `• ${exposure} — Translated into engine signal codes by mapToEngineCodes of EXPOSURES and applied to the exposure weights of all relevant diseases.`,
      ),
      '',
      CODE_TRANSLATION,
    ],
  }
}
