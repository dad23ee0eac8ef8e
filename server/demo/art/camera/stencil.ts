/*
 * Turns outlines into coverage masks and derives soft or swollen forms from them. `cover` makes
 * the mask, `blur` softens a plane, and `puffed` raises a dome over a mask. They share named
 * scratch arrays that live as long as the module, so a mask or a blurred plane holds only until
 * the same name is borrowed again; `puffed` answers with memory of its own.
 */
import type { Curve } from './curves'

/** Which points of a picture an outline covers, and soft forms made of that. */

export interface Patch {
  left: number
  top: number
  width: number
  height: number
}

/** The same few arrays serve every shape; what is kept longer must be copied. */
const scratch = new Map<string, Float32Array>()

/**
 * The view still holds what the last user of that name left, so fill it where zeros matter. The
 * spare quarter saves new arrays: after a request for 1000, one for 1200 reuses the same 1250.
 */
export function borrowed(name: string, size: number) {
  let whole = scratch.get(name)
  if (!whole || whole.length < size) scratch.set(name, (whole = new Float32Array(size * 1.25)))
  return whole.subarray(0, size)
}

/** Blurs by the mean of a square, twice. The answer is overwritten by the next call. */
export function blur(from: Float32Array, width: number, height: number, radius: number) {
  const r = Math.max(1, Math.round(radius))
  const share = 1 / (2 * r + 1)
  const out = borrowed('blurred', width * height)
  const other = borrowed('blurring', width * height)
  const sums = borrowed('sums', width)
  const across = (source: Float32Array, target: Float32Array) => {
    for (let y = 0; y < height; y++) {
      const first = y * width
      const last = first + width - 1
      // The border value stands in for what lies beyond it, so edges do not darken. The sum then
      // slides by one value in and one out, at the same cost for any radius.
      let sum = source[first]! * (r + 1)
      for (let i = 1; i <= r; i++) sum += source[Math.min(first + i, last)]!
      for (let i = first; i <= last; i++) {
        target[i] = sum * share
        sum += source[i + r + 1 > last ? last : i + r + 1]! - source[i - r < first ? first : i - r]!
      }
    }
  }
  const down = (source: Float32Array, target: Float32Array) => {
    const row = (y: number) => Math.min(height - 1, Math.max(0, y)) * width
    for (let x = 0; x < width; x++) sums[x] = source[x]! * (r + 1)
    for (let y = 1; y <= r; y++)
      for (let x = 0, from = row(y); x < width; x++) sums[x]! += source[from + x]!
    for (let y = 0; y < height; y++) {
      const to = y * width
      const next = row(y + r + 1)
      const gone = row(y - r)
      for (let x = 0; x < width; x++) {
        target[to + x] = sums[x]! * share
        sums[x]! += source[next + x]! - source[gone + x]!
      }
    }
  }
  across(from, other)
  down(other, out)
  across(out, other)
  down(other, out)
  return out
}

export interface Stencil {
  /** How much of each point is covered, from 0 to 1; overwritten by the next call. */
  mask: Float32Array
  /** In every row the first covered point, and the first after the last. */
  from: Int32Array
  to: Int32Array
}

export function cover(curve: Curve, { left, top, width, height }: Patch): Stencil {
  // The two extra entries take writes just past the last column of the last row.
  const mask = borrowed('mask', width * height + 2).fill(0)
  // Untouched rows keep `from` at the width and `to` at 0, so loops between the two do nothing.
  const from = new Int32Array(height).fill(width)
  const to = new Int32Array(height)
  // Each edge notes by how much it changes what lies to its right.
  const add = (x0: number, y0: number, x1: number, y1: number) => {
    if (y0 === y1) return
    const sign = y0 < y1 ? 1 : -1
    if (y0 > y1) [x0, y0, x1, y1] = [x1, y1, x0, y0]
    const slope = (x1 - x0) / (y1 - y0)
    if (y0 < 0) {
      x0 -= y0 * slope
      y0 = 0
    }
    let x = x0
    for (let y = Math.floor(y0); y < Math.min(height, Math.ceil(y1)); y++) {
      const row = y * width
      const dy = Math.min(y + 1, y1) - Math.max(y, y0)
      const next = x + slope * dy
      const d = dy * sign
      // Edges beyond the sides are moved to the border column rather than dropped, as the sum
      // along the row needs their change.
      const a = Math.min(width - 1, Math.max(0, Math.min(x, next)))
      const b = Math.min(width - 1, Math.max(0, Math.max(x, next)))
      const first = Math.floor(a)
      const last = Math.ceil(b)
      from[y] = Math.min(from[y]!, first)
      to[y] = Math.max(to[y]!, Math.min(width, last + 1))
      if (last <= first + 1) {
        // A full-height edge at 3.25 adds 0.75 to column 3 and 0.25 to column 4; the running sum
        // reads 0.75, then 1.
        const middle = (a + b) / 2 - first
        mask[row + first]! += d * (1 - middle)
        mask[row + first + 1]! += d * middle
      } else {
        // A flatter edge crosses several columns, and each gets its share of the slanted area.
        // From 1.5 to 4.5 the changes are 0.042, 0.292, 0.333, 0.292 and 0.042, which add up to 1.
        const s = 1 / (b - a)
        const head = ((1 - (a - first)) ** 2 * s) / 2
        const tail = ((b - last + 1) ** 2 * s) / 2
        mask[row + first]! += d * head
        if (last === first + 2) mask[row + first + 1]! += d * (1 - head - tail)
        else {
          const second = s * (1.5 - (a - first))
          mask[row + first + 1]! += d * (second - head)
          for (let i = first + 2; i < last - 1; i++) mask[row + i]! += d * s
          mask[row + last - 1]! += d * (1 - (second + (last - first - 3) * s) - tail)
        }
        mask[row + last]! += d * tail
      }
      x = next
    }
  }
  for (let i = 0; i < curve.length; i++) {
    const [x0, y0] = curve[i]!
    const [x1, y1] = curve[(i + 1) % curve.length]!
    add(x0 - left, y0 - top, x1 - left, y1 - top)
  }
  for (let y = 0; y < height; y++) {
    let sum = 0
    for (let i = y * width + from[y]!; i < y * width + to[y]!; i++) {
      sum += mask[i]!
      // The sign only tells which way the outline runs, so it is dropped. Parts wound twice are
      // held at 1, and parts wound in opposite ways cancel out.
      mask[i] = Math.min(1, Math.abs(sum))
    }
  }
  return { mask, from, to }
}

