/** How long a card without actions stays. */
export const OVERLAY_MS = 1800
