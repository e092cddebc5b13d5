import type { CapacitorConfig } from '@capacitor/cli'

process.loadEnvFile('.env')
const { VITE_APP_ID, VITE_ENVIRONMENT } = process.env

const config: CapacitorConfig = {
  appId: VITE_ENVIRONMENT === 'training' ? `${VITE_APP_ID}.training` : VITE_APP_ID,
  appName: 'ZUR Eveduzode',
  webDir: 'dist',
}

export default config
