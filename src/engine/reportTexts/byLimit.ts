/** The result beside the highest limit that a value reaches. Nothing lies below 0. */
export function byLimit<Result>(
  value: number,
  results: { 0: Result; [from: number]: Result },
): Result {
  // Whole numbers as keys always come in ascending order.
  const reached = Object.entries(results).findLast(([from]) => value >= Number(from))
  return reached?.[1] ?? results[0]
}
