import { IDSR_AHF_DISEASES } from './ihrEscalationRules'

/** Whether the traveller touched the dead, or body fluids of the sick or the dead. */
export const hasGraveContact = (exposures: readonly string[]) =>
  exposures.includes('funeral_or_burial_exposure')

/** Whether the traveller has been in a country with acute haemorrhagic fevers. */
export const isFromAhfCountry = (outbreakContext: readonly string[]) =>
  outbreakContext.some(disease => IDSR_AHF_DISEASES.includes(disease))

/** Whether a haemorrhagic fever may have passed on: where it is endemic, or an outbreak is told of. */
export const hasAhfContact = (exposures: readonly string[], outbreakContext: readonly string[]) =>
  hasGraveContact(exposures) &&
  (isFromAhfCountry(outbreakContext) || exposures.includes('travel_from_outbreak_area'))
