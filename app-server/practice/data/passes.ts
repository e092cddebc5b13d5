/*
 * Describes the passes of a few made-up travellers, as plain data. Identity and answers are kept
 * apart, so that one set of answers can serve several passes. A pass in `NAMED_PASSES` states a
 * status, country or post only where it differs from the usual, which makes the point of each pass
 * easy to see.
 */
import type { PassFields } from '../../rows/passes'
import { AIRPORT } from '../posts'

/** What a traveller answers in the self-screening form, and what the server makes of it. */
export interface Answers {
  celsius?: number
  /** Codes with their labels. */
  symptoms?: [code: string, label: string][]
  exposures?: [code: string, label: string][]
  /**
   * A code may carry its detail after a colon, as in `FEVER_HIGH:39.2`.
   */
  reasons?: [code: string, label: string][]
  /**
   * Two-letter country codes, while the reasons spell the country out: `CD` here goes with "DR
   * Congo" there.
   */
  visited?: string[]
  /**
   * Left out when nothing was found; there is no value for a low risk.
   */
  risk?: 'MEDIUM' | 'HIGH'
  suspected?: PassFields['suspected_diseases']
}

/**
 * Seven of the named passes share these answers, so they differ in status, place or papers and not
 * in health.
 */
export const WELL: Answers = { celsius: 36.6 }

/**
 * The temperature stands both in `celsius` and inside the first reason, written by hand, so change
 * the two together.
 */
export const FEVERISH: Answers = {
  celsius: 39.2,
  symptoms: [
    ['fever', 'Fever'],
    ['headache', 'Headache'],
    ['vomiting', 'Vomiting'],
  ],
  exposures: [['CONTACT_PERSON_INFECTIOUS', 'Close contact with a sick person']],
  reasons: [
    ['FEVER_HIGH:39.2', 'High fever'],
    ['HIGH_RISK_EXPOSURE:contact_with_a_sick_person', 'Contact with a sick person'],
    ['EBOLA_PRONE_VISITED:DR Congo', 'Visited an outbreak area'],
    ['SELF_REPORTED_UNWELL', 'Feels unwell'],
  ],
  visited: ['CD'],
  risk: 'HIGH',
  suspected: [
    { name: 'Ebola virus disease', confidence: 46 },
    { name: 'Severe malaria', confidence: 31 },
  ],
}

/**
 * At 37.4 there is no fever reason; feeling unwell is the only one given for the medium risk.
 */
export const COUGHING: Answers = {
  celsius: 37.4,
  symptoms: [
    ['cough', 'Cough'],
    ['sore_throat', 'Sore throat'],
  ],
  reasons: [['SELF_REPORTED_UNWELL', 'Feels unwell']],
  risk: 'MEDIUM',
  suspected: [{ name: 'Seasonal influenza', confidence: 38 }],
}

/**
 * Travel alone makes the risk here: no temperature, symptoms or suspected diseases are given.
 */
export const FROM_OUTBREAK: Answers = {
  reasons: [['ENDEMIC_VISITED:Guinea', 'Visited an outbreak area']],
  visited: ['GN'],
  risk: 'MEDIUM',
}

/**
 * Optional fields override the usual pass; `declared` is barred because `answers` stands in its
 * place.
 */
export interface NamedPass extends Partial<Omit<PassFields, 'declared'>> {
  token: string
  name: string
  sex: 'FEMALE' | 'MALE'
  born: string
  nationality: string
  answers: Answers
}

/** The passes that the page of practice documents shows, and that tests ask for by these names. */
// biome-ignore format: a traveller a line
export const NAMED_PASSES = {
  well: { token: 'QVB3N8W5DYJ6FG.5f0c9a7e41d2b863a94e07c1', name: 'Jonas Brandt', sex: 'MALE', born: '1979-04-21', nationality: 'DE', document_number: 'QP5520038', answers: WELL },
  feverish: { token: 'QVF4X7T2RMW9KD.c81e5b0d73a6f4291be8d305', name: 'Odile Kabongo', sex: 'FEMALE', born: '1992-06-17', nationality: 'CD', document_number: 'QP6630145', answers: FEVERISH },
  flagged: { token: 'QVG6P3Y8HSN2WE.2d97a4c60fb1e85347ca19e6', name: 'Samuel Otieno', sex: 'MALE', born: '1984-02-09', nationality: 'KE', answers: FROM_OUTBREAK },
  revoked: { token: 'QVK9D5M4ZCT7BH.e3460b8fa17c92d5608fb4a2', name: 'Lydia Mwansa', sex: 'FEMALE', born: '1996-10-30', nationality: 'QV', answers: WELL, pass_status: 'REVOKED' },
  expired: { token: 'QVE2S6J9VXQ3PN.78b1d0e5c4293af6d15e80b7', name: 'Tomas Ferreira', sex: 'MALE', born: '1971-12-05', nationality: 'MZ', answers: WELL, pass_status: 'EXPIRED' },
  otherPost: { token: 'QVA8R2U5KGY4MC.0ac7f392e6d84b15a3097cfe', name: 'Hannah Lockyer', sex: 'FEMALE', born: '1989-08-14', nationality: 'GB', answers: WELL, poe_code: AIRPORT },
  otherCountry: { token: 'QWN7C3E6BTF8JS.b5928e1d407fc63a2e4d71b0', name: 'Moses Wandera', sex: 'MALE', born: '1993-03-26', nationality: 'QW', answers: WELL, country_code: 'QW', poe_code: 'Brennia City Airport' },
  // The server finds this one by the practice passport, and the last one makes two of Jonas Brandt's.
  byPassport: { token: 'QVH7K2M9PXT4RC.94d2c7a05e8b163fb70a2c58', name: 'Camille Moreau', sex: 'FEMALE', born: '1987-11-03', nationality: 'FR', document_number: 'QP4410027', answers: WELL },
  second: { token: 'QVR9C4E7TKH2ZM.61fa38c9b2d05e74c8a3f916', name: 'Jonas Brandt', sex: 'MALE', born: '1979-04-21', nationality: 'DE', document_number: 'QP5520038', answers: WELL },
} satisfies Record<string, NamedPass>
