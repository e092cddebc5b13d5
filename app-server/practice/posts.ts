export const NORTHGATE = 'Northgate Land Post'
export const MILLSTREAM = 'Millstream Land Post'
export const GREYWATER = 'Greywater Land Post'
export const AIRPORT = 'Kavelia International Airport'

export type PracticePost = typeof NORTHGATE | typeof MILLSTREAM | typeof GREYWATER | typeof AIRPORT

/** The posts at which every traveller has a row, with the travellers of a working day. */
export const BUSY_POSTS: ReadonlyMap<PracticePost, number> = new Map([
  [NORTHGATE, 64],
  [GREYWATER, 24],
  [AIRPORT, 32],
])
