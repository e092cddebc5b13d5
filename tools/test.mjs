// `npm test`: format and lint, types, unit tests, then browser tests on the built application.
import { ensureChromium, ensurePackages, runPackage } from './setup.mjs'

ensurePackages()
const chromium = ensureChromium()
/** @type {[string, ...string[]][]} */
const steps = [
  ['biome', 'ci', '--error-on-warnings', '.'],
  ['vue-tsc', '--noEmit'],
  ['vitest', 'run', '--project', 'unit', '--project', 'browser'],
]
for (const [command, ...args] of steps) {
  if (!runPackage(command, args, { CHROMIUM_PATH: chromium })) process.exit(1)
}
