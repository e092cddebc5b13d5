// `npm start`: the application and the stand-in server from one address. PORT chooses the port.
import { ensurePackages, projectDir } from './setup.mjs'

ensurePackages()
const { createServer } = await import('vite')
const { appServerPlugin } = await import('./appServerPlugin.mjs')

const server = await createServer({
  root: projectDir,
  plugins: [appServerPlugin],
  server: { host: true, port: Number(process.env.PORT) || undefined },
})
await server.listen()
server.printUrls()

const { accounts, PRACTICE_PASSWORD } = await server.ssrLoadModule('/app-server/accounts.ts')
console.log(`\n  Sign in with one of these names and the password ${PRACTICE_PASSWORD}\n`)
for (const { username, role_key, full_name } of accounts) {
  console.log(`  ${username.padEnd(10)} ${role_key.padEnd(20)} ${full_name}`)
}
