import { t } from '@/shell/language/translate'
import type { CardAction } from './resultCard'
import type { RouteData } from './routeCalls'

export const button = (label: string, fn: CardAction['fn']): CardAction => ({ label, fn })

export const next = () => button(t('Next traveller'), scanner => scanner.nextTraveller())
export const byHand = () => button(t('Record by hand'), scanner => scanner.recordByHand())
export const cancel = () => button(t('Cancel · nothing recorded'), scanner => scanner.cancelScan())

export const openCase = (label: string, data: RouteData) =>
  button(label, scanner => scanner.stageReferralHandoff(data))

/** The ways on from a pass that records nothing. Whoever is ill is not to go on because of it. */
export const withoutPass = (isIll: boolean) =>
  isIll ? { primary: byHand(), cancel: cancel() } : { primary: next(), cancel: byHand() }
