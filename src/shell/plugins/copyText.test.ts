import { afterEach, expect, test, vi } from 'vitest'
import { copyText } from './copyText'

const takes = { writeText: async () => {} }
const refuses = { writeText: () => Promise.reject(new Error('Denied')) }

afterEach(() => vi.unstubAllGlobals())

test.each([
  [takes, false, { way: 'clipboard' }],
  [refuses, true, { way: 'field' }],
  [undefined, true, { way: 'field' }],
  [refuses, false, { way: null, failure: 'Denied' }],
])(
  'tells which way worked, and leaves no field behind (%#)',
  async (clipboard, copies, outcome) => {
    vi.stubGlobal('navigator', { clipboard })
    document.execCommand = () => copies && document.querySelector('textarea')?.value === 'text'
    expect(await copyText('text')).toMatchObject(outcome)
    expect(document.querySelector('textarea')).toBeNull()
  },
)
