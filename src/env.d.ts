interface ImportMetaEnv {
  readonly VITE_ENVIRONMENT?: string
  readonly VITE_SERVER_URL?: string
  readonly VITE_TENANT?: string
  readonly VITE_HOME_CALLING_CODE?: string
  readonly VITE_TIME_ZONE?: string
  readonly VITE_NEIGHBOURS?: string
  readonly VITE_APP_ID?: string
  readonly VITE_APP_VERSION?: string
  readonly VITE_UPDATE_SERVER?: string
  readonly VITE_MAIL_DOMAIN?: string
}
