/*
 * Turns the home page's figures into the three summary cards that suit a role. summaryCards picks
 * the ids, finds the builder for each in CARDS and hands every builder the same figures. The
 * builders leave unknown values to shownFigure and told, so a card is complete even before any
 * answer has come. Nothing is stored here; newer figures need a new call.
 */
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { type HomeFigures, shownFigure } from '../figures'
import { isScreener } from '../homeRoles'

export interface HomeCard {
  id: 'primary' | 'ref' | 'case' | 'alert'
  num: number | string
  label: string
  /** The second line; empty while nobody has told. */
  sub: string
  route: string
  title: string
  tone?: Tone
  badge: string
  badgeTone?: Tone
}

/**
 * Function declarations are hoisted, so the table can name builders that stand further down.
 */
const CARDS = { primary: screenedCard, ref: referralCard, case: caseCard, alert: alertCard }

/** The three cards of a role: what its holder can do something about. */
export function summaryCards(roleKey: string, figures: HomeFigures): HomeCard[] {
  // The order of the ids is the order of the cards. The const assertions keep them literal, which
  // lets CARDS[id] type-check.
  const ids = isScreener(roleKey)
    ? (['primary', 'ref', 'alert'] as const)
    : (['ref', 'case', 'alert'] as const)
  return ids.map(id => CARDS[id](figures))
}

function screenedCard(figures: HomeFigures): HomeCard {
  return {
    id: 'primary',
    num: shownFigure(figures.screenedToday),
    label: t('Screened today'),
    sub: told(figures.referredToday, n => tf('{n} sent for review', { n })),
    route: '/secondary-screening/records?from=report&period=today',
    title: t('Primary screenings captured today at this POE'),
    badge: figures.symptomaticToday ? tf('{n} symptomatic', { n: figures.symptomaticToday }) : '',
  }
}

function referralCard(figures: HomeFigures): HomeCard {
  return {
    id: 'ref',
    num: shownFigure(figures.openReferrals),
    label: t('Open referrals'),
    sub: told(figures.referralsInProgress, n => tf('{n} in progress', { n })),
    route: '/NotificationsCenter',
    title: t('Travellers waiting for secondary screening'),
    tone: figures.openReferrals ? 'warning' : undefined,
    badge: criticalBadge(figures.criticalReferrals),
  }
}

function caseCard(figures: HomeFigures): HomeCard {
  return {
    id: 'case',
    num: shownFigure(figures.activeCases),
    label: t('Open investigations'),
    sub: told(figures.emergencyCases, n => tf('{n} need immediate review', { n })),
    route: '/primary-screening/records?status=ACTIVE',
    title: t('Secondary screening cases currently being investigated'),
    tone: figures.activeCases ? 'warning' : undefined,
    badge: criticalBadge(figures.criticalCases),
    badgeTone: 'danger',
  }
}

function alertCard(figures: HomeFigures): HomeCard {
  return {
    id: 'alert',
    num: shownFigure(figures.openAlerts),
    label: t('Health alerts'),
    sub: told(figures.nationalAlerts, n => tf('{n} sent to national level', { n })),
    route: '/alerts',
    title: t('Health alerts visible in your area, including any sent to national level'),
    tone: figures.openAlerts ? 'danger' : undefined,
    badge: criticalBadge(figures.criticalAlerts),
    badgeTone: 'danger',
  }
}

/**
 * Null is unknown and leaves the line empty, but 0 is an answer: a referredToday of 0 still reads
 * "0 sent for review".
 */
function told(count: number | null, words: (n: number) => string) {
  return count === null ? '' : words(count)
}

/**
 * Unlike told, this drops 0 as well as null: 2 gives "2 CRIT", 0 gives no badge.
 */
function criticalBadge(count: number | null) {
  return count ? tf('{n} CRIT', { n: count }) : ''
}
