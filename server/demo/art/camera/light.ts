/*
 * Turns a finished relief into a JPEG. Shadows and openness to the room are worked out on a coarse
 * grid, then every point is lit from its slope and material and goes through a tone table to
 * bytes. Texts are composited on those bytes, so the light does not touch them. Only then does the
 * relief give its memory back, and the JPEG is encoded with falling quality until it is small
 * enough.
 */
import sharp from 'sharp'
import { chineseFont, escaped, fontFamily } from '../../../media/text'
import type { Relief } from './relief'
import { blur } from './stencil'

/** Takes the photograph: a large window at the upper left, a bright room around. */

export interface Light {
  /** Where it comes from, seen from the middle; the third is towards the viewer. */
  from?: readonly [number, number, number]
  strength?: number
  room?: number
  /** How long shadows are: 1 for a body as high as it was drawn. */
  depth?: number
  /**
   * Shifts the window's light towards red and the room's towards blue, so shadows look cooler than
   * lit places.
   */
  warmth?: number
  /** How much darker the corner is that lies farthest from the window. */
  falloff?: number
}

const clamp = (value: number) => (value < 0 ? 0 : value > 1 ? 1 : value)

const step = (from: number, to: number, value: number) => {
  const t = clamp((value - from) / (to - from))
  return t * t * (3 - 2 * t)
}

/**
 * Indexed by light times 2048, so the table spans light 0 to 2. Light 1 is index 2048: the
 * shoulder gives 0.89, the sRGB curve 0.95, the byte is 242.
 */
const tones = new Uint8Array(4097)

for (let i = 0; i <= 4096; i++) {
  // The soft shoulder of a film.
  const light = (i / 4096) * 2
  const film = light < 0.7 ? light : 0.7 + 0.3 * (1 - Math.exp(-(light - 0.7) / 0.3))
  const shown = film <= 0.0031308 ? film * 12.92 : 1.055 * film ** (1 / 2.4) - 0.055
  tones[i] = Math.round(clamp(shown) * 255)
}

/** A quarter of the size is enough for shadows. */
function shades(relief: Relief, [lx, ly, lz]: readonly [number, number, number], depth: number) {
  const by = 4
  const width = Math.ceil(relief.width / by)
  const height = Math.ceil(relief.height / by)
  const high = new Float32Array(width * height)
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      // Four of the sixteen points are averaged; clamping repeats the last row and column where
      // the size is no multiple of four.
      let sum = 0
      let count = 0
      for (let dy = 0; dy < by; dy += 2)
        for (let dx = 0; dx < by; dx += 2) {
          const px = Math.min(relief.width - 1, x * by + dx)
          const py = Math.min(relief.height - 1, y * by + dy)
          sum += relief.high[py * relief.width + px]!
          count++
        }
      // Dividing by `by` measures heights in cells, like the distances below; `expose` applies the
      // same factor as `scale` before it compares heights.
      high[y * width + x] = ((sum / count) * depth) / by
    }
  const flat = Math.hypot(lx, ly)
  const stepX = lx / flat
  const stepY = ly / flat
  const rise = lz / flat
  const sun = new Float32Array(width * height)
  for (let y = 0, i = 0; y < height; y++)
    for (let x = 0; x < width; x++, i++) {
      const own = high[i]!
      let most = 0
      // Walks towards the light in 18 growing strides: 1, 1.94, 3.1 and so on to about 47 cells,
      // or 188 points. Near blockers are found finely, far ones roughly.
      for (let t = 1, far = 1; t <= 18; t++, far += 0.5 + t * 0.22) {
        const px = Math.round(x + stepX * far)
        const py = Math.round(y + stepY * far)
        if (px < 0 || py < 0 || px >= width || py >= height) break
        // How far the blocker rises above the ray, reduced with distance so that long shadows
        // fade.
        const over = (high[py * width + px]! - own - far * rise * 0.8) / (1 + far * 0.5)
        if (over > most) most = over
      }
      sun[i] = 1 - 0.9 * clamp(most)
    }
  const open = new Float32Array(width * height).fill(1)
  for (const [radius, strength] of [
    [2, 0.5],
    [7, 0.55],
    [22, 0.5],
  ] as const) {
    // Used at once, as the next blur overwrites it. A point lower than its surroundings loses
    // light, judged at three widths.
    const around = blur(high, width, height, radius)
    for (let i = 0; i < open.length; i++)
      open[i]! *= 1 - strength * clamp((around[i]! - high[i]!) / radius)
  }
  // `sun` is blurred last because it stays in the array that `blur` shares; it holds until another
  // blur runs.
  return { by, width, height, high, sun: blur(sun, width, height, 1), open }
}

