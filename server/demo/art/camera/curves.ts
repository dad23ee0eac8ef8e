/**
 * Turns short texts of points into smooth polylines, and builds, bends, cuts and measures such
 * lines for drawings. Texts are read into knots, which `pass` joins by curves; the other functions
 * take or return plain lists of points. An outline doesn't repeat its first point at the end, and
 * nothing in a list tells an outline from an open line, so the caller must know which it holds.
 */
export type Point = readonly [x: number, y: number]

export type Curve = readonly Point[]

/** Points as they are written in drawings, "x,y x,y!"; a "!" makes a corner, all others are passed smoothly. */
function read(text: string) {
  return text
    .trim()
    .split(/\s+/)
    .map((one) => {
      // "3,-4!" gives x 3, y -4 and a corner; a missing number becomes 0.
      const [x = 0, y = 0] = one.replace('!', '').split(',').map(Number)
      return { x, y, corner: one.endsWith('!') }
    })
}

type Knot = ReturnType<typeof read>[number]

/**
 * Joins the knots by cubic Hermite spans. Each span adds its start but not its end, which the next
 * one adds, so no point comes twice.
 */
function pass(knots: Knot[], closed: boolean): Curve {
  const count = knots.length
  // Wraps round at both ends: of 4 knots, -1 is the last and 5 the second.
  const at = (i: number) => knots[(i + count) % count]!
  const out: Point[] = []
  const spans = closed ? count : count - 1
  for (let i = 0; i < spans; i++) {
    const from = at(i)
    const to = at(i + 1)
    // At a corner or a loose end the knot stands in for its neighbour, so the tangent points along
    // this span alone.
    const before = from.corner || (!closed && i === 0) ? from : at(i - 1)
    const after = to.corner || (!closed && i === spans - 1) ? to : at(i + 2)
    const length = Math.hypot(to.x - from.x, to.y - from.y)
    // Between two corners the span is straight and needs one step. Otherwise there is a step for
    // every 9 units, from 4 to 24: a length of 100 gives 12.
    const steps = from.corner && to.corner ? 1 : Math.max(4, Math.min(24, Math.ceil(length / 9)))
    // Tangents as long as the span, so that a near neighbour makes no loop.
    const lead = (one: Knot, other: Knot) => {
      // Where both knots coincide, 1 avoids a division by 0 and the tangent becomes 0.
      const far = Math.hypot(other.x - one.x, other.y - one.y) || 1
      return [((other.x - one.x) / far) * length, ((other.y - one.y) / far) * length] as const
    }
    const [ax, ay] = lead(before, to)
    const [bx, by] = lead(from, after)
    for (let n = 0; n < steps; n++) {
      const t = n / steps
      const t2 = t * t
      const t3 = t2 * t
      // Weights of the start, its tangent, the end and its tangent; at t = 0 they are 1, 0, 0, 0,
      // which is the knot itself.
      const a = 2 * t3 - 3 * t2 + 1
      const b = t3 - 2 * t2 + t
      const c = -2 * t3 + 3 * t2
      const d = t3 - t2
      out.push([a * from.x + b * ax + c * to.x + d * bx, a * from.y + b * ay + c * to.y + d * by])
    }
  }
  if (!closed) out.push([at(count - 1).x, at(count - 1).y])
  return out
}

/** An open line. */
export const line = (text: string) => pass(read(text), false)

/** An outline. */
export const shape = (text: string) => pass(read(text), true)

/** An outline of which only the right half is written, from its top to its bottom; the axis is x = 0. */
export function both(text: string) {
  const half = read(text)
  // Knots on the axis belong to both halves and aren't repeated. The reversal leads the outline
  // from the bottom back up.
  const other = half
    .filter(({ x }) => x !== 0)
    .map((knot) => ({ ...knot, x: -knot.x }))
    .reverse()
  return pass([...half, ...other], true)
}

export const mirrored = (curve: Curve): Curve => curve.map(([x, y]) => [-x, y])

export const moved = (curve: Curve, by: (x: number, y: number) => Point): Curve =>
  curve.map(([x, y]) => by(x, y))

export function oval(x: number, y: number, rx: number, ry = rx): Curve {
  const steps = 56
  return Array.from({ length: steps }, (_, i) => {
    const angle = (i / steps) * 2 * Math.PI
    return [x + rx * Math.cos(angle), y + ry * Math.sin(angle)] as const
  })
}

export function box(x: number, y: number, width: number, height: number, round = 0): Curve {
  // Opposite corners can't overlap: a box of 40 by 10 with `round` 8 gets a radius of 5.
  const r = Math.min(round, width / 2, height / 2)
  if (!r)
    return [
      [x, y],
      [x + width, y],
      [x + width, y + height],
      [x, y + height],
    ]
  // `from` counts quarter turns: 3 starts at the top of the arc and ends at its right, as y grows
  // downwards.
  const corner = (cx: number, cy: number, from: number) =>
    Array.from({ length: 9 }, (_, i): Point => {
      const angle = ((from + i / 8) * Math.PI) / 2
      return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)]
    })
  return [
    ...corner(x + width - r, y + r, 3),
    ...corner(x + width - r, y + height - r, 0),
    ...corner(x + r, y + height - r, 1),
    ...corner(x + r, y + r, 2),
  ]
}

