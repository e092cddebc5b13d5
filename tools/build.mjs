// `npm run build`: the web bundle in dist/, from sources whose types agree.
import { ensurePackages, runPackage } from './setup.mjs'

ensurePackages()
if (!runPackage('vue-tsc', ['--noEmit']) || !runPackage('vite', ['build'])) process.exit(1)
