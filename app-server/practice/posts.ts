export const NORTHGATE = 'Northgate Land Post'
export const MILLSTREAM = 'Millstream Land Post'
export const GREYWATER = 'Greywater Land Post'
export const AIRPORT = 'Kavelia International Airport'

/** The posts at which every traveller has a row, with the travellers of a working day. */
export const BUSY_POSTS: ReadonlyMap<string, number> = new Map([
  [NORTHGATE, 64],
  [GREYWATER, 24],
  [AIRPORT, 32],
])
