/*
 * Checks the way from the text of a help document to its sections, and the choice between the
 * copies of a document. The parser is tested on plain strings. The loading tests publish a text on
 * a test server, move the clock and look at which source answered. They share `localStorage`,
 * where the last text from the server is kept, so it is emptied before each of them.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { AppServer } from '../../../app-server/appServer'
import { insertRow } from '../../../app-server/state'
import { connectAppServer } from '../../../app-server/testing'
import { bundledHelpContent, helpServerBase, loadHelpContent } from './helpContent'
import { parseHelpMarkdown } from './helpMarkdown'

const HOUR_MS = 60 * 60_000

describe('a help document', () => {
  it('is read section by section', () => {
    const { version, sections, byId } = parseHelpMarkdown(
      [
        '---',
        'audience: everyone',
        'version: 7 ',
        '---',
        'Nobody reads this.',
        '## [lock] Lock the phone',
        'route: /settings',
        'route: /settings#lock',
        'Only: you can open it.',
        '',
        'note: it locks by itself.',
        '### How to use',
        '1. Open the settings',
        'and then',
        '2) Switch it on',
        '### TROUBLE',
        '- **It asks **twice** for a PIN** — That is right.',
        '- It does not lock',
        '### how to stop',
        '3.Switch it off',
        '## No id',
        '## [lock] Again',
      ].join('\r\n'),
    )
    expect(version).toBe('7')
    expect(sections.map(({ id, title }) => [id, title])).toEqual([
      ['lock', 'Lock the phone'],
      ['No id', 'No id'],
      ['lock', 'Again'],
    ])
    // A repeated key keeps its last value. 'Only:' has a capital letter and so begins the
    // description, after which even 'note:' is description. 'and then' has no number and the
    // problem without an answer has no bold part, so both are dropped. '### how to stop' turns
    // back to reading steps, since only the start of the heading counts.
    expect(sections[0]).toMatchObject({
      meta: new Map([['route', '/settings#lock']]),
      description: 'Only: you can open it. note: it locks by itself.',
      howTo: ['Open the settings', 'Switch it on', 'Switch it off'],
      troubleshoot: [{ q: 'It asks **twice** for a PIN', a: 'That is right.' }],
    })
    // Both sections stay in the list, but the later one takes the id in the map.
    expect(byId.get('lock')?.title).toBe('Again')
  })

  // Front matter counts only between two `---` lines at the very start. In the last two cases the
  // version line is therefore not read, though the section is.
  it.each([
    ['nothing', undefined, '', 0],
    ['no sections', '---\nversion: 1\n---\n### How to use', '1', 0],
    ['no version', '---\ntitle: Help\n---\n## Help', '', 1],
    ['a front matter without an end', '---\nversion: 1\n## Help', '', 1],
    ['no front matter', 'version: 1\n## Help', '', 1],
  ])('may hold %s', (_, text, version, count) => {
    const document = parseHelpMarkdown(text)
    expect([document.version, document.sections.length]).toEqual([version, count])
  })

  it.each([
    ['capabilities-help', '2026-10-13', 8, 22, 9],
    ['welcome-guides', '2026-10-22', 7, 0, 0],
    ['no-such-key', '', 0, 0, 0],
  ])('comes with the application: %s', (key, version, sections, steps, problems) => {
    const document = bundledHelpContent(key)
    // These figures follow the bundled texts and change with them. An unknown key reads as an
    // empty document and does not throw.
    expect([
      document.version,
      document.sections.length,
      document.sections.flatMap(({ howTo }) => howTo).length,
      document.sections.flatMap(({ troubleshoot }) => troubleshoot).length,
    ]).toEqual([version, sections, steps, problems])
  })
})

describe('the newest copy', () => {
  let server: AppServer

  beforeEach(() => {
    localStorage.clear()
    server = connectAppServer()
    // Only the date is faked, so the time-out of a request still runs on the real clock.
    vi.useFakeTimers({ toFake: ['Date'] })
    return () => vi.useRealTimers()
  })

  const publish = (text: string) =>
    insertRow(server.state, 'help_documents', { key: 'welcome-guides', text })

  async function load() {
    const { source, version } = await loadHelpContent('welcome-guides')
    return `${source} ${version}`
  }

  it('comes from the server at most every 6 hours', async () => {
    publish('---\nversion: 1\n---\n## Help')
    expect(await load()).toBe('server 1')
    publish('---\nversion: 2\n---\n## Help')
    // One millisecond short of six hours is still fresh; at exactly six hours the server is asked
    // again.
    vi.setSystemTime(Date.now() + 6 * HOUR_MS - 1)
    expect(await load()).toBe('cache 1')
    vi.setSystemTime(Date.now() + 1)
    expect(await load()).toBe('server 2')
  })

  it.each([
    ['the phone is offline', () => vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)],
    ['the server refuses', () => server.fail('/help', { status: 500 })],
    ['the connection breaks', () => server.fail('/help', { drop: true })],
    ['a web page comes back', () => publish('<html>\n## Sign in to this network')],
    ['the answer is empty', () => publish('---\nversion: 3\n---\n')],
  ])('is the last one known when %s', async (_, spoil) => {
    // Nothing is cached yet, so the application's own copy is all that is left. This answer is not
    // cached, which lets the next load ask the server at once.
    spoil()
    expect(await load()).toBe('bundled 2026-10-22')
    server.recover()
    vi.restoreAllMocks()
    publish('---\nversion: 1\n---\n## Help')
    await load()
    // The cached copy is long stale by now, so the server is asked, and an old copy from it still
    // goes before the bundled one.
    vi.setSystemTime(Date.now() + 100 * HOUR_MS)
    spoil()
    expect(await load()).toBe('cache 1')
  })

  it('lies beside the interface of the server', () => {
    // The slashes at the end have to go first, or `/api` would not stand at the end and would
    // stay: '/staging/api//' becomes '/staging/api', then '/staging'.
    globalThis.SERVER_URL = 'https://server.test/staging/api//'
    expect(helpServerBase()).toBe('https://server.test/staging')
  })
})
