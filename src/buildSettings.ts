/** What was fixed when this bundle was built; `.env` holds the defaults. */
export const buildSettings = {
  environment: import.meta.env.VITE_ENVIRONMENT ?? '',
  /** May be a path, which then stands on the site that serves the application. */
  serverUrl: import.meta.env.VITE_SERVER_URL ?? '',
  tenant: (import.meta.env.VITE_TENANT ?? '').toUpperCase(),
  /** The live application's identifier; a training build appends ".training". */
  appId: import.meta.env.VITE_APP_ID ?? '',
  version: import.meta.env.VITE_APP_VERSION ?? '',
} as const
