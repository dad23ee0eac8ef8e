/*
 * Keeps a picture as planes of numbers, one value per point at `y * width + x`, and lets drawings
 * change them in turn. An outline is moved by the current place into picture points, cut to a
 * patch and turned into a mask of coverage; `lay` then builds the shape's own heights and blends
 * colour, slopes and shine into the planes by that mask. `fold` and `shade` alter what already
 * lies there, so they must come after the cloth they touch. `at` and `within` change the place and
 * the window only while their callback runs. Texts are merely collected.
 */
import { moved, type Curve } from './curves'

/**
 * A picture before the light is switched on: for every point its colour, how high it lies, how it
 * slopes and how it shines. Drawings fill shapes with materials; `light.ts` makes a photograph of it.
 */

/** Red, green and blue as light, from 0 to 1. */
export type Colour = readonly [red: number, green: number, blue: number]

/**
 * What a material leaves out is filled in by `lay`: no shine, a roughness of 0.5, no metal and no
 * fuzz.
 */
export interface Material {
  colour: Colour
  /** How much of its surroundings it mirrors, and how blurred. */
  shine?: number
  rough?: number
  metal?: boolean
  /** Fuzz that catches light at the edges: velvet, wool. */
  fuzz?: number
  /** Its fine relief, in the units of the drawing. */
  grain?: (x: number, y: number) => number
  /** Changes the colour from place to place: prints, wear, yarns. */
  dye?: (x: number, y: number, colour: Colour) => Colour
}

/**
 * Lengths are in units of the drawing and grow with the scale of the place. A bare form is flat
 * and wipes out the slopes beneath it.
 */
export interface Form {
  /** How far it rises at its edges, and over what width. */
  thick?: number
  edge?: number
  /** Blown up like a cushion, this high in the middle. */
  puff?: number
  /** Folds and other forms of its own, in the units of the drawing. */
  relief?: (x: number, y: number) => number
  /** How far it follows what lies below: 1 for a print or a button, 0 for a coat on a table. */
  cling?: number
  /**
   * Raises the stored height only; the slopes, and so the shape's own modelling, stay as they are.
   */
  lift?: number
  opacity?: number
}

export interface Place {
  x: number
  y: number
  scale?: number
  /** In degrees. */
  turn?: number
  flip?: boolean
  /** Turned away from the viewer: narrower, or lower, than it is. */
  narrow?: number
  squeeze?: number
  /** How high above the ground it lies, for things upon things. */
  lift?: number
  /** How much of its height throws a shadow: little for what stands on a floor seen from the side. */
  depth?: number
}

export interface Writing {
  text: string
  /** Where it stands in the picture, as an SVG says it. */
  matrix: string
  size: number
  colour: string
  align: 'start' | 'middle' | 'end'
  bold: boolean
  opacity: number
}

/**
 * A rectangle of picture points. Its left and top may be negative, so whoever writes to the planes
 * must clip it first.
 */
interface Patch {
  left: number
  top: number
  width: number
  height: number
}

const clamp = (value: number, least: number, most: number) =>
  value < least ? least : value > most ? most : value

/** Blurs by the mean of a square, twice. */
export function blur(from: Float32Array, width: number, height: number, radius: number) {
  const r = Math.max(1, Math.round(radius))
  const out = new Float32Array(from)
  const row = new Float32Array(Math.max(width, height))
  const pass = (start: number, step: number, count: number) => {
    let sum = out[start]! * (r + 1)
    for (let i = 1; i <= r; i++) sum += out[start + Math.min(i, count - 1) * step]!
    const share = 1 / (2 * r + 1)
    for (let i = 0; i < count; i++) {
      row[i] = sum * share
      sum +=
        out[start + Math.min(i + r + 1, count - 1) * step]! - out[start + Math.max(i - r, 0) * step]!
    }
    // Written back only when the line is done, because the sum still subtracts old values up to
    // `r` points behind.
    for (let i = 0; i < count; i++) out[start + i * step] = row[i]!
  }
  for (let turn = 0; turn < 2; turn++) {
    for (let y = 0; y < height; y++) pass(y * width, 1, width)
    for (let x = 0; x < width; x++) pass(x, width, height)
  }
  return out
}

