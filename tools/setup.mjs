// What both commands need on a fresh machine: the packages, and a Chromium for the browser tests.
import { spawnSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const projectDir = fileURLToPath(new URL('..', import.meta.url))

const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const MAC_BROWSERS = ['Chromium', 'Google Chrome'].map(
  name => `/Applications/${name}.app/Contents/MacOS/${name}`,
)

/**
 * Runs a command with its output shown; true when it succeeded.
 * @param {string} command
 * @param {string[]} args
 * @param {Record<string, string>} [settings] laid over the environment
 */
function run(command, args, settings) {
  const env = { ...process.env, ...settings }
  return spawnSync(command, args, { cwd: projectDir, stdio: 'inherit', env }).status === 0
}

/**
 * Runs the program of an installed package.
 * @param {string} name
 * @param {string[]} args
 * @param {Record<string, string>} [settings]
 */
export function runPackage(name, args, settings) {
  return run(join(projectDir, 'node_modules', '.bin', name), args, settings)
}

/** Installs the packages when there are none or the lock file is newer than they are. */
export function ensurePackages() {
  const installed = join(projectDir, 'node_modules', '.package-lock.json')
  const lock = join(projectDir, 'package-lock.json')
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(lock).mtimeMs) return
  console.log('Installing packages …')
  if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])) process.exit(1)
}

function findChromium() {
  const onPath = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(dir => CHROMIUM_NAMES.map(name => join(dir, name)))
  return [process.env.CHROMIUM_PATH, ...onPath, ...MAC_BROWSERS].find(
    path => path && existsSync(path),
  )
}

function installChromium() {
  if (process.platform === 'darwin') return run('brew', ['install', '--cask', 'chromium'])
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo', '-n']
  const quiet = { DEBIAN_FRONTEND: 'noninteractive' }
  const packages = ['--no-install-recommends', 'chromium', 'fonts-liberation']
  return [['update'], ['install', '-y', ...packages]].every(action => {
    const [command = '', ...args] = [...asRoot, 'apt-get', '-qq', ...action]
    return run(command, args, quiet)
  })
}

/** The path of a Chromium: the one in CHROMIUM_PATH, on the PATH, or freshly installed. */
export function ensureChromium() {
  const found = findChromium()
  if (found) return found
  console.log('No Chromium found; installing it with the package manager …')
  installChromium()
  const installed = findChromium()
  if (installed) return installed
  console.error(
    'The browser tests need Chromium. Install Chromium or Chrome, or set CHROMIUM_PATH to the program, and run the command again.',
  )
  process.exit(1)
}