export function expose(relief: Relief, light: Light = {}) {
  const {
    from = [-0.55, -0.62, 0.9],
    strength = 1.08,
    room = 0.42,
    depth = 0.55,
    warmth = 0.05,
    falloff = 0.34,
  } = light
  const far = Math.hypot(...from)
  const [lx, ly, lz] = from.map((one) => one / far) as [number, number, number]
  const dark = shades(relief, [lx, ly, lz], depth)
  const { high: heights, sun: suns, open: skies } = dark
  const scale = depth / dark.by
  const { width, height } = relief
  const { materials, owner, red, green, blue, slopeX, slopeY, high } = relief
  const coats = materials.map(({ shine = 0, rough = 0.5, metal = false, fuzz = 0 }) => ({
    shine,
    soft: 0.08 + rough * 0.9,
    metal: metal ? 1 : 0,
    fuzz: fuzz * 0.9,
  }))
  const out = Buffer.allocUnsafe(width * height * 3)
  for (let y = 0, i = 0; y < height; y++) {
    // The middle of a cell lies 1.5 points in. Stopping 1.001 short of the size keeps `row + 1`
    // inside the grid.
    const v = Math.min(dark.height - 1.001, Math.max(0, (y - 1.5) / dark.by))
    const row = v | 0
    const fy = v - row
    const down = y / height
    for (let x = 0; x < width; x++, i++) {
      const across = x / width
      // The window is near the upper left, and a lens is darker towards its rim.
      const rim = (across - 0.5) ** 2 + (down - 0.5) ** 2
      // With the default falloff the upper left corner gets 1.035 and the lower right 0.695.
      const near = 1.12 - falloff * (0.55 * across + 0.45 * down) - falloff * 0.5 * rim
      const u = Math.min(dark.width - 1.001, Math.max(0, (x - 1.5) / dark.by))
      const column = u | 0
      const fx = u - column
      // Of the four shades around, those count most that belong to the same height.
      const p = row * dark.width + column
      const q = p + 1
      const s = p + dark.width
      const t = s + 1
      const own = high[i]! * scale
      const dp = 0.15 + Math.abs(heights[p]! - own)
      const dq = 0.15 + Math.abs(heights[q]! - own)
      const ds = 0.15 + Math.abs(heights[s]! - own)
      const dt = 0.15 + Math.abs(heights[t]! - own)
      // Each bilinear weight is in effect divided by its own height difference, written as a
      // product of the other three to spare divisions. This keeps a shadow on the ground from
      // bleeding over the edge of a body; the 0.15 keeps the sum above zero.
      const wp = (1 - fx) * (1 - fy) * dq * ds * dt
      const wq = fx * (1 - fy) * dp * ds * dt
      const ws = (1 - fx) * fy * dp * dq * dt
      const wt = fx * fy * dp * dq * ds
      const share = 1 / (wp + wq + ws + wt)
      const sun = (suns[p]! * wp + suns[q]! * wq + suns[s]! * ws + suns[t]! * wt) * share
      const open = (skies[p]! * wp + skies[q]! * wq + skies[s]! * ws + skies[t]! * wt) * share
      const sx = slopeX[i]!
      const sy = slopeY[i]!
      const n = 1 / Math.sqrt(1 + sx * sx + sy * sy)
      const nx = -sx * n
      const ny = -sy * n
      // The 0.12 lets light reach a little past the edge of shade: a surface side-on to the window
      // still gets 0.107.
      const key = clamp((nx * lx + ny * ly + n * lz + 0.12) / 1.12) * sun * strength * near
      const sky = (0.72 - 0.28 * ny + 0.1 * nx) * open * room * (0.55 + near * 0.45)
      const { shine, soft, metal, fuzz } = coats[owner[i]!]!
      const body = 1 + fuzz * (1 - n)
      let r = red[i]! * (key * (1 + warmth) + sky * (1 - warmth / 2)) * body
      let g = green[i]! * (key + sky) * body
      let b = blue[i]! * (key * (1 - warmth) + sky * (1 + warmth)) * body
      if (shine) {
        // What it mirrors: the window, a strip of light at the right, the dark side of the room.
        const rx = 2 * n * nx
        const ry = 2 * n * ny
        // The viewer looks straight along the third axis, so the third part of the mirrored
        // direction depends on `n` alone.
        const facing = rx * lx + ry * ly + (2 * n * n - 1) * lz
        // Roughness widens the window's reflection and dims it: the divisor grows from 0.526 at
        // `rough` 0 to 2.506 at 1.
        const window = step(0.9 - soft, 0.93 + soft * 0.12, facing) / (0.35 + soft * 2.2)
        const strip = step(0.72 - soft, 0.8 + soft * 0.3, rx - Math.abs(ry) * 0.4) * 0.35
        const around = 0.16 + 0.3 * step(-0.4 - soft, 0.6 + soft, -ry)
        const mirrored =
          (window * (0.25 + 0.75 * sun) * (2 - metal) + strip + around * open) * strength
        if (metal) {
          r = r * 0.08 + mirrored * shine * red[i]! * 1.6
          g = g * 0.08 + mirrored * shine * green[i]! * 1.6
          b = b * 0.08 + mirrored * shine * blue[i]! * 1.6
        } else {
          // The factor is 0.15 head-on and nears 1 at a grazing angle.
          const much = mirrored * shine * (0.15 + 0.85 * (1 - n) ** 3)
          r += much
          g += much
          b += much
        }
      }
      out[i * 3] = tones[Math.min(4096, (r * 2048) | 0)]!
      out[i * 3 + 1] = tones[Math.min(4096, (g * 2048) | 0)]!
      out[i * 3 + 2] = tones[Math.min(4096, (b * 2048) | 0)]!
    }
  }
  return out
}

