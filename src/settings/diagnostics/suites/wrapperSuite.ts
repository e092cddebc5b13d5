import { answered, imported, judgeFlag, makeProbe, type Probe, runProbes } from '../probe'

interface Wrapper<Module> {
  load: () => Promise<Module>
  /** The exports that must be there. */
  needs: NoInfer<keyof Module>[]
  /** The details: when they are, when they are not, and when the module does not load. */
  found: string
  missing?: string
  notLoaded?: string
  id?: string
  name?: string
  /** Names the load in the error of its time limit. */
  label?: string
  /** The other probes are pointless without the exports. */
  endsWhenMissing?: boolean
}

/** A suite that loads a plugin's wrapper as its first probe, and hands it to the others. */
export function wrapperSuite<Module>(
  {
    load,
    needs,
    found,
    missing = 'Wrapper missing exports.',
    notLoaded = 'Could not import.',
    id = 'wrapper-import',
    name = 'Wrapper imports',
    label = 'import',
    endsWhenMissing = false,
  }: Wrapper<Module>,
  probes: () => Probe<NoInfer<Module>>[],
) {
  return async () => {
    const verdict = makeProbe(id, name)
    let module: Module
    try {
      module = await imported(label, load())
    } catch (error) {
      return [verdict.fail(notLoaded, undefined, error)]
    }
    const isWhole = needs.every(name => module[name])
    const loaded = isWhole ? verdict.pass(found) : verdict.fail(missing)
    if (!isWhole && endsWhenMissing) return [loaded]
    return [loaded, ...(await runProbes(probes(), module))]
  }
}

export function availabilityProbe(
  name: string,
  otherwise = 'isAvailable() returned non-boolean.',
): Probe<{ isAvailable(): Promise<unknown> }> {
  return {
    id: 'isavailable',
    name,
    threw: 'isAvailable() threw.',
    check: async (verdict, { isAvailable }) =>
      judgeFlag(verdict, 'isAvailable()', await answered('isAvailable', isAvailable()), otherwise),
  }
}
