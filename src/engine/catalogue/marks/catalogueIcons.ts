/*
 * Holds the path data of the catalogue's icons in one object, together with the shared ones. The
 * shared icons are spread in first, so an entry here would replace a shared one of the same name.
 */
import { ICONS } from '@/shell/widgets/icons'

/** Outlines on a 24 × 24 grid. What the product's icons draw already is taken from them. */
export const CATALOGUE_ICONS = {
  ...ICONS,
  microbe:
    'M12 17a5 5 0 1 0 0-10 5 5 0 0 0 0 10zM12 7V3.5M12 20.5V17M17 12h3.5M3.5 12H7M15.5 8.5L18 6M6 18l2.5-2.5M15.5 15.5L18 18M6 6l2.5 2.5M11 11h.01M13.5 13.5h.01',
  bolt: 'M13 3L5 13.5h6L10 21l9-11h-6.5z',
  scales: 'M12 4v16M8 20h8M5 7h14M5 7l-2.5 6.5a2.7 2.7 0 0 0 5 0zM19 7l-2.5 6.5a2.7 2.7 0 0 0 5 0z',
  siren:
    'M6 17v-4a6 6 0 0 1 12 0v4M4 17h16v3H4zM12 2.5V4M4.5 5.5l1.2 1.2M19.5 5.5l-1.2 1.2M12 10v3',
  building: 'M4 10l8-6 8 6M4 10h16M6 10v8M10 10v8M14 10v8M18 10v8M4 20h16',
  ruler: 'M4 4v16h16zM8 13v3h3M4 9h1.5M4 12h1.5',
  bulb: 'M9 17.5h6M10 20.5h4M9 17.5c0-2.5-3-3.7-3-7.5a6 6 0 0 1 12 0c0 3.8-3 5-3 7.5',
  gate: 'M5 20V4h10v16M3 20h18M15 4l4 2v14M11.5 12h.01',
  syringe:
    'M17 3l4 4M19 5l-3.5 3.5M10 6l8 8M12 8l-7.5 7.5V19.5H8.5L16 12M4.5 19.5L3 21M9.5 10.5l2 2',
  book: 'M12 6c-2.5-1.7-5-2-8-1.5v13c3-.5 5.5-.2 8 1.5 2.5-1.7 5-2 8-1.5v-13c-3-.5-5.5-.2-8 1.5zM12 6v13',
} as const

/**
 * Follows the keys of the object, shared ones included, so a new outline can be used by name
 * without a change here.
 */
export type CatalogueIconName = keyof typeof CATALOGUE_ICONS
