/** What was fixed when this bundle was built; `.env` holds the defaults. */
export const buildSettings = {
  environment: import.meta.env.VITE_ENVIRONMENT ?? '',
  /** May be a path, which then stands on the site that serves the application. */
  serverUrl: import.meta.env.VITE_SERVER_URL ?? '',
  tenant: (import.meta.env.VITE_TENANT ?? '').toUpperCase(),
  /** Telephone code of the tenant country, without "+". */
  homeCallingCode: import.meta.env.VITE_HOME_CALLING_CODE ?? '',
  /** Of the points of entry, by its IANA name: "Etc/GMT-2" is UTC+2. */
  timeZone: import.meta.env.VITE_TIME_ZONE || 'Etc/GMT-2',
  /** Alpha-2 codes of the tenant country's land neighbours, in the order of the alphabet. */
  neighbours: [
    ...((import.meta.env.VITE_NEIGHBOURS ?? '').toUpperCase().match(/[A-Z]{2}/g) ?? []),
  ].sort(),
  /** The live application's identifier; a training build appends ".training". */
  appId: import.meta.env.VITE_APP_ID ?? '',
  /** Base URL of the service that has newer web bundles; empty for none. */
  updateServer: (import.meta.env.VITE_UPDATE_SERVER ?? '').replace(/\/+$/, ''),
  /** Of the health ministry's addresses. */
  mailDomain: import.meta.env.VITE_MAIL_DOMAIN || 'border.example',
  version: import.meta.env.VITE_APP_VERSION ?? '',
} as const

export type Environment = 'live' | 'training'

const normalize = (text: string) => text.trim().toLowerCase()

/** The environment that is named, else the one that the server's address tells. */
export function envOfUrl(env: string, url: string): Environment {
  const named = normalize(env)
  if (named === 'live' || named === 'training') return named
  return /\/staging(\/|$)/i.test(url) ? 'training' : 'live'
}

export interface BuildTraits {
  buildEnv: string
  /** The identifier that the phone knows the installed application by. */
  appId: string
  serverUrl: string
  bakedServerUrl: string
}

/** One sign of training is enough: practice must never pass for a real record. */
export function isTrainingBuild({ buildEnv, appId, serverUrl, bakedServerUrl }: BuildTraits) {
  return (
    normalize(buildEnv) === 'training' ||
    normalize(appId) === normalize(`${buildSettings.appId}.training`) ||
    envOfUrl('', serverUrl) === 'training' ||
    envOfUrl('', bakedServerUrl) === 'training'
  )
}
