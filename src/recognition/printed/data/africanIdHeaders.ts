/*
 * Turns one table of printed words into two lists of header patterns that tell which state issued
 * a document. The first list matches on a state's own words and on shared titles, so it finds more
 * but may hit a neighbour's document; the second leaves the shared words out. Both keep the order
 * of the table, and a row's place in it therefore decides which state wins when several match.
 */
import { namesakePattern } from '@/reference/namesakes'
import type { IssuerHeaderRow } from '../../textMatching'
import { loosePattern } from './loosePattern'
import { phrases } from './phrases'

/**
 * One row per state. Its phrases are pieces of a regular expression, as SUID-?AFRIKA shows, so a
 * character with a special meaning there needs a backslash, as the dots of N\.I\.R\.A have.
 */
interface HeaderWords {
  /**
   * The code that a match reports. For Congo and South Sudan it is also the key to
   * namesakePattern, which supplies a further pattern for names that are easily confused.
   */
  a3: string
  /**
   * Copied to both lists as it stands; it plays no part in the matching.
   */
  label: string
  /**
   * These words go into both lists, so a title that another state prints as well belongs in
   * shared. Put here, it would make the distinct list name the wrong state.
   */
  own: string[]
  /** Titles and agencies that other states print as well. */
  shared?: string[]
}

/**
 * A row whose words contain those of another has to stand before it. South Sudan comes ahead of
 * Sudan, because SUDAN is also part of SOUTH SUDAN, and Kavelia's NATIONAL REGISTRATION CARD comes
 * ahead of Zimbabwe's shorter NATIONAL REGISTRATION. Before adding or moving a row, compare its
 * phrases, shared ones included, with those of the rows around it.
 */
const HEADER_WORDS: HeaderWords[] = [
  {
    a3: 'QWB',
    label: 'Brennia National ID',
    own: phrases`REPUBLIC OF BRENNIA | BRENNIA`,
    shared: phrases`<NIRA> | <N\.I\.R\.A>`,
  },
  {
    a3: 'KEN',
    label: 'Kenya National ID',
    own: phrases`REPUBLIC OF KENYA | JAMHURI YA KENYA | MAISHA | KENYA`,
  },
  {
    a3: 'TZA',
    label: 'Tanzania NIDA ID',
    own: phrases`
      JAMHURI YA MUUNGANO WA TANZANIA | UNITED REPUBLIC OF TANZANIA | KITAMBULISHO CHA TAIFA |
      <NIDA> | TANZANIA`,
  },
  {
    a3: 'QUS',
    label: 'Saldova National ID',
    own: phrases`
      REPUBLIKA Y'U SALDOVA | REPUBLIC OF SALDOVA | RÉPUBLIQUE DU SALDOVA | INDANGAMUNTU |
      SALDOVA`,
  },
  {
    a3: 'QVK',
    label: 'Kavelia NRC',
    own: phrases`REPUBLIC OF KAVELIA | KAVELIA`,
    shared: phrases`NATIONAL REGISTRATION CARD`,
  },
  {
    a3: 'QYP',
    label: 'Pemvaro National ID',
    own: phrases`REPUBLIC OF PEMVARO | PEMVARO | NATIONAL REGISTRATION BUREAU`,
  },
  {
    a3: 'MOZ',
    label: 'Mozambique BI',
    own: phrases`REPÚBLICA DE MOÇAMBIQUE | MOÇAMBIQUE`,
    shared: phrases`BILHETE DE IDENTIDADE`,
  },
  {
    a3: 'COD',
    label: 'DR Congo document',
    own: [namesakePattern('COD'), ...phrases`RÉPUBLIQUE DÉMOCRATIQUE DU CONGO | RDC | CENI | ONIP`],
    shared: phrases`CARTE D'ÉLECTEUR`,
  },
  {
    a3: 'BDI',
    label: 'Burundi CNI',
    own: phrases`RÉPUBLIQUE DU BURUNDI | BURUNDI`,
    shared: phrases`CARTE NATIONALE D'IDENTITÉ`,
  },
  {
    a3: 'SSD',
    label: 'South Sudan ID',
    own: [namesakePattern('SSD'), ...phrases`REPUBLIC OF SOUTH SUDAN | SOUTH SUDAN`],
  },
  {
    a3: 'ETH',
    label: 'Ethiopia ID',
    own: phrases`FEDERAL DEMOCRATIC REPUBLIC OF ETHIOPIA | ETHIOPIA | FAYDA | KEBELE`,
  },
  {
    a3: 'ZWE',
    label: 'Zimbabwe National Registration',
    own: phrases`REPUBLIC OF ZIMBABWE | ZIMBABWE`,
    shared: phrases`NATIONAL REGISTRATION`,
  },
  { a3: 'BWA', label: 'Botswana Omang', own: phrases`REPUBLIC OF BOTSWANA | BOTSWANA | OMANG` },
  { a3: 'NAM', label: 'Namibia ID', own: phrases`REPUBLIC OF NAMIBIA | NAMIBIA` },
  {
    a3: 'ZAF',
    label: 'South Africa ID',
    own: phrases`REPUBLIC OF SOUTH AFRICA | SOUTH AFRICA | <RSA> | SUID-?AFRIKA`,
    shared: phrases`HOME AFFAIRS`,
  },
  { a3: 'SWZ', label: 'Eswatini ID', own: phrases`KINGDOM OF ESWATINI | ESWATINI | SWAZILAND` },
  { a3: 'LSO', label: 'Lesotho ID', own: phrases`KINGDOM OF LESOTHO | LESOTHO` },
  { a3: 'AGO', label: 'Angola BI', own: phrases`REPÚBLICA DE ANGOLA | ANGOLA` },
  {
    a3: 'SDN',
    label: 'Sudan ID',
    own: phrases`REPUBLIC OF SUDAN | REPUBLIC OF THE SUDAN | SUDAN`,
  },
  { a3: 'SOM', label: 'Somalia ID', own: phrases`SOMALIA | SOOMAALIYA | NIRA SOMALIA` },
  { a3: 'ERI', label: 'Eritrea ID', own: phrases`ERITREA` },
  { a3: 'DJI', label: 'Djibouti CNI', own: phrases`DJIBOUTI` },
  { a3: 'MDG', label: 'Madagascar CIN', own: phrases`MADAGASCAR | MADAGASIKARA` },
  { a3: 'MUS', label: 'Mauritius NIC', own: phrases`MAURITIUS` },
  { a3: 'SYC', label: 'Seychelles NIC', own: phrases`SEYCHELLES` },
  { a3: 'COM', label: 'Comoros CNI', own: phrases`COMORES | COMOROS` },
  { a3: 'STP', label: 'São Tomé BI', own: phrases`SÃO TOMÉ` },
]

/** The documents of East, Central and Southern Africa; the first row that matches wins. */
export const AFRICAN_ID_HEADERS: readonly IssuerHeaderRow[] = HEADER_WORDS.map(
  ({ a3, label, own, shared = [] }) => ({ a3, label, re: loosePattern([...own, ...shared]) }),
)

/** The same rows, by the words that no other state prints. */
export const DISTINCT_AFRICAN_ID_HEADERS: readonly IssuerHeaderRow[] = HEADER_WORDS.map(
  ({ a3, label, own }) => ({ a3, label, re: loosePattern(own) }),
)
