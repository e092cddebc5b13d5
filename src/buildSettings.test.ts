// @vitest-environment node
import { expect, test } from 'vitest'
import { buildSettings, envOfUrl, isTrainingBuild } from './buildSettings'

// "test" names no environment, so the address decides. "/stagingapi" is live because "staging"
// must be a whole path segment, and " LIVE " overrules a staging address.
test.each([
  ['', 'https://h.example/Staging/api', 'training'],
  ['test', 'https://h.example/staging', 'training'],
  ['', 'https://h.example/stagingapi', 'live'],
  [' LIVE ', 'https://h.example/staging/api', 'live'],
])('the environment "%s" at %s is %s', (env, url, environment) => {
  expect(envOfUrl(env, url)).toBe(environment)
})

test.each([
  [{}, false],
  [{ buildEnv: ' Training ' }, true],
  [{ appId: `${buildSettings.appId}.TRAINING` }, true],
  [{ appId: buildSettings.appId }, false],
  [{ serverUrl: '/staging/api' }, true],
  [{ buildEnv: 'live', bakedServerUrl: '/staging/api' }, true],
])('a build with %j is for training: %s', (traits, training) => {
  // A live build, in which a row replaces the traits it names. In the last row the baked address
  // alone outweighs "live".
  const live = { buildEnv: '', appId: '', serverUrl: '/api', bakedServerUrl: '/api' }
  expect(isTrainingBuild({ ...live, ...traits })).toBe(training)
})
