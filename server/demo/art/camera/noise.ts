/** Smooth noise that is the same on every machine, and numbers drawn by a seed. */

const side = 256

const lattice = new Float32Array(side * side)

for (let i = 0, state = 9945; i < lattice.length; i++) {
  state = (Math.imul(state, 1664525) + 1013904223) >>> 0
  lattice[i] = state / 2 ** 31 - 1
}

/** Between -1 and 1, one bump a unit. */
export function noise(x: number, y: number) {
  const left = Math.floor(x)
  const top = Math.floor(y)
  const fx = x - left
  const fy = y - top
  const sx = fx * fx * (3 - 2 * fx)
  const sy = fy * fy * (3 - 2 * fy)
  const x0 = left & 255
  const x1 = (left + 1) & 255
  const y0 = (top & 255) << 8
  const y1 = ((top + 1) & 255) << 8
  const a = lattice[y0 + x0]!
  const b = lattice[y0 + x1]!
  const c = lattice[y1 + x0]!
  const d = lattice[y1 + x1]!
  return a + (b - a) * sx + (c - a + (a - b - c + d) * sx) * sy
}

/** Noise with finer noise upon it. */
export const clouds = (x: number, y: number) =>
  (noise(x, y) + noise(x * 2.1 + 17, y * 2.1 + 5) / 2 + noise(x * 4.3 + 3, y * 4.3 + 29) / 4) / 1.75

export type Dice = (least?: number, most?: number) => number

export function dice(seed: number): Dice {
  let state = Math.imul(seed + 1, 2654435761) >>> 0
  return (least = 0, most = 1) => {
    state = (state + 0x6d2b79f5) >>> 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return least + (((t ^ (t >>> 14)) >>> 0) / 2 ** 32) * (most - least)
  }
}