/** For every height the left and right end of an outline. */
export function spans(curve: Curve) {
  const ys = curve.map(([, y]) => y)
  const top = Math.min(...ys)
  const bottom = Math.max(...ys)
  const rows = 256
  const left = new Float32Array(rows + 1).fill(Infinity)
  const right = new Float32Array(rows + 1).fill(-Infinity)
  const scale = rows / (bottom - top)
  for (let i = 0; i < curve.length; i++) {
    const [x0, y0] = curve[i]!
    const [x1, y1] = curve[(i + 1) % curve.length]!
    const from = (y0 - top) * scale
    const to = (y1 - top) * scale
    for (let row = Math.floor(Math.min(from, to)); row <= Math.ceil(Math.max(from, to)); row++) {
      if (row < 0 || row > rows) continue
      // A level edge counts with its start only; its end comes in as the start of the next edge.
      const t = to === from ? 0 : Math.min(1, Math.max(0, (row - from) / (to - from)))
      const x = x0 + (x1 - x0) * t
      left[row] = Math.min(left[row]!, x)
      right[row] = Math.max(right[row]!, x)
    }
  }
  // A row that no edge touched still holds the infinities and takes over the ends of the row
  // before.
  for (let row = 1; row <= rows; row++)
    if (left[row]! > right[row]!) [left[row], right[row]] = [left[row - 1]!, right[row - 1]!]
  for (const side of [left, right])
    for (let turn = 0; turn < 3; turn++)
      for (let row = 1, before = side[0]!; row < rows; row++) {
        // `before` keeps the unsmoothed value: 0, 4, 0 makes 2 in the middle. The first and last
        // rows stay as they are.
        const own = side[row]!
        side[row] = (before + 2 * own + side[row + 1]!) / 4
        before = own
      }
  /** -1 at the left end, 1 at the right one. */
  return (x: number, y: number) => {
    // Stops short of the last row, so that `i + 1` stays within the arrays; heights outside are
    // clamped.
    const row = Math.min(rows - 1, Math.max(0, (y - top) * scale))
    const i = Math.floor(row)
    const t = row - i
    const l = left[i]! + (left[i + 1]! - left[i]!) * t
    const r = right[i]! + (right[i + 1]! - right[i]!) * t
    // With ends at 10 and 30, x = 25 gives (50 - 40) / 20 = 0.5.
    return Math.min(1, Math.max(-1, (2 * x - l - r) / (r - l || 1)))
  }
}

/** The outline of a band along a line; its half width may change on the way. */
export function band(path: Curve, half: number | ((along: number) => number)): Curve {
  const left: Point[] = []
  const right: Point[] = []
  for (let i = 0; i < path.length; i++) {
    // The direction at a point is taken from its two neighbours, at an end from the one there is.
    const [ax, ay] = path[Math.max(0, i - 1)]!
    const [bx, by] = path[Math.min(path.length - 1, i + 1)]!
    const far = Math.hypot(bx - ax, by - ay) || 1
    const w = typeof half === 'number' ? half : half(i / (path.length - 1))
    const [x, y] = path[i]!
    left.push([x + ((by - ay) / far) * w, y - ((bx - ax) / far) * w])
    right.push([x - ((by - ay) / far) * w, y + ((bx - ax) / far) * w])
  }
  // One side runs forwards and the other back, which closes the outline without crossing the band.
  return [...left, ...right.reverse()]
}

/** Points at equal steps along a line, each with the direction it runs in. */
export function strewn(path: Curve, gap: number) {
  const out: { x: number; y: number; turn: number }[] = []
  let rest = gap / 2
  for (let i = 1; i < path.length; i++) {
    const [x0, y0] = path[i - 1]!
    const [x1, y1] = path[i]!
    const length = Math.hypot(x1 - x0, y1 - y0)
    for (; rest < length; rest += gap)
      out.push({
        x: x0 + ((x1 - x0) * rest) / length,
        y: y0 + ((y1 - y0) * rest) / length,
        turn: (Math.atan2(y1 - y0, x1 - x0) * 180) / Math.PI,
      })
    // Carries the remainder into the next segment: with a gap of 4, a length of 10 has points at 2
    // and 6, and the next segment begins with one at 0.
    rest -= length
  }
  return out
}

/** What lies to one side of a line, as scissors leave it. */
export function cut(curve: Curve, keep: (x: number, y: number) => number): Curve {
  const out: Point[] = []
  curve.forEach(([x, y], i) => {
    const [nx, ny] = curve[(i + 1) % curve.length]!
    const a = keep(x, y)
    const b = keep(nx, ny)
    if (a >= 0) out.push([x, y])
    // The edge crosses the border: with 3 at one end and -1 at the other, the new point lies three
    // quarters along, which is exact where `keep` is linear. A point at 0 is kept itself and adds
    // no second one.
    if (a * b < 0) out.push([x + ((nx - x) * a) / (a - b), y + ((ny - y) * a) / (a - b)])
  })
  return out
}
