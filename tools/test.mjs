// `npm test`: format and lint, types, unit tests, then browser tests on the built application.
// `npm test -- <folder or file> …` runs only the tests there.
import { ensureChromium, ensurePackages, runPackage } from './setup.mjs'

ensurePackages()
const chromium = ensureChromium()
const chosen = process.argv.slice(2)
/** @type {[string, ...string[]][]} */
const checks = [
  ['biome', 'ci', '--error-on-warnings', '.'],
  ['vue-tsc', '--noEmit'],
]
/** @type {[string, ...string[]]} */
const tests = ['vitest', 'run', '--project', 'unit', '--project', 'browser', ...chosen]
for (const [command, ...args] of chosen.length ? [tests] : [...checks, tests]) {
  if (!runPackage(command, args, { CHROMIUM_PATH: chromium })) process.exit(1)
}
