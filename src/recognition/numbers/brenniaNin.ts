/** Brennia's identification number as a whole word; its second character is the holder's sex. */
export const BRENNIA_NIN = /\b[CA][MF]\d{8}[A-Z0-9]{4}\b/
