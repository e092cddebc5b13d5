// @vitest-environment node
import { expect, test, vi } from 'vitest'
import { loadDiseaseEngine } from './loadDiseaseEngine'

// The log is silenced before loading because the engine writes its line while it starts. The two
// calls run at once, so a single line in the log shows that they shared one start.
test('the engine loads once, on demand, and stands ready as DISEASES', async () => {
  const log = vi.spyOn(console, 'info').mockImplementation(() => {})
  expect(globalThis.DISEASES).toBeUndefined()

  const [engine, again] = await Promise.all([loadDiseaseEngine(), loadDiseaseEngine()])
  expect(again).toBe(engine)
  expect(globalThis.DISEASES).toBe(engine)
  expect(engine.scoreDiseases?.(['hydrophobia']).top_diagnoses[0]?.disease_id).toBe('rabies')
  expect(log.mock.calls.flat().filter(line => String(line).startsWith('[Diseases]'))).toEqual([
    '[Diseases] Loaded — 56 diseases, scoreDiseases() ready. Load Ridurodu_zavorazirazu next.',
  ])
})
