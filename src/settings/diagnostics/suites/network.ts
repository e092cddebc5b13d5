/*
 * Checks the network plugin in layers: the package alone, then one status through the wrapper,
 * then a subscription. Each probe loads what it needs inside its own check, so a failed import
 * counts against that probe and the others still give their own verdict.
 */
import { answered, imported, type Probe, runProbes } from '../probe'

/**
 * A function, so that the import starts inside a check. Once loaded, further calls get the same
 * module instance.
 */
const loadWrapper = () => import('@/shell/plugins/network')

/** Not through the sandbox, which would hide the error. */
const pluginPackage: Probe = {
  id: 'import-pkg',
  name: '@capacitor/network imports',
  threw: 'Could not import @capacitor/network.',
  threwHint: 'Package may not be installed.',
  async check({ pass, fail }) {
    const { Network } = await imported('import network', import('@capacitor/network'))
    return Network
      ? pass('Module + Network export present.')
      : fail('Network export missing.', 'Run "npx cap sync android".')
  },
}

const status: Probe = {
  id: 'wrapper-getstatus',
  name: 'Wrapper getStatus() returns a status',
  threw: 'Wrapper getStatus() threw or timed out.',
  async check({ pass, fail }) {
    const { getStatus } = await imported('import wrapper', loadWrapper())
    const status = await answered('getStatus', getStatus())
    // `connected` may be false and still pass: offline is a valid status, and only a missing or
    // non-boolean value fails.
    return typeof status?.connected === 'boolean'
      ? pass(`connected=${status.connected}, type=${status.connectionType || 'unknown'}`)
      : fail('Wrapper returned an unexpected shape.', 'Open plugins/network → getStatus().')
  },
}

const subscription: Probe = {
  id: 'subscribe',
  name: 'subscribe() fires immediately and returns an unsubscribe fn',
  threw: 'subscribe() threw.',
  async check({ pass, fail }) {
    const { subscribe } = await loadWrapper()
    let hasFired = false
    // The flag is read with no `await` in between, so only a call made during `subscribe()` itself
    // counts.
    const unsubscribe = subscribe(() => (hasFired = true))
    const canEnd = typeof unsubscribe === 'function'
    // Ended before any verdict is returned, so the early failure below leaves no listener behind.
    if (canEnd) unsubscribe()
    if (!hasFired) {
      return fail(
        'Listener was not fired immediately on subscribe.',
        'subscribe() should sync-fire with lastStatus.',
      )
    }
    return canEnd
      ? pass('Listener fired and unsubscribe is a function.')
      : fail('subscribe() did not return an unsubscribe function.')
  },
}

export const probeNetwork = () => runProbes([pluginPackage, status, subscription], undefined)
