/// <reference types="@capgo/capacitor-updater" />
import { createPublicKey } from 'node:crypto'
import { existsSync } from 'node:fs'
import type { CapacitorConfig } from '@capacitor/cli'

// The first value counts, so .env.local overrides .env here as it does in the web bundle.
for (const file of ['.env.local', '.env']) if (existsSync(file)) process.loadEnvFile(file)

const { VITE_APP_ID, VITE_ENVIRONMENT, VITE_UPDATE_SERVER, VITE_UPDATE_KEY } = process.env

// Bundles are code that the phone runs.
if (VITE_UPDATE_SERVER && !VITE_UPDATE_KEY)
  throw new Error('VITE_UPDATE_SERVER needs VITE_UPDATE_KEY, which downloads are checked with.')

// The updater reads a key in this form only: any other would end the application at its start.
const publicKey =
  VITE_UPDATE_KEY &&
  createPublicKey(VITE_UPDATE_KEY).export({ type: 'pkcs1', format: 'pem' }).toString()

const config: CapacitorConfig = {
  appId: VITE_ENVIRONMENT === 'training' ? `${VITE_APP_ID}.training` : VITE_APP_ID,
  appName: 'ZUR Eveduzode',
  webDir: 'dist',
  plugins: {
    CapacitorUpdater: {
      // By itself the updater would take bundles that nobody signed. The application has it fetch
      // signed ones only, and chooses the moment to switch: no work is lost then.
      autoUpdate: 'off',
      publicKey,
      // Left out, these addresses would be the plugin maker's.
      updateUrl: VITE_UPDATE_SERVER && `${VITE_UPDATE_SERVER}/updates`,
      channelUrl: VITE_UPDATE_SERVER && `${VITE_UPDATE_SERVER}/channel_self`,
      statsUrl: '',
    },
  },
}

export default config
