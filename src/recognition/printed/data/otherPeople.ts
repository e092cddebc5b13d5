import { phrases } from './phrases'

/** Who else a document names beside its holder: English, French, Portuguese and Spanish, folded. */
export const OTHER_PEOPLE = phrases`
  (?:GRAND-?|STEP-?)?(?:FATHER|MOTHER|PARENT) | HUSBAND | WIFE | SPOUSE | GUARDIAN | NEXT OF KIN |
  CONTACT PERSON | EMERGENCY CONTACT | SPONSOR | GUARANTOR | REFEREE | INFORMANT | DECLARANT |
  DEPONENT | WITNESS | PARTNER | COMPANION | LEGAL REPRESENTATIVE | DEPENDANTS | DEPENDENTS |
  CHILDREN |
  (?:GRAND-?|BEAU-?|BELLE-?)?[PM]E+RE | EPOU(?:X|SE) | CONJOINTE? | TUT(?:EUR|RICE) | GARANT |
  REPRESENTANT LEGAL | ACCOMPAGNANT | DECLARANTE | TEMOIN | PERSONNE A (?:PREVENIR|CONTACTER) | ENFANTS |
  PROGENITORA? | PROGENITORES | GENITORA? | MARIDO | ESPOS[OA] | CONJUGE | TUTORA? |
  ENCARREGAD[OA] | REPRESENTANTE LEGAL | ACOMPANHANTE | FIADORA? | TESTEMUNHA | FILHOS | CONTACTO DE EMERGENCIA | PADRE | MADRE | CONYUGE |
  MZAZI | WAZAZI | MLEZI`

/** The same in words that are names or titles too: only a label around them makes them relatives. */
export const PEOPLE_BY_LABEL = phrases`
  PAI(?!S) | MAE | (?<=DOS )PAIS | MARI | AVO | IRMAO? | BROTHER | SISTER | FRERE | S(?:OE|E)UR |
  BABA | MAMA | MUME | MKE`

/** Of all these, what is a name where it stands by itself under SURNAME or NAME. */
export const NAMES_OF_PEOPLE = phrases`
  PARENT | WITNESS | GUARDIAN | PERE | MERE | TUTOR | GARANT | PADRE | PAI | MAE | MARI | AVO | IRMA |
  BABA | MAMA`

/** What leads from the holder to a relative. */
export const RELATIONS = phrases`
  (?:SON|DAUGHTER|CHILD|WIFE|HUSBAND|WIDOW|DEPENDANT)(?: ?/ ?DAUGHTER)? OF | [SDWC]/O |
  FIL(?:S|LE)(?: ?/ ?FIL(?:S|LE))? DE | (?:EPOUSE|VEUVE) DE | NE\(?E?\)? DE(?= ?:) |
  FILH[OA](?: ?\(A\)| ?/ ?A)? D[EOA] | FILIATION | FILIACAO | (?<=^)(?:ET|E|AND) (?:D[EAO]|OF)`

/** Whom a document is about, in words that are no occupation. */
export const HOLDERS = phrases`
  HOLDER | BEARER | APPLICANT | CHILD | MINOR | TITULAIRE | PORTEUR | ENFANT | MINEURE? |
  INTERESSEE? | TITULAR | PORTADORA? | CRIANCA | MENOR | REGISTAN?D[OA] | MMILIKI | MTOTO`
