// @vitest-environment node
import { expect, test } from 'vitest'
import { isFebrile } from './temperature'

// An empty text gives way to `temperature_c`, so 38.2 decides there, while a readable 36.5 wins
// over 39. 99 °F is about 37.22 °C, below the threshold.
test.each([
  [{ temperature_value: 38 }, true],
  [{ temperature_value: '37.9', temperature_unit: 'C' }, false],
  [{ temperature_value: 100.4, temperature_unit: 'f' }, true],
  [{ temperature_value: 99, temperature_unit: 'F' }, false],
  [{ temperature_value: '', temperature_unit: 'F', temperature_c: '38.2' }, true],
  [{ temperature_value: 36.5, temperature_c: 39 }, false],
  [{}, false],
])('%o has a fever: %s', (record, febrile) => {
  expect(isFebrile(record)).toBe(febrile)
})