async function printed({ width, height, writings }: Relief) {
  const { drawable } = await chineseFont()
  const texts = writings.map(({ text, matrix, size, colour, align, bold, opacity }) => {
    // Sizes below a point are drawn larger and shrunk.
    const outline = bold ? `stroke="${colour}" stroke-width="2.4" stroke-linejoin="round"` : ''
    return `<g transform="matrix(${matrix}) scale(${size / 60})"><text font-family="${fontFamily}" font-size="60" fill="${colour}" opacity="${opacity}" text-anchor="${align}" ${outline}>${escaped(drawable(text))}</text></g>`
  })
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${texts.join('')}</svg>`,
  )
}

/** The photograph as a JPEG of at most some 90 kB, as phones load it quickly. */
export async function develop(relief: Relief, light?: Light) {
  const { width, height } = relief
  const raw = { width, height, channels: 3 } as const
  let film: Buffer = expose(relief, light)
  // Compositing can add an alpha channel; removing it keeps three bytes a point, as `raw` tells
  // the encoder.
  if (relief.writings.length)
    film = await sharp(film, { raw })
      .composite([{ input: await printed(relief) }])
      .removeAlpha()
      .raw()
      .toBuffer()
  // Must come after `expose` and `printed`, which read the relief; `film` is memory of its own.
  relief.done()
  // Fine patterns take more room, and hide more of what is left out.
  for (const quality of [80, 67, 54, 41]) {
    // Each try starts from `film`, not from the JPEG before, so losses do not add up.
    const picture = await sharp(film, { raw }).jpeg({ quality, optimiseCoding: true }).toBuffer()
    if (picture.length < 90_000) return picture
  }
  return sharp(film, { raw }).jpeg({ quality: 30 }).toBuffer()
}