/** A skin blown up over the covered points, round like a ball over a circle, at every `step` points. */
export function puffed(
  mask: Float32Array,
  patch: Patch,
  step: number,
  width: number,
  height: number,
  top: number,
) {
  // The skin is found on at most some 80 points a side.
  const by = Math.max(step, Math.ceil(Math.max(patch.width, patch.height) / 80))
  const w = Math.ceil(patch.width / by) + 3
  const h = Math.ceil(patch.height / by) + 3
  const inside = new Float32Array(w * h)
  for (let y = 1; y < h - 1; y++)
    for (let x = 1; x < w - 1; x++) {
      // Cell 1 stands for point 0 of the patch; the outer ring stays empty, which pins the skin to
      // zero there.
      const [px, py] = [(x - 1) * by, (y - 1) * by]
      if (px < patch.width && py < patch.height) inside[y * w + x] = mask[py * patch.width + px]!
    }
  const skin = new Float32Array(w * h)
  const turns = Math.max(w, h) * 1.5
  // Pushes each cell beyond its mean so that the skin settles in fewer turns; for 83 cells the
  // factor is 1.93, and it stays below 2, where this would no longer settle.
  const haste = 2 / (1 + Math.PI / Math.max(w, h))
  let most = 0
  for (let turn = 0; turn < turns; turn++)
    for (let y = 1; y < h - 1; y++)
      for (let i = y * w + 1 + ((y + turn) & 1); i < y * w + w - 1; i += 2)
        if (inside[i]! > 0.05) {
          // The 4 acts as pressure, lifting each cell by 1 above the mean of its neighbours. Cells
          // are visited like the fields of a chessboard, one colour a turn.
          const mean = (skin[i - 1]! + skin[i + 1]! + skin[i - w]! + skin[i + w]! + 4) / 4
          skin[i]! += (mean - skin[i]!) * haste * inside[i]!
          most = Math.max(most, skin[i]!)
        }
  // Over a circle the skin is a paraboloid, and the root makes it a ball: halfway out it has 0.87
  // of `top`. `most || 1` avoids dividing by zero when nothing is covered.
  for (let i = 0; i < skin.length; i++)
    skin[i] = top * Math.sqrt(Math.max(0, skin[i]! / (most || 1)))
  const out = new Float32Array(width * height)
  for (let y = 0; y < height; y++) {
    const v = Math.min(h - 1.001, Math.max(0, ((y - 1) * step) / by + 1))
    const row = Math.floor(v)
    for (let x = 0; x < width; x++) {
      const u = Math.min(w - 1.001, Math.max(0, ((x - 1) * step) / by + 1))
      const column = Math.floor(u)
      const i = row * w + column
      const upper = skin[i]! + (skin[i + 1]! - skin[i]!) * (u - column)
      const lower = skin[i + w]! + (skin[i + w + 1]! - skin[i + w]!) * (u - column)
      out[y * width + x] = upper + (lower - upper) * (v - row)
    }
  }
  // A coarser skin shows facets, so it is smoothed, and copied because `blur` reuses its array.
  // With `by` 10 and `step` 4 the radius is 1.67, rounded to 2.
  return by > step ? blur(out, width, height, by / step / 1.5).slice() : out
}
