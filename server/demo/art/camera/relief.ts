import { moved, type Curve } from './curves'
import { blur, borrowed, cover, puffed, type Patch } from './stencil'

/**
 * A picture before the light is switched on: for every point its colour, how high it lies, how it
 * slopes and what it is made of. Drawings fill shapes with materials; `light.ts` makes a photograph of
 * it.
 */

/** Red, green and blue as light, from 0 to 1. */
export type Colour = readonly [red: number, green: number, blue: number]

export interface Material {
  colour: Colour
  /** How much of its surroundings it mirrors, and how blurred. */
  shine?: number
  rough?: number
  metal?: boolean
  /** Fuzz that catches light at the edges: velvet, wool. */
  fuzz?: number
  /** Its fine relief in the units of the drawing, of which `scale` points of the picture make one. */
  grain?: (x: number, y: number, scale: number) => number
  /** Wide waves of its surface. */
  swell?: (x: number, y: number) => number
  /** Darker and brighter places. */
  tone?: (x: number, y: number, scale: number) => number
  /** Another colour from place to place, for prints. */
  dye?: (x: number, y: number, colour: Colour) => Colour
}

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

/** Heights at every few points, smooth in between. */
interface Waves {
  step: number
  width: number
  high: Float32Array
  slopeX: Float32Array
  slopeY: Float32Array
}

/** Large arrays are cleared and used again: fresh memory costs more than the drawing. */
const spare = new Map<number, Float32Array[]>()

