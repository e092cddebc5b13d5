import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { type HomeFigures, shownFigure } from '../figures'
import { isScreener } from '../homeRoles'

export interface HomeCard {
  id: 'primary' | 'ref' | 'case' | 'alert'
  num: number | string
  label: string
  /** The second line. */
  sub: string
  route: string
  title: string
  tone?: Tone
  badge: string
  badgeTone?: Tone
}

const CARDS = { primary: screenedCard, ref: referralCard, case: caseCard, alert: alertCard }

/** The three cards of a role: what its holder can do something about. */
export function summaryCards(roleKey: string, figures: HomeFigures): HomeCard[] {
  const ids = isScreener(roleKey)
    ? (['primary', 'ref', 'alert'] as const)
    : (['ref', 'case', 'alert'] as const)
  return ids.map(id => CARDS[id](figures))
}

function screenedCard(figures: HomeFigures): HomeCard {
  const symptomatic = figures.symptomaticToday ?? 0
  return {
    id: 'primary',
    num: shownFigure(figures.screenedToday),
    label: t('Screened today'),
    sub: tf('{n} sent for review', { n: figures.referredToday }),
    route: '/secondary-screening/records?from=report&period=today',
    title: t('Primary screenings captured today at this POE'),
    badge: symptomatic > 0 ? tf('{n} symptomatic', { n: symptomatic }) : '',
  }
}

function referralCard(figures: HomeFigures): HomeCard {
  return {
    id: 'ref',
    num: figures.openReferrals,
    label: t('Open referrals'),
    sub: tf('{n} in progress', { n: figures.referralsInProgress }),
    route: '/NotificationsCenter',
    title: t('Travellers waiting for secondary screening'),
    tone: figures.openReferrals > 0 ? 'warning' : undefined,
    badge: criticalBadge(figures.criticalReferrals),
  }
}

function caseCard(figures: HomeFigures): HomeCard {
  return {
    id: 'case',
    num: figures.activeCases,
    label: t('Open investigations'),
    sub: tf('{n} need immediate review', { n: figures.emergencyCases }),
    route: '/primary-screening/records',
    title: t('Secondary screening cases currently being investigated'),
    tone: figures.activeCases > 0 ? 'warning' : undefined,
    badge: criticalBadge(figures.criticalCases),
    badgeTone: 'danger',
  }
}

function alertCard(figures: HomeFigures): HomeCard {
  return {
    id: 'alert',
    num: figures.openAlerts,
    label: t('Health alerts'),
    sub: tf('{n} sent to national level', { n: figures.nationalAlerts }),
    route: '/alerts',
    title: t('Health alerts visible in your area, including any sent to national level'),
    tone: figures.openAlerts > 0 ? 'danger' : undefined,
    badge: criticalBadge(figures.criticalAlerts),
    badgeTone: 'danger',
  }
}

function criticalBadge(count: number) {
  return count ? tf('{n} CRIT', { n: count }) : ''
}
