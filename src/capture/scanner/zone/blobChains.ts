/*
 * Finds rows of evenly spaced, character-sized patches of ink before any character is recognised.
 * Thresholding leaves a map of strokes, which is emptied while its connected patches are measured;
 * those of plausible size are filed in a grid by place. From two neighbours a chain then grows
 * step by step, looking for the next patch where a line through its last spots points. Blobs of an
 * accepted chain are remembered, which spares searching the same row again from each member.
 */
import { localMaximum } from '../reading/ink'
import type { Plane } from '../reading/surface'
import { onLine, type Spot } from './places'

/** A patch of ink that may be a character. */
interface Blob {
  x: number
  y: number
  size: number
}

const FAINTEST_INK = 0.1 * 255
const SMALLEST_BLOB = 6
const LARGEST_BLOB = 36
const SMALLEST_PITCH = 8
/**
 * Applied in both directions: a size of 10 goes with sizes above 6.25 and below 16.
 */
const LIKE_SIZE = 1.6
const CELL = 40

export const SEED_LENGTH = 8

/** 1 where there is ink, and at least half as much as anywhere near. */
function strokesOf({ values, width }: Plane): Uint8Array {
  const smooth = new Uint8Array(values.length)
  for (let at = width; at < values.length - width; at += 1) {
    const across = (values[at - 1] ?? 0) + (values[at + 1] ?? 0)
    const down = (values[at - width] ?? 0) + (values[at + width] ?? 0)
    smooth[at] = (2 * (values[at] ?? 0) + across + down) / 6
  }
  const peaks = localMaximum(smooth, width, [1, 3])
  for (let at = 0; at < smooth.length; at += 1) {
    const ink = smooth[at] ?? 0
    smooth[at] = ink > FAINTEST_INK && 2 * ink > (peaks[at] ?? 0) ? 1 : 0
  }
  return smooth
}

/** Erases the connected stroke at a pixel and measures it; null when it is no character. */
function takeBlob(strokes: Uint8Array, width: number, first: number): Blob | null {
  // Both queue and result: the loop also visits pixels pushed while it runs, and clearing each one
  // before the push keeps it from being queued twice.
  const pixels: number[] = []
  const take = (at: number) => {
    if (!strokes[at]) return
    strokes[at] = 0
    pixels.push(at)
  }
  let [left, right, top, bottom] = [Infinity, 0, Infinity, 0]
  take(first)
  for (const at of pixels) {
    const x = at % width
    const y = (at - x) / width
    left = Math.min(left, x)
    right = Math.max(right, x)
    top = Math.min(top, y)
    bottom = Math.max(bottom, y)
    take(at - 1)
    take(at + 1)
    take(at - width)
    take(at + width)
  }
  const size = Math.max(right - left, bottom - top) + 1
  // A size of 10 needs more than 15 pixels, so thin lines drop out.
  if (size < SMALLEST_BLOB || size > LARGEST_BLOB || pixels.length <= 0.15 * size ** 2) return null
  return { x: (left + right) / 2, y: (top + bottom) / 2, size }
}

function blobsOf(ink: Plane): Blob[] {
  const strokes = strokesOf(ink)
  const blobs: Blob[] = []
  // takeBlob clears at least the pixel at `at`, even when it returns null, so the search can
  // resume there and is bound to end.
  for (let at = strokes.indexOf(1); at >= 0; at = strokes.indexOf(1, at)) {
    const blob = takeBlob(strokes, ink.width, at)
    if (blob) blobs.push(blob)
  }
  return blobs
}

/** Finds the blobs of about a size near a point, without looking at all the others. */
function neighbourhoodOf(blobs: Blob[]) {
  const cellOf = (x: number, y: number) => Math.floor(x / CELL) + 1000 * Math.floor(y / CELL)
  const cells = new Map<number, Blob[]>()
  for (const blob of blobs) {
    for (const right of [-CELL, 0, CELL]) {
      for (const down of [-CELL, 0, CELL]) {
        const cell = cellOf(blob.x + right, blob.y + down)
        if (!cells.get(cell)?.push(blob)) cells.set(cell, [blob])
      }
    }
  }
  return ({ x, y }: { x: number; y: number }, radius: number, size: number) =>
    (cells.get(cellOf(x, y)) ?? []).filter(
      blob =>
        (blob.x - x) ** 2 + (blob.y - y) ** 2 < radius ** 2 &&
        blob.size < LIKE_SIZE * size &&
        size < LIKE_SIZE * blob.size,
    )
}

/** Runs of evenly spaced blobs of like size in any direction, the longest first. */
export function findBlobChains(ink: Plane): Spot[][] {
  const blobs = blobsOf(ink)
  const near = neighbourhoodOf(blobs)
  const chained = new Set<Blob>()
  const chains: Spot[][] = []

  function follow(first: Blob, second: Blob, pitch: number) {
    const members = [first]
    const chain = [{ column: 0, x: first.x, y: first.y }]
    for (let next: Blob | undefined = second; next && !members.includes(next); ) {
      members.push(next)
      chain.push({ column: chain.length, x: next.x, y: next.y })
      // Fitting just the last eight spots lets a chain follow a slight bend. Spots at x 100 and
      // 120 predict 140, and the next blob must lie less than 5 pixels from there; the first gap
      // ends the chain.
      next = near(onLine(chain.slice(-SEED_LENGTH), chain.length), pitch / 4, first.size)[0]
    }
    if (chain.length < SEED_LENGTH) return
    chains.push(chain)
    for (const member of members) chained.add(member)
  }

  for (const first of blobs) {
    if (chained.has(first)) continue
    for (const second of near(first, 1.5 * first.size, first.size)) {
      const pitch = Math.hypot(second.x - first.x, second.y - first.y)
      // Skips `first` itself, which `near` also returns, at distance 0. For a size of 20, a pitch
      // from 12 to just under 30 passes.
      if (pitch < Math.max(SMALLEST_PITCH, 0.6 * first.size) || chained.has(second)) continue
      follow(first, second, pitch)
    }
  }
  return chains.sort((a, b) => b.length - a.length)
}
