/*
 * Works out from a user's role and place names how the dashboard's head describes the area that
 * its figures cover. `areaOf` picks the tier and the place, and `scopeBanner` translates the
 * wording around them. The names and texts are for display; no data is filtered here.
 */
import { isPoeLevelRole, userScope } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'
import { t } from '@/shell/language/translate'
import { isPlaceName } from '@/shell/wording'
import { placeName } from '../../placeName'

/**
 * The texts stay in English here and are translated in `scopeBanner`, each time it is called.
 */
const TIERS = {
  NATIONAL: {
    tierWord: 'National',
    description: 'All figures below are for the whole country.',
    dot: '#7C3AED',
  },
  PHEOC: {
    tierWord: 'Province',
    description: 'All figures below are for your province only.',
    dot: '#0EA5E9',
  },
  DISTRICT: {
    tierWord: 'District',
    description: 'All figures below are for your district only.',
    dot: '#10B981',
  },
  POE: {
    tierWord: 'Point of entry',
    description: 'All figures below are for your point of entry only.',
    dot: '#F59E0B',
  },
}

const ROLE_SHORT_LABELS = new Map([
  ['NATIONAL_ADMIN', 'National admin'],
  ['PHEOC_OFFICER', 'PHEOC'],
  ['DISTRICT_SUPERVISOR', 'District'],
  ['POE_ADMIN', 'POE admin'],
  ['POE_PRIMARY', 'Primary'],
  ['POE_SECONDARY', 'Secondary'],
  ['POE_DATA_OFFICER', 'Data officer'],
  ['SCREENER', 'Screener'],
])

/**
 * A role without a short label is shown by its key, and a user without a role gets an empty text.
 */
function roleShortLabel(key: string) {
  return ROLE_SHORT_LABELS.has(key) ? t(ROLE_SHORT_LABELS.get(key)) : key
}

const postOf = (user: AuthSession) => placeName(user.poe_name, user.poe_code, t('Point of entry'))

function areaOf(user: AuthSession) {
  const { role_key, province_name, pheoc_name, district_name } = user
  if (role_key === 'NATIONAL_ADMIN') {
    return { ...TIERS.NATIONAL, scope: t('All POEs across the country') }
  }
  if (role_key === 'PHEOC_OFFICER') {
    // The province's name goes before that of the PHEOC. Names that `isPlaceName` turns down are
    // passed over, and the general wording is used when neither will do.
    const scope = [province_name, pheoc_name].find(isPlaceName) ?? t('Province coordination')
    return { ...TIERS.PHEOC, scope }
  }
  if (role_key === 'DISTRICT_SUPERVISOR') {
    return { ...TIERS.DISTRICT, scope: isPlaceName(district_name) ? district_name : t('District') }
  }
  if (isPoeLevelRole(user)) return { ...TIERS.POE, scope: postOf(user) }
  // A role that matches nothing above borrows the wording of the point of entry. `dot` comes after
  // the spread, so its grey replaces the tier's colour.
  return { ...TIERS.POE, scope: t('Limited scope'), dot: '#94A3B8' }
}

/** Whose figures these are, in the words of the screen. */
export function scopeBanner(user: AuthSession) {
  // `area` keeps what needs no more work: the dot and the scope, whose fixed wording `areaOf` has
  // already translated.
  const { tierWord, description, ...area } = areaOf(user)
  return {
    ...area,
    tierWord: t(tierWord),
    description: t(description),
    role: roleShortLabel(user.role_key ?? ''),
  }
}

export function headerPlaceLabel(user: AuthSession) {
  // A post code wins over the level, so a national user with one sees the post. Otherwise an empty
  // label falls back to "Screening".
  if (user.poe_code) return postOf(user)
  const { level, label } = userScope(user)
  return level === 'NATIONAL' ? t('National') : label || t('Screening')
}
