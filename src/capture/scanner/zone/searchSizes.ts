/** Long sides of a picture, in pixels, between which a zone of any legible size is found. */
export const SEARCH_SIZES = [960, 1600, 560]
