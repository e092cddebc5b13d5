/** Each colour's variable in the theme, and the colour to take when that is not set. */
const PALETTE_VARIABLES = {
  viz1: ['--viz-1', '#00B4FF'],
  viz2: ['--viz-2', '#F59E0B'],
  viz3: ['--viz-3', '#8B5CF6'],
  ok: ['--ok', '#10B981'],
  warn: ['--warn', '#F59E0B'],
  bad: ['--bad', '#EF4444'],
  ink: ['--ink', '#18212B'],
  ink2: ['--ink-2', '#4F5B67'],
  ink3: ['--ink-3', '#7A8794'],
  rule: ['--rule', '#D5DBE1'],
  surface: ['--surface', '#FFFFFF'],
  accent: ['--accent', '#0F3460'],
} as const

export type PaletteKey = keyof typeof PALETTE_VARIABLES

/** Read afresh each time, so that a change of theme shows at the next drawing. */
export function paletteColour(key: PaletteKey): string {
  const [variable, fallback] = PALETTE_VARIABLES[key]
  return getComputedStyle(document.documentElement).getPropertyValue(variable).trim() || fallback
}

export function riskColours() {
  return {
    LOW: paletteColour('ok'),
    MEDIUM: paletteColour('warn'),
    HIGH: withAlpha(paletteColour('bad'), 0.6),
    CRITICAL: paletteColour('bad'),
    NONE: paletteColour('ink3'),
  }
}

/** A colour written neither in hexadecimal nor as `rgb` comes back as it is. */
export function withAlpha(colour: string, alpha: number): string {
  const text = colour.trim()
  const channels = hexChannels(text) ?? /^rgba?\(([^)]*)/.exec(text)?.[1]?.split(',', 3)
  return channels ? `rgba(${channels.map(part => String(part).trim()).join(', ')}, ${alpha})` : text
}

function hexChannels(text: string) {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(text)?.[1]
  const pairs = digits?.length === 3 ? digits.replace(/./g, '$&$&') : digits
  return pairs?.match(/../g)?.map(pair => Number.parseInt(pair, 16))
}