export class Relief {
  readonly red: Float32Array
  readonly green: Float32Array
  readonly blue: Float32Array
  readonly slopeX: Float32Array
  readonly slopeY: Float32Array
  readonly high: Float32Array
  /** Which layer lies on top, by number, and the materials in that order. */
  readonly owner: Uint16Array
  readonly materials: Material[] = [{ colour: [0, 0, 0] }]
  /** Texts, which are printed on the finished photograph. */
  readonly writings: Writing[] = []
  private place: Place = { x: 0, y: 0 }
  private window?: Float32Array

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    const size = width * height
    const plane = () => spare.get(size)?.pop()?.fill(0) ?? new Float32Array(size)
    this.red = plane()
    this.green = plane()
    this.blue = plane()
    this.slopeX = plane()
    this.slopeY = plane()
    this.high = plane()
    this.owner = new Uint16Array(size)
  }

  /** Gives the memory back; nothing may be read afterwards. */
  done() {
    const { red, green, blue, slopeX, slopeY, high } = this
    spare.clear()
    spare.set(red.length, [red, green, blue, slopeX, slopeY, high])
  }

  /** Draws something at a place of the picture, in units of its own. */
  at(place: Place, draw: () => void) {
    const before = this.place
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
    const all = { left: 0, top: 0, width: this.width, height: this.height }
    this.window = cover(this.inPicture(outline), all).mask.slice()
    if (before) for (let i = 0; i < before.length; i++) this.window[i]! *= before[i]!
    draw()
    this.window = before
  }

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

  private inPicture(curve: Curve) {
    return moved(curve, (x, y) => this.toPicture(x, y))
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
    return { ux, uy, u0: -(x * ux + y * uy), vx, vy, v0: -(x * vx + y * vy) }
  }

  /** The part of the picture around a curve; nothing if it lies outside. */
  private around(curve: Curve, margin: number): Patch | undefined {
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
    for (const [x, y] of curve) {
      left = Math.min(left, x)
      right = Math.max(right, x)
      top = Math.min(top, y)
      bottom = Math.max(bottom, y)
    }
    // What goes on beyond the frame keeps its shape within.
    left = Math.max(-40, Math.floor(left - margin))
    top = Math.max(-40, Math.floor(top - margin))
    const width = Math.min(this.width + 40, Math.ceil(right + margin) + 1) - left
    const height = Math.min(this.height + 40, Math.ceil(bottom + margin) + 1) - top
    return width > 1 && height > 1 ? { left, top, width, height } : undefined
  }

  /** Fills an outline with a material; answers the number of this layer. */
  lay(outline: Curve, material: Material, form: Form = {}) {
    const number = this.materials.push(material) - 1
    const curve = this.inPicture(outline)
    const patch = this.around(curve, 2)
    if (patch) this.press(patch, curve, number, form)
    return number
  }

  private wavesOf(
    patch: Patch,
    mask: Float32Array,
    { swell }: Material,
    form: Form,
  ): Waves | undefined {
    const { puff = 0, relief } = form
    if (!puff && !relief && !swell) return undefined
    const { left, top } = patch
    const { scale = 1 } = this.place
    const { ux, uy, u0, vx, vy, v0 } = this.back()
    const size = Math.min(patch.width, patch.height)
    const step = size > 140 ? 4 : size > 40 ? 2 : 1
    const width = Math.ceil(patch.width / step) + 3
    const height = Math.ceil(patch.height / step) + 3
    const high = puff
      ? puffed(mask, patch, step, width, height, puff * scale)
      : borrowed('waves', width * height).fill(0)
    if (relief || swell)
      for (let row = 0, i = 0; row < height; row++)
        for (let column = 0; column < width; column++, i++) {
          const x = left + (column - 1) * step
          const y = top + (row - 1) * step
          const u = ux * x + uy * y + u0
          const v = vx * x + vy * y + v0
          high[i]! += ((relief ? relief(u, v) : 0) + (swell ? swell(u, v) : 0)) * scale
        }
    return sloped({ step, width, high })
  }

  private press(patch: Patch, curve: Curve, number: number, form: Form) {
    const { left, top, width, height } = patch
    const { lift: base = 0, depth = 1, scale = 1 } = this.place
    const { ux, uy, u0, vx, vy, v0 } = this.back()
    const { thick = 0, edge = 6, cling = 0, lift = 0, opacity = 1 } = form
    const material = this.materials[number]!
    const { grain, tone, dye, colour } = material
    const { mask, from, to } = cover(curve, patch)
    const waves = this.wavesOf(patch, mask, material, form)
    const fine = thick || grain ? borrowed('fine', width * height).fill(0) : undefined
    if (fine && thick) {
      const soft = blur(mask, width, height, Math.max(1, (edge * scale) / 2))
      for (let y = 0; y < height; y++)
        for (let i = y * width + from[y]!; i < y * width + to[y]!; i++) {
          const t = soft[i]! * 2 - 1
          if (t > 0) fine[i] = thick * scale * Math.sqrt(t * (2 - t))
        }
    }
    if (fine && grain)
      for (let y = 0; y < height; y++)
        for (let x = Math.max(0, from[y]! - 1); x < Math.min(width, to[y]! + 1); x++) {
          const u = ux * (left + x) + uy * (top + y) + u0
          const v = vx * (left + x) + vy * (top + y) + v0
          fine[y * width + x]! += grain(u, v, scale) * scale
        }
    const { red, green, blue, slopeX, slopeY, high, owner, window } = this
    const skipped = left < 0 ? -left : 0
    const end = Math.min(height, this.height - top)
    for (let y = top < 0 ? -top : 0; y < end; y++) {
      const above = y ? width : 0
      const below = y < height - 1 ? width : 0
      const row = waves ? y / waves.step + 1 : 0
      const fy = row - Math.floor(row)
      const last = Math.min(to[y]!, this.width - left)
      for (let x = Math.max(from[y]!, skipped); x < last; x++) {
        const i = y * width + x
        const at = (top + y) * this.width + left + x
        const share = mask[i]! * opacity * (window ? window[at]! : 1)
        if (share < 0.004) continue
        let dx = 0
        let dy = 0
        let up = lift * scale
        if (fine) {
          dx = (fine[x < width - 1 ? i + 1 : i]! - fine[x ? i - 1 : i]!) / 2
          dy = (fine[i + below]! - fine[i - above]!) / 2
          up += fine[i]!
        }
        if (waves) {
          const column = x / waves.step + 1
          const p = Math.floor(row) * waves.width + Math.floor(column)
          const fx = column - Math.floor(column)
          dx += between(waves.slopeX, p, waves.width, fx, fy)
          dy += between(waves.slopeY, p, waves.width, fx, fy)
          up += between(waves.high, p, waves.width, fx, fy)
        }
        let own = colour
        let light = share
        if (dye || tone) {
          const u = ux * (left + x) + uy * (top + y) + u0
          const v = vx * (left + x) + vy * (top + y) + v0
          if (dye) own = dye(u, v, colour)
          if (tone) light *= tone(u, v, scale)
        }
        const rest = 1 - share
        const keep = rest + share * cling
        red[at] = red[at]! * rest + own[0] * light
        green[at] = green[at]! * rest + own[1] * light
        blue[at] = blue[at]! * rest + own[2] * light
        slopeX[at] = slopeX[at]! * keep + dx * share
        slopeY[at] = slopeY[at]! * keep + dy * share
        if (share <= 0.5) continue
        owner[at] = number
        high[at] = cling ? high[at]! + up * depth : Math.max(high[at]!, up * depth + base)
      }
    }
  }

  /**
   * A fold of cloth along a line: a soft ridge beside a narrower valley. One that is pulled from a
   * point begins there narrow and sharp, and runs out wide. It stays on the layer `on` and those
   * after it.
   */
  fold(path: Curve, wide: number, high: number, { on = 0, pulled = true } = {}) {
    const { scale = 1, depth = 1 } = this.place
    const curve = this.inPicture(path)
    const reach = wide * scale * 2.4
    const patch = this.around(curve, reach + 2)
    if (!patch) return
    const step = Math.max(1, Math.min(4, Math.floor((wide * scale) / 5)))
    const width = Math.ceil(patch.width / step) + 3
    const height = Math.ceil(patch.height / step) + 3
    const left = patch.left - step
    const top = patch.top - step
    const near = borrowed('near', width * height).fill(reach * reach)
    const along = borrowed('along', width * height)
    let total = 0
    for (let n = 1; n < curve.length; n++) {
      const [x0, y0] = curve[n - 1]!
      const [x1, y1] = curve[n]!
      const length = Math.hypot(x1 - x0, y1 - y0)
      if (!length) continue
      const dx = (x1 - x0) / length
      const dy = (y1 - y0) / length
      const row = (y: number) => Math.min(height, Math.max(0, Math.ceil((y - top) / step)))
      const column = (x: number) => Math.min(width, Math.max(0, Math.ceil((x - left) / step)))
      const [first, last] = [column(Math.min(x0, x1) - reach), column(Math.max(x0, x1) + reach)]
      for (let y = row(Math.min(y0, y1) - reach); y < row(Math.max(y0, y1) + reach); y++)
        for (let x = first; x < last; x++) {
          const px = left + x * step - x0
          const py = top + y * step - y0
          const s = Math.min(length, Math.max(0, px * dx + py * dy))
          const far = (px - s * dx) ** 2 + (py - s * dy) ** 2
          const i = y * width + x
          if (far >= Math.abs(near[i]!)) continue
          // The sign says on which side of the line it lies.
          near[i] = px * dy - py * dx > 0 ? far : -far
          along[i] = total + s
        }
      total += length
    }
    const ridge = borrowed('ridge', width * height).fill(0)
    for (let i = 0; i < ridge.length; i++) {
      const far = near[i]!
      if (far >= reach * reach) continue
      const t = Math.min(1, along[i]! / total)
      const middle = Math.max(0, Math.sin(Math.PI * t))
      const half = wide * scale * (pulled ? 0.25 + 0.75 * t : 0.4 + 0.6 * middle)
      const much = pulled ? Math.min(1, t * 9) * (1 - t) ** 1.3 : middle
      const d = (Math.sign(far) * Math.sqrt(Math.abs(far))) / half
      ridge[i] =
        high * scale * much * (Math.exp(-d * d * 1.1) - 0.6 * Math.exp(-((d + 1.2) ** 2) * 2.4))
    }
    const waves = sloped({ step, width, high: ridge })
    const { owner, slopeX, slopeY, window } = this
    for (
      let y = Math.max(0, -patch.top);
      y < Math.min(patch.height, this.height - patch.top);
      y++
    ) {
      const row = y / step + 1
      const fy = row - Math.floor(row)
      for (
        let x = Math.max(0, -patch.left);
        x < Math.min(patch.width, this.width - patch.left);
        x++
      ) {
        const column = x / step + 1
        const p = Math.floor(row) * width + Math.floor(column)
        if (near[p]! >= reach * reach) continue
        const at = (patch.top + y) * this.width + patch.left + x
        if (owner[at]! < on || (window && window[at]! < 0.5)) continue
        const fx = column - Math.floor(column)
        slopeX[at]! += between(waves.slopeX, p, width, fx, fy)
        slopeY[at]! += between(waves.slopeY, p, width, fx, fy)
        this.high[at]! += between(ridge, p, width, fx, fy) * depth
      }
    }
  }

  write(text: string, x: number, y: number, size: number, more: Partial<Writing> = {}) {
    const [px, py] = this.toPicture(x, y)
    const [ax, ay] = this.toPicture(x + 1, y)
    const [bx, by] = this.toPicture(x, y + 1)
    const matrix = [ax - px, ay - py, bx - px, by - py, px, py]
    this.writings.push({
      text,
      matrix: matrix.map((one) => one.toFixed(4)).join(' '),
      size,
      colour: '#2b2522',
      align: 'middle',
      bold: false,
      opacity: 0.9,
      ...more,
    })
  }

  /** Darkens softly, as a body does that stands there; less than nothing brightens. */
  shade(outline: Curve, strength: number, soft: number) {
    const radius = soft * (this.place.scale ?? 1)
    const curve = this.inPicture(outline)
    const patch = this.around(curve, radius * 2)
    if (!patch) return
    const { left, top, width, height } = patch
    const mask = blur(cover(curve, patch).mask, width, height, radius)
    for (let y = Math.max(0, -top); y < Math.min(height, this.height - top); y++)
      for (let x = Math.max(0, -left); x < Math.min(width, this.width - left); x++) {
        const at = (top + y) * this.width + left + x
        const rest = 1 - strength * mask[y * width + x]!
        this.red[at]! *= rest
        this.green[at]! *= rest
        this.blue[at]! *= rest
      }
  }
}

const between = (plane: Float32Array, p: number, width: number, fx: number, fy: number) => {
  const upper = plane[p]! + (plane[p + 1]! - plane[p]!) * fx
  const lower = plane[p + width]! + (plane[p + width + 1]! - plane[p + width]!) * fx
  return upper + (lower - upper) * fy
}

/** Adds how steep the waves are, by the point; overwritten by the next call. */
function sloped({ step, width, high }: Pick<Waves, 'step' | 'width' | 'high'>): Waves {
  const slopeX = borrowed('slopeX', high.length).fill(0)
  const slopeY = borrowed('slopeY', high.length).fill(0)
  for (let i = width; i < high.length - width; i++) {
    slopeX[i] = (high[i + 1]! - high[i - 1]!) / 2 / step
    slopeY[i] = (high[i + width]! - high[i - width]!) / 2 / step
  }
  return { step, width, high, slopeX, slopeY }
}
