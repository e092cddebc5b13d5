/**
 * Declares a token reader that takes a value of unknown type and gives a string, not null.
 */
export declare function passTokenFromText(text: unknown): string
