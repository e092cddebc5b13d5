// @vitest-environment node
import { generateKeyPairSync } from 'node:crypto'
import { expect, test, vi } from 'vitest'

test('an update key reaches the phone in the one form that its updater reads', async () => {
  const { publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 })
  vi.stubEnv('VITE_UPDATE_KEY', publicKey.export({ type: 'spki', format: 'pem' }).toString())
  // Imported only here: a static import would load the configuration before the key is stubbed.
  const { default: config } = await import('../capacitor.config')
  // SPKI PEM starts with `BEGIN PUBLIC KEY`, so a key passed through unconverted fails here.
  expect(config.plugins?.CapacitorUpdater?.publicKey).toMatch(/^-----BEGIN RSA PUBLIC KEY-----/)
})
