/*
 * Gives the SVG path data for a glyph name. OUTLINES mixes paths drawn here with ones borrowed
 * from ICONS, so a changed icon changes its glyph too. byName is built from that table once, when
 * the module loads, and glyphOutline looks names up in it.
 */
import { ICONS } from '@/shell/widgets/icons'

/** Outlines on a 24 × 24 grid. What the product's icons draw already is taken from them. */
const OUTLINES = {
  dot: 'M12 14.5a2.5 2.5 0 1 0 0-5 2.5 2.5 0 0 0 0 5z',
  check: ICONS.check,
  close: ICONS.close,
  alert: ICONS.alert,
  info: ICONS.info,
  lock: ICONS.lock,
  globe: ICONS.globe,
  pin: ICONS.pin,
  building: 'M4 10l8-6 8 6M6 9v11h12V9M10 20v-6h4v6',
  doc: ICONS.document,
  chart: ICONS.chart,
  search: ICONS.search,
  settings: ICONS.settings,
  calendar: ICONS.calendar,
  bolt: ICONS.bolt,
  person: ICONS.person,
  link: 'M10 14a4 4 0 0 0 5.7 0l3-3A4 4 0 0 0 13 5.3l-1 1M14 10a4 4 0 0 0-5.7 0l-3 3a4 4 0 0 0 5.7 5.7l1-1',
  flag: 'M6 21V4h12l-3 4.5 3 4.5H6',
  clock: ICONS.clock,
  refresh: ICONS.refresh,
  up: 'M12 20V5M6 11l6-6 6 6',
  down: 'M12 4v15M6 13l6 6 6-6',
  star: ICONS.star,
  signal: 'M5 20v-3M10 20v-7M15 20V9M20 20V4',
  phone: ICONS.phone,
  mail: ICONS.mail,
  message: 'M4 5h16v11H10l-4 4v-4H4z',
  keyboard: 'M3 6h18v12H3zM7 10h.01M12 10h.01M17 10h.01M8 14h8',
  flask: ICONS.flask,
  thermometer: ICONS.thermometer,
  plane: 'M21 3L3 10.5l7 3.5 3.5 7zM21 3L10 14',
  trash: ICONS.trash,
  folder: 'M3 6h6l2 2.5h10V19H3z',
  play: 'M8 5l11 7-11 7z',
  shield: 'M12 3l8 3v6c0 4.5-3.2 7.7-8 9-4.8-1.3-8-4.5-8-9V6z',
  device: 'M7 3h10v18H7zM12 18h.01',
}

/**
 * A Map finds nothing but the names entered in it. Indexing the object with a free string such as
 * "constructor" would reach an inherited property instead of falling back to the dot.
 */
const byName = new Map<string, string>(Object.entries(OUTLINES))

/** An unknown name draws the dot. */
export function glyphOutline(name: string) {
  return byName.get(name) ?? OUTLINES.dot
}
