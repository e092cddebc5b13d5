export function meanOf<Item>(items: readonly Item[], measure: (item: Item) => number): number {
  let sum = 0
  for (const item of items) sum += measure(item)
  return sum / items.length
}

/** The first item with the highest score, of a list that is not empty. */
export function bestOf<Item>(items: readonly Item[], scoreOf: (item: Item) => number): Item {
  let [best] = items
  if (best === undefined) throw new RangeError('Nothing to choose from')
  let highest = -Infinity
  for (const item of items) {
    const score = scoreOf(item)
    if (score > highest) [best, highest] = [item, score]
  }
  return best
}
