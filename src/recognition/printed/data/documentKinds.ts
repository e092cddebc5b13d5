/*
 * Sorts a document into a category by the titles printed on it, using two tables of rows that each
 * pair a pattern with a category and a display label. The first table goes through loosePattern,
 * so it takes raw text in any letter case, with or without accents. The second is compiled as
 * written and matches only upper-case text whose accents are already folded away. Order carries
 * meaning in both tables, because titles overlap: REFUGEE IDENTITY CARD fits the refugee row and
 * the national identity row, and the refugee row is kept because it stands higher.
 */
import type { DocumentCategory } from '../../identityDraft'
import { loosePattern } from './loosePattern'
import { phrases } from './phrases'

/**
 * What is known of a document once its title has been judged, without the pattern that led there.
 */
export interface DocumentKind {
  /**
   * Several rows may share one category: passport, national_id, voter_card and driving_licence
   * stand in both tables, with the same label in each. Change such a label in both places, or one
   * kind of document will appear under two names.
   */
  category: DocumentCategory
  /** The document's name as the officer sees it. */
  label: string
}

/**
 * Since a row is itself a DocumentKind, a matched row can be used as the result without copying
 * it; it then still carries its pattern.
 */
export interface CategoryRow extends DocumentKind {
  /**
   * Built without the g or y flag, so test() keeps no position between calls and one shared row
   * can be tried on text after text.
   */
  re: RegExp
}

/**
 * The fallback for a title that fits no row. It has no pattern and so cannot stand in a table, and
 * no row uses its category, so 'other' remains distinct from every real match.
 */
export const UNKNOWN_DOCUMENT: DocumentKind = {
  category: 'other',
  label: 'Unrecognised document (visual zone)',
}

/** The titles of the region's documents; the first row that matches wins. */
export const DOCUMENT_KIND_PATTERNS: readonly CategoryRow[] = [
  {
    category: 'health_certificate',
    label: 'WHO vaccination certificate (ICVP)',
    re: loosePattern(phrases`
      INTERNATIONAL CERTIFICATE OF VACCINATION | CERTIFICAT INTERNATIONAL DE VACCINATION |
      YELLOW FEVER | FIÈVRE JAUNE | FEBRE AMARELA | PROPHYLAXIS`),
  },
  {
    category: 'refugee_document',
    label: 'Refugee / asylum document',
    re: loosePattern(phrases`
      UNHCR | HIGH COMMISSIONER FOR REFUGEES | REFUGEE | RÉFUGIÉ | REFUGIADO | ASYLUM |
      <ASILE> | PROOF OF REGISTRATION | ATTESTATION | OPM | PROGRES | <RATION CARD>`),
  },
  {
    category: 'voter_card',
    label: 'Voter card',
    re: loosePattern(phrases`VOTER | ÉLECTEUR | ELEITOR | CENI | ELECTORAL | MPIGA KURA`),
  },
  {
    category: 'driving_licence',
    label: 'Driving licence',
    re: loosePattern(phrases`
      DRIVING LICEN[CS]E | DRIVING PERMIT | DRIVER'S? LICEN[CS]E | PERMIS DE CONDUIRE |
      CARTA DE CONDUÇÃO | LESENI YA UDEREVA | <NTSA>`),
  },
  {
    category: 'travel_document',
    label: 'Travel / border pass document',
    re: loosePattern(phrases`
      LAISSEZ[\s-]*PASSER | INTERSTATE PASS | TEMPORARY MOVEMENT PERMIT |
      TEMPORARY MOVEMENT DOCUMENT | TEMPORARY TRAVEL PERMIT | TEMPORARY TRAVEL DOCUMENT |
      CERTIFICATE OF IDENTITY | TRAVEL DOCUMENT | TITRE DE VOYAGE | JETON | BORDER PASS |
      CEPGL | EMERGENCY TRAVEL | EMERGENCY PASSPORT | SEAFARER`),
  },
  {
    category: 'birth_certificate',
    label: 'Birth certificate',
    re: loosePattern(phrases`
      BIRTH CERTIFICATE | CERTIFICAT DE NAISSANCE | CERTIDÃO DE NASCIMENTO |
      CHETI CHA KUZALIWA | ACTE DE NAISSANCE`),
  },
  {
    category: 'passport',
    label: 'Passport (visual zone)',
    re: loosePattern(phrases`PASSPORT | PASSEPORT | PASSAPORTE | HATI YA KUSAFIRIA`),
  },
  {
    category: 'national_id',
    label: 'National identity card',
    re: loosePattern(phrases`
      NATIONAL ID | IDENTITY CARD | CARTE D'IDENTITÉ | CARTE NATIONALE D'IDENTITÉ |
      BILHETE DE IDENTIDADE | KITAMBULISHO | INDANGAMUNTU | REGISTRATION CARD | OMANG | MAISHA |
      <NIDA> | NIN\b | SMART ID | IDENTITY NUMBER`),
  },
]

/**
 * The phrases are joined as regex source, so lookarounds and dots in them work, but a blank must
 * be exactly one blank. D.IDENTITA needs some character at the dot: it finds D'IDENTITA, not
 * DIDENTITA. Titles also match inside longer words, which suits compounds such as REISEPASSNUMMER.
 * Without the m flag, $ is the end of the whole text, which is why the PERMIT phrase names \n as
 * well.
 */
