/*
 * Prints the median time of pairing the boxes of one frame, measured in a browser, beside its aim.
 */
import { test } from 'vitest'
import { report, useBrowser } from './harness'
import type { RecognitionFigures } from './recognition.page'

const runInBrowser = useBrowser()

test('recognition', async () => {
  const { pairingMs } = await runInBrowser<RecognitionFigures>('/bench/recognition.page.ts')
  report(
    'The 60 boxes of one frame paired into labels and values',
    pairingMs,
    'ms at the median',
    5,
  )
})
