/*
 * Turns shop colour names and web hex text into linear red, green and blue. Names pass through
 * `lab`, hex digits through the inverse sRGB curve, so mixing and scaling work on amounts of
 * light.
 */
import { colours, type Colour as Name } from '../../colours'
import type { Colour } from './relief'

/** Colours as light, from the names that shops use, or as written on the web. */

const white = [0.9505, 1, 1.089] as const

function lab(lightness: number, strength: number, hue: number): Colour {
  const a = strength * Math.cos((hue * Math.PI) / 180)
  const b = strength * Math.sin((hue * Math.PI) / 180)
  const fy = (lightness + 16) / 116
  const [x, y, z] = [fy + a / 500, fy, fy - b / 200].map(
    (f, i) => white[i]! * (f > 6 / 29 ? f ** 3 : (f - 4 / 29) * 3 * (6 / 29) ** 2),
  ) as [number, number, number]
  // Strong hues can fall outside sRGB and give a negative channel; the floor of 0.004 prevents
  // that, while values above 1 pass unclipped.
  return [
    Math.max(0.004, 3.2406 * x - 1.5372 * y - 0.4986 * z),
    Math.max(0.004, -0.9689 * x + 1.8758 * y + 0.0415 * z),
    Math.max(0.004, 0.0557 * x - 0.204 * y + 1.057 * z),
  ]
}

export function named(name: Name) {
  const [lightness, strength, hue] = colours[name]
  return lab(lightness, strength, hue)
}

export function hex(text: string): Colour {
  // Needs `#` and six digits: `#abc` leaves nothing to parse at 5, which gives NaN. `80` gives 128
  // / 255 = 0.502, as light 0.216.
  const part = (at: number) => {
    const value = parseInt(text.slice(at, at + 2), 16) / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  }
  return [part(1), part(3), part(5)]
}

export const mix = (a: Colour, b: Colour, share: number): Colour => [
  a[0] + (b[0] - a[0]) * share,
  a[1] + (b[1] - a[1]) * share,
  a[2] + (b[2] - a[2]) * share,
]

export const times = ([r, g, b]: Colour, by: number): Colour => [r * by, g * by, b * by]

/** How bright it seems, from 0 to 1. */
export const brightness = ([r, g, b]: Colour) => Math.cbrt(0.2126 * r + 0.7152 * g + 0.0722 * b)
