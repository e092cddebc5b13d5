/** Long sides of a picture, in pixels, between which a zone of any legible size is found. */
export const SEARCH_SIZES = [960, 1600, 560]

/** For a zone that was found but not read surely. */
export const SECOND_TRY_SIZES = [740, 1250]
