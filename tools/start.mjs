// `npm start`: a build of the application and the stand-in server from one address.
// `npm run dev`: the same with the development server.
// PORT chooses the port, --host opens it to the network, --fresh begins the server's data anew.
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { ensurePackages, projectDir, runPackage } from './setup.mjs'

const { dev, host, fresh } = parseArgs({
  options: { dev: { type: 'boolean' }, host: { type: 'boolean' }, fresh: { type: 'boolean' } },
}).values

ensurePackages()
const { createServer, loadEnv, preview } = await import('vite')
const { appServerPlugin, UPDATE_SERVICE_PATH } = await import('./appServerPlugin.mjs')

// Not in .env: a phone's build would then demand a key for the stand-in's bundles.
const settings = loadEnv(dev ? 'development' : 'production', projectDir)
process.env.VITE_UPDATE_SERVER = settings.VITE_UPDATE_SERVER || UPDATE_SERVICE_PATH

if (!dev) {
  console.log('Building the application …')
  if (!runPackage('vite', ['build', '--logLevel', 'warn'])) process.exit(1)
}

const { loadModules } = await import('./loadModules.mjs')
const standIn = await loadModules(
  '/app-server/accounts.ts',
  '/app-server/appServer.ts',
  '/app-server/keptServer.ts',
  '/app-server/documents/site.ts',
  '/app-server/updateService.ts',
)
const { accounts, PRACTICE_PASSWORD, BASE_PATH, DOCUMENTS_PATH } = standIn

// The browser keeps the records of each address apart, so each has a state of its own.
const stateFile = join(projectDir, '.app-server', dev ? 'dev.state' : 'start.state')
const appServer = standIn.openKeptServer(stateFile, { fresh })
process.once('exit', appServer.save)
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, () => process.exit())

const address = { host: host ?? '127.0.0.1', port: Number(process.env.PORT) || undefined }
const plugins = [
  appServerPlugin(BASE_PATH, appServer),
  appServerPlugin(DOCUMENTS_PATH, standIn.documentSite),
  appServerPlugin(UPDATE_SERVICE_PATH, standIn.createUpdateService(UPDATE_SERVICE_PATH)),
]
// The development server offers the project's files; the state holds the phones' secrets.
const deny = ['.env', '.env.*', '*.{crt,pem}', '**/.git/**', '**/.app-server/**']
const config = { root: projectDir, plugins, server: { ...address, fs: { deny } }, preview: address }
const site = dev ? await (await createServer(config)).listen() : await preview(config)
site.printUrls()

console.log(`\n  Sign in with one of these names and the password ${PRACTICE_PASSWORD}\n`)
for (const { username, role_key, full_name } of accounts) {
  console.log(`  ${username.padEnd(10)} ${role_key.padEnd(20)} ${full_name}`)
}

const documents = new URL(`${DOCUMENTS_PATH}/`, site.resolvedUrls?.local[0])
console.log(`\n  Made-up documents and passes to show to the camera: ${documents}`)
