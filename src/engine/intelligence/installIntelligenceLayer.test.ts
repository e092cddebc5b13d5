// @vitest-environment node
import { expect, test, vi } from 'vitest'
import { installIntelligenceLayer } from './installIntelligenceLayer'
import { engine } from './testingEngine'

test('every record knows where it is endemic, and its WHO case definition if there is one', () => {
  const ebola = engine.getDiseaseById('ebola_virus_disease')
  // Filtering for one code makes both a missing and a repeated CD fail.
  expect(ebola?.endemic_countries?.filter(code => code === 'CD')).toEqual(['CD'])
  expect(ebola?.who_case_definition).toBe(engine.getWHOCaseDefinition('ebola_virus_disease'))
  const covid = engine.getDiseaseById('covid_19')
  // A disease without endemic countries still gets an empty list, whereas a missing case
  // definition leaves no key at all.
  expect(covid).toMatchObject({ endemic_countries: [] })
  expect(covid).not.toHaveProperty('who_case_definition')
  expect(engine.getIDSRCaseDefinition('covid_19')?.source).toContain('IDSR Annex 1A')
})

test('tells of a missing catalogue and leaves the engine as it is', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  // A copy, so the shared engine keeps its catalogue. It still has scoreDiseases, which means the
  // check on diseases must stop it, while undefined fails the check before that.
  const broken = { ...engine, diseases: undefined, getEnhancedScoreResult: undefined }
  for (const catalogue of [undefined, broken]) {
    vi.stubGlobal('DISEASES', catalogue)
    installIntelligenceLayer()
    expect(error).toHaveBeenLastCalledWith(expect.stringContaining('[DI] FATAL'))
  }
  expect(broken.getEnhancedScoreResult).toBeUndefined()
  vi.unstubAllGlobals()
})
