import { BRENNIA_NIN } from '../../numbers/brenniaNin'

/** The forms of the region's identity numbers, each as a whole word. */
export const AFRICAN_ID_NUMBER_PATTERNS = {
  brennia: BRENNIA_NIN,
  /** Begins with the birth date. */
  tanzania: /\b(\d{8})[ -]?(\d{5})[ -]?(\d{5})[ -]?(\d{2})\b/,
  /** Holder class, birth year, sex, then ten digits. */
  saldova: /\b[123](?:19|20)\d{2}[78]\d{10}\b/,
  /** Ends with the holder class. */
  kavelia: /\b(\d{6})\s*\/\s*(\d{2})\s*\/\s*([123])\b/,
  mozambique: /\b\d{12}[A-Z]\b/,
  /** District, serial number, check letter, district of origin. */
  zimbabwe: /\b(\d{2})\s*(?:-\s*)?(\d{6,7})\s*(?:-\s*)?([A-HJ-NP-TV-Z])\s*(?:-\s*)?(\d{2})\b/,
  /** The fifth digit is the sex. */
  botswana: /\b\d{4}[12]\d{4}\b/,
  namibia: /\b\d{11}\b/,
  /** Eswatini's look the same. */
  southAfrica: /\b\d{13}\b/,
  angola: /\b\d{9}[A-Z]{2}\d{3}\b/,
  faydaFin: /\b\d{12}\b/,
  faydaFan: /\b\d{16}\b/,
  maisha: /\b\d{14}\b/,
  kenya: /\b\d{7,8}\b/,
  sudan: /\b\d{11}\b/,
}