/** How much of each point an outline covers. */
function cover(curve: Curve, { left, top, width, height }: Patch) {
  const sums = new Float32Array(width * height + 2)
  const add = (x0: number, y0: number, x1: number, y1: number) => {
    // A level edge changes no row's coverage, and its slope would divide by zero.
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
      const line = y * width
      const dy = Math.min(y + 1, y1) - Math.max(y, y0)
      const next = x + slope * dy
      const d = dy * sign
      // An edge left of the patch is held at column 0, so the points to its right still count as
      // covered.
      const a = clamp(Math.min(x, next), 0, width - 1)
      const b = clamp(Math.max(x, next), 0, width - 1)
      const first = Math.floor(a)
      const last = Math.ceil(b)
      if (last <= first + 1) {
        const middle = (a + b) / 2 - first
        sums[line + first]! += d * (1 - middle)
        sums[line + first + 1]! += d * middle
      } else {
        // The edge crosses several columns in this row, so its change is shared out by area, with
        // a triangle at either end. From 0.5 to 2.5 the four cells get 0.0625, 0.4375, 0.4375 and
        // 0.0625, which add up to 1. They must always do so, or a streak would run on to the end
        // of the row.
        const s = 1 / (b - a)
        const head = ((1 - (a - first)) ** 2 * s) / 2
        const tail = ((b - last + 1) ** 2 * s) / 2
        sums[line + first]! += d * head
        if (last === first + 2) sums[line + first + 1]! += d * (1 - head - tail)
        else {
          const second = s * (1.5 - (a - first))
          sums[line + first + 1]! += d * (second - head)
          for (let i = first + 2; i < last - 1; i++) sums[line + i]! += d * s
          sums[line + last - 1]! += d * (1 - (second + (last - first - 3) * s) - tail)
        }
        sums[line + last]! += d * tail
      }
      x = next
    }
  }
  for (let i = 0; i < curve.length; i++) {
    const [x0, y0] = curve[i]!
    const [x1, y1] = curve[(i + 1) % curve.length]!
    add(x0 - left, y0 - top, x1 - left, y1 - top)
  }
  const out = new Float32Array(width * height)
  for (let y = 0; y < height; y++) {
    let sum = 0
    for (let x = 0, i = y * width; x < width; x++, i++) {
      sum += sums[i]!
      // The sign depends on which way round the outline runs, hence the absolute value. The limit
      // keeps doubly wound parts at 1.
      out[i] = Math.min(1, Math.abs(sum))
    }
  }
  return out
}

/** The height of a skin blown up over the covered points: round like a ball over a circle. */
function blow(mask: Float32Array, width: number, height: number) {
  // Keeps the grid to about 110 cells along the longer side, plus a rim of zeros that holds the
  // skin down and spares the neighbour lookups a bounds check.
  const step = Math.max(2, Math.ceil(Math.max(width, height) / 110))
  const w = Math.ceil(width / step) + 2
  const h = Math.ceil(height / step) + 2
  const inside = new Float32Array(w * h)
  for (let y = 1; y < h - 1; y++)
    for (let x = 1; x < w - 1; x++)
      inside[y * w + x] =
        mask[
          Math.min(height - 1, Math.round((y - 0.5) * step)) * width +
            Math.min(width - 1, Math.round((x - 0.5) * step))
        ]!
  const skin = new Float32Array(w * h)
  for (let turn = 0; turn < 160; turn++)
    for (let y = 1; y < h - 1; y++)
      for (let x = 1 + ((y + turn) & 1), i = y * w + x; x < w - 1; x += 2, i += 2)
        if (inside[i]! > 0.05) {
          const mean = (skin[i - 1]! + skin[i + 1]! + skin[i - w]! + skin[i + w]! + 4) / 4
          // Stepping 1.9 times the difference settles much faster than 1 would; from 2 upwards it
          // would no longer settle.
          skin[i]! += ((mean - skin[i]!) * 1.9 + 0) * inside[i]!
        }
  let top = 0
  for (let i = 0; i < skin.length; i++) top = Math.max(top, skin[i]!)
  const round = new Float32Array(w * h)
  for (let i = 0; i < skin.length; i++) round[i] = Math.sqrt(Math.max(0, skin[i]! / (top || 1)))
  const out = new Float32Array(width * height)
  for (let y = 0; y < height; y++) {
    const v = y / step + 0.5
    const row = Math.floor(v)
    const fy = v - row
    for (let x = 0; x < width; x++) {
      const u = x / step + 0.5
      const column = Math.floor(u)
      const fx = u - column
      const i = row * w + column
      const upper = round[i]! + (round[i + 1]! - round[i]!) * fx
      const lower = round[i + w]! + (round[i + w + 1]! - round[i + w]!) * fx
      out[y * width + x] = upper + (lower - upper) * fy
    }
  }
  // Smooths away the facets left by the coarse grid.
  return blur(out, width, height, step)
}

