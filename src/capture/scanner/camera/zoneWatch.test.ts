// @vitest-environment node
import { expect, it } from 'vitest'
import { readMrz } from '@/recognition/mrz/readMrz'
import { passportLines } from '@/recognition/mrz/testDocuments'
import type { Zone } from '../zone/readZone'
import { createScannerEvents } from './scannerEvents'
import { createZoneWatch } from './zoneWatch'

/**
 * `isSure` is set apart from the lines, so a zone can carry a good reading and still be refused.
 */
function zoneOf(surname: string, isSure = true): Zone {
  const lines = passportLines({ surname })
  return { lines, reading: readMrz(lines.join('\n')), isSure, score: 0.9, quad: [] }
}

const [okello, misread, blurred] = [zoneOf('OKELLO'), zoneOf('OKELLA'), zoneOf('OKELLO', false)]

// Only the first case gets a second matching, sure frame before the count is lost. One empty frame
// is within the six allowed misses; seven exceed them, so the last zone counts as the first again.
it.each<[string, (Zone | null)[], string[]]>([
  ['two frames agree', [okello, null, okello], ['OKELLO']],
  ['two frames differ in a name', [misread, okello], []],
  ['one of two frames is not sure', [blurred, okello], []],
  ['the document was taken away between them', [okello, ...Array(7).fill(null), okello], []],
])('when %s', async (_, frames, surnames) => {
  const events = createScannerEvents()
  const read: string[] = []
  await events.addListener('mrz', ({ surname }) => read.push(surname))
  const watch = createZoneWatch(events.emit)
  for (const frame of frames) watch.see(frame)
  expect(read).toEqual(surnames)
})
