declare global {
  interface ImportMetaEnv {
    readonly VITE_HOME_CALLING_CODE?: string
  }
}

/** Telephone code of the tenant country, without "+". */
export const HOME_CALLING_CODE = import.meta.env.VITE_HOME_CALLING_CODE ?? '210'
