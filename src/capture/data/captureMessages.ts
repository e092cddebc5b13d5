/*
 * Joins the capture screens' four message tables in one record, keyed by language code.
 */
import { en, type Messages } from './messages/en'
import { fr } from './messages/fr'
import { pt } from './messages/pt'
import { sw } from './messages/sw'

export type CaptureLang = 'en' | 'fr' | 'pt' | 'sw'

export const CAPTURE_MESSAGES: Readonly<Record<CaptureLang, Messages>> = { en, fr, pt, sw }
