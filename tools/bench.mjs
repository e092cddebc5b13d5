// `npm run bench`: what must stay fast, each measured once and told beside its aim.
import { ensureChromium, ensurePackages, runPackage } from './setup.mjs'

ensurePackages()
const settings = { CHROMIUM_PATH: ensureChromium() }
if (
  !runPackage(
    'vitest',
    ['run', '--project', 'bench', '--silent=false', ...process.argv.slice(2)],
    settings,
  )
)
  process.exit(1)
