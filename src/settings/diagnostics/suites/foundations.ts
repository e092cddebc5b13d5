/*
 * Two suites for modules that other code builds on: the plugin sandbox and the capability flags.
 * Each describes its module to `wrapperSuite`, which loads it, checks the exports in `needs` and
 * hands the module to the probes as their second argument. The sandbox suite stops when its export
 * is missing, while the flag suite goes on to its probes regardless.
 */
import { judgeFlag } from '../probe'
import { wrapperSuite } from './wrapperSuite'

export const probeSandbox = wrapperSuite(
  {
    id: 'import-base',
    name: 'Sandbox factory imports cleanly',
    label: 'import _base',
    load: () => import('@/shell/plugins/sandbox'),
    needs: ['makePluginSandbox'],
    found: 'makePluginSandbox is exported.',
    missing: 'makePluginSandbox missing from _base exports.',
    notLoaded: 'Could not import plugins/_base.',
    endsWhenMissing: true,
  },
  () => [
    {
      id: 'breaker-shape',
      name: 'Sandbox exposes breaker state',
      threw: 'Sandbox construction or breakerState failed.',
      check({ pass, fail }, { makePluginSandbox }) {
        const sandbox = makePluginSandbox({
          name: 'diag-probe',
          // An empty module is enough here, because the probe reads the breaker state and calls
          // nothing through the sandbox.
          importer: async () => ({}),
          requiresNative: false,
        })
        const { tripped } = sandbox.breakerState()
        return typeof tripped === 'boolean'
          ? pass(`breakerState() shape ok (tripped=${tripped})`)
          : fail('breakerState() returned unexpected shape.')
      },
    },
  ],
)

export const probeCapabilities = wrapperSuite(
  {
    id: 'import',
    name: 'capabilities imports',
    load: () => import('@/shell/capabilities'),
    needs: ['CAPABILITY_KEYS', 'isEnabled'],
    found: 'CAPABILITY_KEYS + isEnabled exported.',
    missing: 'Expected exports missing.',
  },
  () => [
    {
      id: 'castrel-master',
      name: 'Castrel master flag readable',
      threw: 'Threw.',
      check(verdict, { CAPABILITY_KEYS, isEnabled }) {
        const isOn = isEnabled(CAPABILITY_KEYS.CASTREL_MASTER)
        return judgeFlag(verdict, 'CASTREL_MASTER', isOn, 'Did not return a boolean.')
      },
    },
    {
      id: 'castrel-keys',
      name: 'Per-feature castrel keys snapshot',
      threw: 'Threw enumerating CASTREL_KEYS.',
      check({ pass }, { CASTREL_KEYS, isEnabled }) {
        // A snapshot and not a judgement: both outcomes pass, and an empty list only changes the
        // text, as a length of 0 is falsy.
        const on = CASTREL_KEYS.filter(key => isEnabled(key))
        return pass(on.length ? `On: ${on.join(', ')}` : 'No per-feature castrel keys are on.')
      },
    },
  ],
)
