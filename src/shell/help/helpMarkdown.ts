export interface HelpSection {
  id: string
  title: string
  /** What the application does with the section: whom it is for, the screen that it opens. */
  meta: Map<string, string>
  description: string
  howTo: string[]
  troubleshoot: { q: string; a: string }[]
}

export interface HelpDocument {
  version: string
  sections: HelpSection[]
  byId: Map<string, HelpSection>
}

/** Adds a line to its section. */
type LineReader = (line: string, section: HelpSection) => void

const readDescription: LineReader = (line, section) => {
  const [, key, value] = /^([a-z]+):\s*(.+)$/.exec(line) ?? []
  if (key && value && !section.description) section.meta.set(key, value)
  else section.description = `${section.description} ${line}`.trim()
}

const readStep: LineReader = (line, { howTo }) => {
  const [, step] = /^\d+[.)]\s*(.+)$/.exec(line) ?? []
  if (step) howTo.push(step)
}

const readProblem: LineReader = (line, { troubleshoot }) => {
  const [, q, a] = /^-\s*\*\*(.+?)\*\*\s*[—-]+\s*(.+)$/.exec(line) ?? []
  if (q && a) troubleshoot.push({ q, a })
}

/** What follows these lines is read in another way. */
const TURNS: [line: RegExp, reader: LineReader][] = [
  [/^### how to/i, readStep],
  [/^### trouble/i, readProblem],
]

/**
 * Reads a help document: a version in its front matter, then sections headed `## [id] Title` with
 * `key: value` lines, a description, numbered steps and answered problems. Lines that fit nowhere
 * are left out.
 */
export function parseHelpMarkdown(text: unknown): HelpDocument {
  const source = typeof text === 'string' ? text.replaceAll('\r\n', '\n') : ''
  const [frontMatter = ''] = /^---\n(?:.*\n)*?---.*/.exec(source) ?? []
  const [, version = ''] = /^version:(.*\S)/m.exec(frontMatter) ?? []

  const sections = source
    .slice(frontMatter.length)
    .split(/^(?=## )/m)
    .filter(block => block.startsWith('## '))
    .map(parseSection)
  const byId = new Map(sections.map(section => [section.id, section]))
  return { version: version.trim(), sections, byId }
}

function parseSection(block: string): HelpSection {
  const [heading = '', ...lines] = block.split('\n').map(line => line.trim())
  const name = heading.slice('## '.length).trim()
  const [, id = name, title = name] = /^\[(.+?)\](.*)$/.exec(name) ?? []
  const section: HelpSection = {
    id: id.trim(),
    title: title.trim(),
    meta: new Map(),
    description: '',
    howTo: [],
    troubleshoot: [],
  }

  let read = readDescription
  for (const line of lines.filter(Boolean)) {
    const turn = TURNS.find(([pattern]) => pattern.test(line))
    if (turn) read = turn[1]
    else read(line, section)
  }
  return section
}