export class Relief {
  readonly red: Float32Array
  readonly green: Float32Array
  readonly blue: Float32Array
  readonly slopeX: Float32Array
  readonly slopeY: Float32Array
  readonly high: Float32Array
  readonly shine: Float32Array
  readonly rough: Float32Array
  readonly metal: Float32Array
  readonly fuzz: Float32Array
  /** Which filling lies on top, by number: folds stay on the cloth they belong to. */
  readonly owner: Uint16Array
  /** Texts, which are printed on the finished photograph. */
  readonly writings: Writing[] = []
  /**
   * Counted up before use, so the first filling is 1 and an owner of 0 means bare ground. Owners
   * are kept in 16 bits, which limits a picture to 65535 distinct fillings.
   */
  private fillings = 0
  private window?: Float32Array
  private place: Place = { x: 0, y: 0 }

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    const plane = () => new Float32Array(width * height)
    this.red = plane()
    this.green = plane()
    this.blue = plane()
    this.slopeX = plane()
    this.slopeY = plane()
    this.high = plane()
    this.shine = plane()
    this.rough = plane()
    this.metal = plane()
    this.fuzz = plane()
    this.owner = new Uint16Array(width * height)
  }

  /** Draws something at a place of the picture, in units of its own. */
  at(place: Place, draw: () => void) {
    const before = this.place
    // Must be worked out before the place is replaced, since `toPicture` reads the current one.
    // Places nest: a lift of 3 inside a scale of 2 adds 6, and inside a flipped place turns run
    // the other way.
    const [x, y] = this.toPicture(place.x, place.y)
    this.place = {
      x,
      y,
      scale: (before.scale ?? 1) * (place.scale ?? 1),
      turn: (before.turn ?? 0) + (before.flip ? -1 : 1) * (place.turn ?? 0),
      flip: Boolean(before.flip) !== Boolean(place.flip),
      narrow: (before.narrow ?? 1) * (place.narrow ?? 1),
      squeeze: (before.squeeze ?? 1) * (place.squeeze ?? 1),
      depth: (before.depth ?? 1) * (place.depth ?? 1),
      lift: (before.lift ?? 0) + (place.lift ?? 0) * (before.scale ?? 1),
    }
    draw()
    this.place = before
  }

  /** Draws only what lies inside an outline. */
  within(outline: Curve, draw: () => void) {
    const before = this.window
    const curve = moved(outline, (x, y) => this.toPicture(x, y))
    const all = { left: 0, top: 0, width: this.width, height: this.height }
    this.window = cover(curve, all)
    // Nested windows multiply, so only what lies inside both remains.
    if (before) for (let i = 0; i < before.length; i++) this.window[i]! *= before[i]!
    draw()
    this.window = before
  }

  /**
   * Flips and scales first, then turns, then shifts. With scale 2 and a turn of 90 at (10, 20),
   * the point (3, 0) lands on (10, 26). `back` undoes exactly these steps and has to change along
   * with them.
   */
  private toPicture(x: number, y: number): readonly [number, number] {
    const { scale = 1, turn = 0, flip, narrow = 1, squeeze = 1 } = this.place
    const angle = (turn * Math.PI) / 180
    const u = (flip ? -x : x) * scale * narrow
    const v = y * scale * squeeze
    return [
      this.place.x + u * Math.cos(angle) - v * Math.sin(angle),
      this.place.y + u * Math.sin(angle) + v * Math.cos(angle),
    ]
  }

  /** The way back from the picture to the drawing, as numbers for a quick loop. */
  private back() {
    const { x, y, scale = 1, turn = 0, flip, narrow = 1, squeeze = 1 } = this.place
    const angle = (turn * Math.PI) / 180
    const side = flip ? -1 : 1
    const ux = (side * Math.cos(angle)) / scale / narrow
    const uy = (side * Math.sin(angle)) / scale / narrow
    const vx = -Math.sin(angle) / scale / squeeze
    const vy = Math.cos(angle) / scale / squeeze
    return { ux, uy, u0: -(x * ux + y * uy), vx, vy, v0: -(x * vx + y * vy), scale }
  }

  /**
   * Allows up to 40 points beyond the picture, so that blurs and slopes near the border still see
   * the rest of the shape. Answers undefined when nothing is left, also for an empty curve.
   */
  private patchOf(curve: Curve, margin: number): Patch | undefined {
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
    for (const [x, y] of curve) {
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      bottom = Math.max(bottom, y)
    }
    left = Math.max(-40, Math.floor(left - margin))
    top = Math.max(-40, Math.floor(top - margin))
    const width = Math.min(this.width + 40, Math.ceil(right + margin) + 1) - left
    const height = Math.min(this.height + 40, Math.ceil(bottom + margin) + 1) - top
    return width > 1 && height > 1 ? { left, top, width, height } : undefined
  }

  /** Answers the filling's number. */
  fill(outline: Curve, material: Material, form: Form = {}) {
    // Counts even when the shape falls outside the picture, so the number handed back is never
    // shared.
    this.fillings++
    const curve = moved(outline, (x, y) => this.toPicture(x, y))
    const patch = this.patchOf(curve, 2)
    if (patch) this.lay(patch, cover(curve, patch), material, form)
    return this.fillings
  }

  /**
   * A fold of cloth along a line: a soft ridge beside a narrower valley. One that is pulled from a
   * point begins there narrow and sharp, and runs out wide.
   */
  fold(path: Curve, wide: number, high: number, { on = 0, pulled = true } = {}) {
    const curve = moved(path, (x, y) => this.toPicture(x, y))
    const { scale = 1, depth = 1 } = this.place
    const reach = wide * scale * 2.4
    const patch = this.patchOf(curve, reach)
    if (!patch) return
    const { left, top, width, height } = patch
    // Holds the squared distance to the nearest piece of the line. The starting value doubles as
    // the mark for points out of reach.
    const near = new Float32Array(width * height).fill(reach * reach)
    const along = new Float32Array(width * height)
    const side = new Float32Array(width * height)
    const lengths = curve.map((point, i) =>
      i ? Math.hypot(point[0] - curve[i - 1]![0], point[1] - curve[i - 1]![1]) : 0,
    )
    const total = lengths.reduce((sum, one) => sum + one, 0)
    for (let i = 1, gone = 0; i < curve.length; gone += lengths[i]!, i++) {
      const [x0, y0] = curve[i - 1]!
      const [x1, y1] = curve[i]!
      const length = lengths[i]!
      // Repeated points would divide by zero; the loop still moves `gone` and `i` on.
      if (!length) continue
      const dx = (x1 - x0) / length
      const dy = (y1 - y0) / length
      const yFrom = Math.max(0, Math.floor(Math.min(y0, y1) - reach - top))
      const yTo = Math.min(height, Math.ceil(Math.max(y0, y1) + reach - top))
      const xFrom = Math.max(0, Math.floor(Math.min(x0, x1) - reach - left))
      const xTo = Math.min(width, Math.ceil(Math.max(x0, x1) + reach - left))
      for (let y = yFrom; y < yTo; y++)
        for (let x = xFrom; x < xTo; x++) {
          const px = left + x - x0
          const py = top + y - y0
          const s = clamp(px * dx + py * dy, 0, length)
          const ex = px - s * dx
          const ey = py - s * dy
          const d = ex * ex + ey * ey
          const at = y * width + x
          if (d >= near[at]!) continue
          near[at] = d
          along[at] = gone + s
          // The sign says on which side of the line a point lies, so drawing the path backwards
          // swaps ridge and valley.
          side[at] = px * dy - py * dx
        }
    }
    const own = new Float32Array(width * height)
    for (let i = 0; i < own.length; i++) {
      if (near[i]! >= reach * reach) continue
      const t = Math.min(1, along[i]! / total)
      const swell = Math.max(0, Math.sin(Math.PI * t))
      const width = wide * scale * (pulled ? 0.25 + 0.75 * t : 0.4 + 0.6 * swell)
      // A pulled fold gains its height within the first ninth and then fades: at the middle it is
      // 0.625 wide and about 0.41 high. Others swell to full size in the middle and vanish at both
      // ends.
      const much = pulled ? Math.min(1, t * 9) * (1 - t) ** 1.3 : swell
      const d = (Math.sqrt(near[i]!) / width) * (side[i]! > 0 ? 1 : -1)
      // On the line itself the profile is about 0.98 of the height; 1.2 widths to one side it dips
      // to about -0.4. A negative height turns this into a groove beside a low ridge.
      own[i] = high * scale * much * (Math.exp(-d * d * 1.1) - 0.6 * Math.exp(-((d + 1.2) ** 2) * 2.4))
    }
    for (let y = Math.max(1, 1 - top); y < Math.min(height - 1, this.height - top); y++)
      for (let x = Math.max(1, 1 - left); x < Math.min(width - 1, this.width - left); x++) {
        const i = y * width + x
        if (near[i]! >= reach * reach) continue
        const to = (top + y) * this.width + left + x
        // Points whose top filling is older than `on` keep their shape, while things laid later on
        // the cloth bend with it: with `on` 5, owner 4 is skipped and 7 is folded.
        if (this.owner[to]! < on) continue
        this.slopeX[to]! += (own[i + 1]! - own[i - 1]!) / 2
        this.slopeY[to]! += (own[i + width]! - own[i - width]!) / 2
        this.high[to]! += own[i]! * depth
      }
  }

  write(text: string, x: number, y: number, size: number, more: Partial<Writing> = {}) {
    const [px, py] = this.toPicture(x, y)
    // Two unit steps sent through the place give the columns of the SVG matrix, so text turns,
    // flips and narrows like everything else.
    const [ax, ay] = this.toPicture(x + 1, y)
    const [bx, by] = this.toPicture(x, y + 1)
    const matrix = [ax - px, ay - py, bx - px, by - py, px, py].map((one) => one.toFixed(4)).join(' ')
    this.writings.push({ text, matrix, size, colour: '#2b2522', align: 'middle', bold: false, opacity: 0.9, ...more })
  }

  /** Darkens softly, as a body does that stands there. */
  shade(outline: Curve, strength: number, soft: number) {
    const curve = moved(outline, (x, y) => this.toPicture(x, y))
    const radius = soft * (this.place.scale ?? 1)
    // The blur runs twice, and each run spreads by one radius, hence the double margin.
    const patch = this.patchOf(curve, radius * 2)
    if (!patch) return
    const { left, top, width, height } = patch
    const mask = blur(cover(curve, patch), width, height, radius)
    for (let y = Math.max(0, -top); y < Math.min(height, this.height - top); y++)
      for (let x = Math.max(0, -left); x < Math.min(width, this.width - left); x++) {
        const to = (top + y) * this.width + left + x
        const rest = 1 - strength * mask[y * width + x]!
        this.red[to]! *= rest
        this.green[to]! *= rest
        // Blue loses a little less, which cools the shadow: halved light leaves 0.51 of the blue.
        this.blue[to]! *= rest * (1 + 0.04 * (1 - rest))
        this.shine[to]! *= rest
      }
  }

  /**
   * Works in two stages: first the shape's own heights over the whole patch, then the blend into
   * the planes, where slopes are taken from neighbouring heights.
   */
  private lay(patch: Patch, mask: Float32Array, material: Material, form: Form) {
    const { left, top, width, height } = patch
    const { scale, ux, uy, u0, vx, vy, v0 } = this.back()
    const { thick = 0, edge = 6, puff = 0, relief, cling = 0, lift = 0, opacity = 1 } = form
    const { grain, dye, colour, shine = 0, rough = 0.5, metal = false, fuzz = 0 } = material
    const { lift: base = 0, depth = 1 } = this.place
    const own = new Float32Array(width * height)
    if (thick) {
      const soft = blur(mask, width, height, Math.max(1, (edge * scale) / 2))
      for (let i = 0; i < own.length; i++) {
        // The blurred mask is about 0.5 on a straight outline, which becomes 0 here and climbs to
        // 1 inside. The root then rounds the edge like a quarter circle: 0.5 gives 0.87 of the
        // thickness.
        const t = clamp(soft[i]! * 2 - 1, 0, 1)
        own[i] = thick * scale * Math.sqrt(t * (2 - t))
      }
    }
    if (puff) {
      const skin = blow(mask, width, height)
      for (let i = 0; i < own.length; i++) own[i]! += puff * scale * skin[i]!
    }
    if (relief || grain)
      for (let y = 0, i = 0; y < height; y++)
        for (let x = 0; x < width; x++, i++) {
          if (
            !mask[i] &&
            !mask[i + 1] &&
            !mask[i - 1] &&
            !mask[i + width] &&
            !mask[i - width]
          )
            continue
          const u = ux * (left + x) + uy * (top + y) + u0
          const v = vx * (left + x) + vy * (top + y) + v0
          own[i]! += ((relief ? relief(u, v) : 0) + (grain ? grain(u, v) : 0)) * scale
        }
    const yFrom = Math.max(0, -top)
    const yTo = Math.min(height, this.height - top)
    const xFrom = Math.max(0, -left)
    const xTo = Math.min(width, this.width - left)
    for (let y = yFrom; y < yTo; y++)
      for (let x = xFrom; x < xTo; x++) {
        const i = y * width + x
        const to = (top + y) * this.width + left + x
        const share = mask[i]! * opacity * (this.window ? this.window[to]! : 1)
        if (!share) continue
        // A neighbour covered by half or less is replaced by the point's own height; otherwise the
        // outline would show as a steep cliff.
        const l = x && mask[i - 1]! > 0.5 ? own[i - 1]! : own[i]!
        const r = x < width - 1 && mask[i + 1]! > 0.5 ? own[i + 1]! : own[i]!
        const t = y && mask[i - width]! > 0.5 ? own[i - width]! : own[i]!
        const b = y < height - 1 && mask[i + width]! > 0.5 ? own[i + width]! : own[i]!
        const rest = 1 - share
        // Only a share above one half takes over the point and, further down, its height. A
        // filling with an opacity of 0.5 therefore tints the cloth but leaves the owner as it was.
        if (share > 0.5) this.owner[to] = this.fillings
        let c = colour
        if (dye) {
          const u = ux * (left + x) + uy * (top + y) + u0
          const v = vx * (left + x) + vy * (top + y) + v0
          c = dye(u, v, colour)
        }
        this.red[to] = this.red[to]! * rest + c[0] * share
        this.green[to] = this.green[to]! * rest + c[1] * share
        this.blue[to] = this.blue[to]! * rest + c[2] * share
        // How much of the old slope survives: under full cover a cling of 0.7 keeps 0.7 of it, so
        // folds below show through, and 0 hides them.
        const keep = rest + share * cling
        this.slopeX[to] = this.slopeX[to]! * keep + ((r - l) / 2) * share
        this.slopeY[to] = this.slopeY[to]! * keep + ((b - t) / 2) * share
        if (share > 0.5) {
          const up = (own[i]! + lift * scale) * depth
          const below = this.high[to]!
          // Anything that clings is stacked on what lies below; the rest lies at its own level and
          // never lowers the ground. Over a height of 10, a shape 3 high gives 13 in the first
          // case and stays at 10 in the second, if the place has no lift.
          this.high[to] = cling ? below + up : Math.max(below, up + base)
        }
        this.shine[to] = this.shine[to]! * rest + shine * share
        this.rough[to] = this.rough[to]! * rest + rough * share
        this.metal[to] = this.metal[to]! * rest + (metal ? share : 0)
        this.fuzz[to] = this.fuzz[to]! * rest + fuzz * share
      }
  }
}
