/** What a colour says. An element takes it by `data-tone`. */
export type Tone = 'neutral' | 'brand' | 'info' | 'success' | 'warning' | 'danger'
