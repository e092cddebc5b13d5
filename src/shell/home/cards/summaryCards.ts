import { t } from '@/shell/language/translate'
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
  tone?: 'warn' | 'red'
  badge: string
  badgeTone?: 'red'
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
    sub: `${figures.referredToday} ${t('sent for review')}`,
    route: '/secondary-screening/records?from=report&period=today',
    title: t('Primary screenings captured today at this POE'),
    badge: symptomatic > 0 ? `${symptomatic} ${t('symptomatic')}` : '',
  }
}

function referralCard(figures: HomeFigures): HomeCard {
  return {
    id: 'ref',
    num: figures.openReferrals,
    label: t('Open referrals'),
    sub: `${figures.referralsInProgress} ${t('in progress')}`,
    route: '/NotificationsCenter',
    title: t('Travellers waiting for secondary screening'),
    tone: figures.openReferrals > 0 ? 'warn' : undefined,
    badge: criticalBadge(figures.criticalReferrals),
  }
}

function caseCard(figures: HomeFigures): HomeCard {
  return {
    id: 'case',
    num: figures.activeCases,
    label: t('Open investigations'),
    sub: `${figures.emergencyCases} ${t('need immediate review')}`,
    route: '/primary-screening/records',
    title: t('Secondary screening cases currently being investigated'),
    tone: figures.activeCases > 0 ? 'warn' : undefined,
    badge: criticalBadge(figures.criticalCases),
    badgeTone: 'red',
  }
}

function alertCard(figures: HomeFigures): HomeCard {
  return {
    id: 'alert',
    num: figures.openAlerts,
    label: t('Health alerts'),
    sub: `${figures.nationalAlerts} ${t('sent to national level')}`,
    route: '/alerts',
    title: t('Health alerts visible in your area, including any sent to national level'),
    tone: figures.openAlerts > 0 ? 'red' : undefined,
    badge: criticalBadge(figures.criticalAlerts),
    badgeTone: 'red',
  }
}

function criticalBadge(count: number) {
  return count ? `${count} ${t('CRIT')}` : ''
}
