import { phrases } from './phrases'

/** Who else a document names beside its holder: English, French, Portuguese and Spanish, folded. */
export const OTHER_PEOPLE = phrases`
  (?:GRAND-?|STEP-?)?(?:FATHER|MOTHER|PARENT) | HUSBAND | WIFE | SPOUSE | GUARDIAN | BROTHER |
  SISTER | SIBLING | RELATIVE | (?:NEXT OF )?KIN | CONTACT PERSON | EMERGENCY CONTACT | SPONSOR |
  INFORMANT | DECLARANT | WITNESS | DEPENDANTS | DEPENDENTS | CHILDREN |
  (?:GRAND-?|BEAU-?|BELLE-?)?[PM]E+RE | EPOU(?:X|SE) | CONJOINTE? | TUT(?:EUR|RICE) | GARANT |
  DECLARANTE | TEMOIN | FRERE | S(?:OE|E)UR | PERSONNE A (?:PREVENIR|CONTACTER) | ENFANTS |
  PROGENITORA? | PROGENITORES | GENITORA? | MARIDO | ESPOS[OA] | CONJUGE | TUTORA? |
  ENCARREGAD[OA] | TESTEMUNHA | IRMAO | FILHOS | CONTACTO DE EMERGENCIA | PADRE | MADRE | CONYUGE |
  MZAZI | WAZAZI | MLEZI`

/** The same in words that are names too: they tell nobody without a sign of a label. */
export const PEOPLE_OR_NAMES = phrases`
  PAI | MAE | PAIS | MARI | FEMME | MULHER | AVO | IRMA | BABA | MAMA | MUME | MKE`

/** What stands alone as somebody's name, too. */
export const NAMES_OF_PEOPLE = [
  ...PEOPLE_OR_NAMES,
  ...phrases`PARENT | WITNESS | GUARDIAN | PERE | MERE | TUTOR | GARANT | PADRE`,
]

/** What leads from the holder to a relative. */
export const RELATIONS = phrases`
  (?:SON|DAUGHTER|CHILD|WIFE|HUSBAND|WIDOW)(?: ?/ ?DAUGHTER)? OF | [SDWHC]/O |
  FIL(?:S|LE)(?: ?/ ?FIL(?:S|LE))? DE | (?:EPOUSE|VEUVE) DE | NE\(?E?\)? DE(?= ?:) | FILH[OA](?: ?\(A\)| ?/ ?A)? D[EOA] |
  FILIATION | FILIACAO | (?<=^)(?:ET|E|AND) (?:D[EAO]|OF)`

/** Whom a document is about, in words that are no occupation. */
export const HOLDERS = phrases`
  HOLDER | BEARER | APPLICANT | CHILD | MINOR | TITULAIRE | PORTEUR | ENFANT | MINEURE? |
  INTERESSEE? | TITULAR | PORTADORA? | CRIANCA | MENOR | REGISTAN?D[OA] | MMILIKI | MTOTO`