const anywhere = (titles: string[]) => new RegExp(titles.join('|'))
/**
 * For short titles that other words contain: VISA is in ADVISABLE and VISADO in REVISADO. The
 * group makes both boundaries apply to every title; without it the first would be bound only in
 * front and the last only behind. The backslashes are doubled because a single \b in a template
 * string is a backspace.
 */
const wholeWords = (titles: string[]) => new RegExp(`\\b(?:${titles.join('|')})\\b`)

/** The titles of the rest of the world, for folded text; a dot stands for an apostrophe. */
export const DOCUMENT_CATEGORY_PATTERNS: readonly CategoryRow[] = [
  {
    category: 'visa',
    label: 'Visa (visual zone)',
    re: wholeWords(phrases`VISA | VISUM | VISADO | VISTO | VISTO\s+DE\s+ENTRADA`),
  },
  {
    category: 'residence_permit',
    label: 'Residence permit',
    re: anywhere(phrases`
      AUFENTHALTSTITEL | TITRE DE SEJOUR | PERMESSO DI SOGGIORNO |
      TARJETA DE IDENTIDAD DE EXTRANJERO | TARJETA DE RESIDENCIA | VERBLIJFSDOCUMENT |
      VERBLIJFSVERGUNNING | RESIDENCE PERMIT | RESIDENCE CARD | KARTA POBYTU |
      UPPEHALLSTILLSTAND | OPHOLDSTILLADELSE | OPPHOLDSTILLATELSE | OLESKELULUPA |
      AUTORIZACAO DE RESIDENCIA | TITULO DE RESIDENCIA | PERMIS DE SEJOUR | IQAMA |
      BIOMETRIC RESIDENCE | CARTE DE (?:SEJOUR|RESIDENT) | CARTAO DE RESIDENTE |
      PERMIS DE TRAVAIL | (?<![A-Z])PERMIT(?=\n|$)`),
  },
  {
    category: 'driving_licence',
    label: 'Driving licence',
    re: anywhere(phrases`
      FUHRERSCHEIN | PERMISO DE CONDUCCION | PERMISO DE CONDUCIR | LICENCIA DE CONDUCIR |
      LICENCIA DE CONDUCCION | PATENTE DI GUIDA | RIJBEWIJS | PRAWO JAZDY | SURUCU BELGESI |
      KORKORT | FORERKORT | FØRERKORT | AJOKORTTI | RIDICSKY PRUKAZ | VODICSKY PREUKAZ |
      VEZETOI ENGEDELY | PERMIS DE CONDUCERE | VOZACKA DOZVOLA | DRIVER LICENSE |
      DRIVER.S LICENSE | SURAT IZIN MENGEMUDI | CARTEIRA NACIONAL DE HABILITACAO |
      LICENCIA DE MANEJO`),
  },
  {
    category: 'voter_card',
    label: 'Voter card',
    re: anywhere(phrases`
      CREDENCIAL PARA VOTAR | ELECTOR.S PHOTO IDENTITY | TARJETA ELECTORAL | TITULO DE ELEITOR |
      CARTE D.ELECTEUR`),
  },
  {
    category: 'national_id',
    label: 'National identity card',
    re: anywhere(phrases`
      DOCUMENTO NACIONAL DE IDENTIDAD | PERSONALAUSWEIS | IDENTITATSKARTE | CARTA D.IDENTITA |
      IDENTITEITSKAART | DOWOD OSOBISTY | KIMLIK KARTI | CEDULA DE CIUDADANIA |
      CEDULA DE IDENTIDAD | KARTU TANDA PENDUDUK | RESIDENT IDENTITY CARD | HENKILOKORTTI |
      IDENTITETSKORT | NATIONELLT ID | OBCANSKY PRUKAZ | OBCIANSKY PREUKAZ |
      SZEMELYI IGAZOLVANY | CARTE DE IDENTITATE | LICNA KARTA | OSOBNA ISKAZNICA |
      OSEBNA IZKAZNICA | ASMENS TAPATYBES KORTELE | PERSONAS APLIECIBA | ISIKUTUNNISTUS |
      CARTAO DE CIDADAO | CARTEIRA DE IDENTIDADE | DOCUMENTO DE IDENTIDAD |
      DOCUMENTO UNICO DE IDENTIDAD | DOCUMENTO PERSONAL DE IDENTIFICACION | KAD PENGENALAN |
      CITIZEN IDENTITY CARD | CAN CUOC | NATIONAL IDENTITY CARD | IDENTITY CARD |
      PHILIPPINE IDENTIFICATION | MY NUMBER CARD | RESIDENT REGISTRATION | EMIRATES ID |
      CIVIL ID | CARTE NATIONALE D.IDENTITE | CNIE`),
  },
  {
    category: 'passport',
    label: 'Passport (visual zone)',
    re: anywhere(phrases`
      REISEPASS | PASAPORTE | PASSAPORTO | PASPOORT | PASZPORT | PASAPORT | CESTOVNI PAS |
      PASSEPORT | PASSAPORTE | PASSPORT | PASSI(?![A-Z]) | PUTOVNICA | POTNI LIST`),
  },
]
