import { type Marker, phrases } from '../foldedPage'

const YELLOW_FEVER_ABROAD = /FIEVRE JAUNE|FEBRE AMARELA|FIEBRE AMARILLA|HOMA YA MANJANO/

export const YELLOW_FEVER_SPELT_RIGHT = phrases(/YELLOW FEVER/, YELLOW_FEVER_ABROAD)
/** Also as a text reader misreads it. */
export const YELLOW_FEVER_WORDS = phrases(/\b[YH]EL{1,2}OV?W FEVE[RK]\b/, YELLOW_FEVER_ABROAD)

export const ICVP_MARKERS: Marker[] = [
  [4, phrases(/INTERNATIONAL CER.?IFICA.?ES? OF VACCINATION/)],
  [3, phrases(/CERTIFICATS? INTERNATIONAL DE VACCINATION/)],
  [3, phrases(/CERTIFICADO INTERNACIONAL DE VACINA/)],
  [2, phrases(/INTERNATIONAL HEALTH CERTIFICATE|INTERNATIONALER IMPFPASS/)],
  [2, phrases(/VACCINATION (?:OR|OU DE) PROPH|PROPH[YI]LA[XK][IL]S|PROPHYLAXIE|PROFILAXIA/)],
  [2, YELLOW_FEVER_WORDS],
  [
    2,
    phrases(
      /SUPERVISING CLINICIAN|CLINICIEN RESPONSABLE/,
      /CLINICO RESPONSAVEL|SIGNATURE AND PROFESSIONAL/,
    ),
  ],
  [2, phrases(/NAME OF DISEASE OR CONDITION|NOM DE LA MALADIE|VACCIN OU AGENT|A ETE VACCINE/)],
  [
    1,
    phrases(/ADMINISTERING CENT|CENTRE HABILITE|CENTRO DE VACINA|OFFICIAL STAMP|CACHET OFFICIEL/),
  ],
  [1, phrases(/MANUFACTURER AND BATCH|FABRICANT (?:ET NUMERO DU LOT|DU VACCIN)|BATCH NO|LOT N/)],
  [1, phrases(/CERTIFICATE VALID FROM|CERTIFICAT VALABLE|VALIDO DE/)],
  [1, phrases(/INTERNATIONAL HEALTH REGULATIONS|REGLEMENT SANITAIRE INTERNATIONAL/)],
  [2, phrases(/E-?YELLOW CARD|SCAN (?:THE )?QR CODE TO VERIFY/)],
  [
    2,
    phrases(
      /STAMARIL|YF[\s-]?VAX|17\s?D\b|BIO[\s-]?MANGUINHOS/,
      /FIOCRUZ|INSTITUT PASTEUR|CHUMAKOV|SANOFI/,
    ),
  ],
]

/** Course certificates and travel advice quote the certificate's words. */
export const ICVP_NOT_CERTIFICATE = phrases(
  /HAS SUCCESSFULLY COMPLETED|COURSE|COMPLETION DATE|RECOMMENDATIONS/,
  /ENTRY REQUIREMENTS|TRAVELLING OUT|GET THE NEW|HOW TO GET/,
)

const anyOf = (...patterns: RegExp[]) => `(?:${phrases(...patterns).source})`

/** A label and, as the first group, the rest of its line. */
const labelled = (...parts: string[]) => new RegExp(`${parts.join('\\s*')}\\s*[:.-]?\\s*(.*)`)

/** The labels of the certificate's entries; the first group of each is its value. */
export const ICVP_FIELD_PATTERNS = {
  name: labelled(
    anyOf(/CERTIFY THAT|CERTIFI(?:ONS|E|CA) QUE|\b(?:NAME|NOME?) (?=[:/])|\[(?:NAME|NOM)\]/),
    `${anyOf(/[[(]?(?:NAME|NOME?)[\])]/)}?`,
  ),
  dob: labelled(
    anyOf(
      /DATE OF BIRTH|BORN ON|DATE DE NAISSANCE|DATA DE NASCIMENTO/,
      /\b(?:NE(?:E|\(E\))? LE|D\.?O\.?B)(?![A-Z])/,
    ),
  ),
  sex: labelled(anyOf(/\bSEX[EO]?\b/)),
  nat: labelled(anyOf(/NATIONALIT[YE]|NACIONALIDADE/)),
  idDoc: labelled(
    anyOf(
      /NATIONAL IDENTIFICATION DOCUMENT|DOCUMENT D.?IDENTIFICATION/,
      /PASSE?PORT N(?:O(?![A-Z]))?|DOCUMENTO DE IDENTIFICA/,
    ),
    // The label's further words reach to a colon or the line's end, but never over the number.
    `${anyOf(/[^:\d]*(?=:|$)/, /[^:\d]*(?:IF APPLICABLE|LE CAS ECHEANT)/)}?`,
  ),
  disease: labelled(anyOf(/AGAINST|CONTRE/)),
  batch: phrases(
    /(?:BATCH|\bLOT) (?:NO\.?|N[°º]|NUMBER|NUMERO)? [:.-]? ([A-Z0-9][A-Z0-9/-]{2,14})/,
  ),
  validUntil: labelled(anyOf(/\bUNTIL\b|JUSQU.?AU|\bATE\b/)),
  validFrom: labelled(anyOf(/VALID FROM|VALABLE (?:A PARTIR )?DU|\bVALIDO DE/)),
  serial: phrases(
    /(?:\bN[O°º]\.?|NO\.|SERIAL|CERT(?:IFICATE)? (?:N[O°º])?) [:.]? ([A-Z]{0,3}\s?\d{4,10})\b/,
  ),
  issuedTo: labelled(anyOf(/ISSUE[DS] TO|DELIVRE A|EMITIDO A/), `${anyOf(/[/:.-]? DELIVRE A/)}?`),
  travelDoc: labelled(
    anyOf(
      /PASSPORT NUMBER OR(?: TRAVEL DOCUMENT NUMBER)?/,
      /TRAVEL DOCUMENT NUMBER/,
      // The label's further words reach to a colon or the line's end, unless the number follows.
      /NUMERO DU PASSEPORT(?:(?= [A-Z]{0,3}\d[^:]*$)|[^:]*)/,
    ),
  ),
}

/** The first that a page names is its vaccine. */
export const YELLOW_FEVER_VACCINES = [
  { words: /STAMARIL/, vaccine: 'Stamaril (Sanofi Pasteur)' },
  { words: /YF[\s-]?VAX/, vaccine: 'YF-VAX (Sanofi Pasteur)' },
  {
    words: /BIO[\s-]?MANGUINHOS|FIOCRUZ/,
    vaccine: 'Yellow fever vaccine (Bio-Manguinhos / Fiocruz)',
  },
  {
    words: phrases(/INSTITUT PASTEUR DE DAKAR|PASTEUR DAKAR/),
    vaccine: 'Yellow fever vaccine (Institut Pasteur de Dakar)',
  },
  { words: /CHUMAKOV/, vaccine: 'Yellow fever vaccine (Chumakov Institute)' },
  // The strain 17D or 17DD, and not the 17th of December.
  { words: /17\s?DD?(?![A-Z])/, vaccine: 'Yellow fever vaccine 17D' },
]
