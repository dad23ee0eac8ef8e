import sharp from 'sharp'
import { costly, type Place } from './costly'
import { pictureIn, qrCode } from './shapes'
import { storedPicture } from './storedPicture'
import { ascent, chineseFont, escaped, fontFamily, lineHeight } from './text'

interface Box {
  x: number
  y: number
  width: number
  height: number
  /** Of its corners. */
  radius?: number
}
export type Piece =
  | ({ fill: string } & Box)
  /** The address of a stored picture; any other leaves its box grey. */
  | ({ picture: string } & Box)
  /** A QR code. */
  | { code: string; x: number; y: number; size: number }
  | {
      text: string
      /** Where the text begins, or its middle or end, as `align` says. */
      x: number
      /** The top of its first line. */
      y: number
      size: number
      /** Two colours run into each other along the line. */
      color?: string | readonly [string, string]
      bold?: boolean
      align?: 'start' | 'middle' | 'end'
      /** Longer texts go on in a new line, of which there are at most `lines`. */
      width?: number
      lines?: number
    }

interface Poster {
  width: number
  height: number
  ground?: string
  pieces: Piece[]
}

/** Draws a poster as a JPEG, each piece over those before it. */
export async function drawPoster(
  { width, height, ground = '#ffffff', pieces }: Poster,
  place?: Place,
) {
  const { linesOf } = await chineseFont()

  function textOf(piece: Extract<Piece, { text: string }>) {
    const { text, x, y, size, color = '#1d2129', align = 'start' } = piece
    const [from, to = from] = typeof color === 'string' ? [color] : color
    const run = `run${from}${to}`.replaceAll('#', '')
    const stops = `<stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/>`
    const [paint, gradient] =
      from === to
        ? [from, '']
        : [`url(#${run})`, `<linearGradient id="${run}">${stops}</linearGradient>`]
    const lines = linesOf(text, size, piece.width ?? Infinity, piece.lines)
    // The font has one weight; an outline of the same colour makes it bold.
    const bold = piece.bold
      ? `stroke="${paint}" stroke-width="${size * 0.04}" stroke-linejoin="round"`
      : ''
    const first = y + size * (ascent + (lineHeight - 1) / 2)
    const rows = lines.map(
      (line, i) => `<tspan x="${x}" y="${first + i * size * lineHeight}">${escaped(line)}</tspan>`,
    )
    return `${gradient}<text font-family="${fontFamily}" font-size="${size}" fill="${paint}" text-anchor="${align}" xml:space="preserve" ${bold}>${rows.join('')}</text>`
  }
  const boxOf = (box: Box, more = '') =>
    `<rect x="${box.x}" y="${box.y}" width="${box.width}" height="${box.height}" rx="${box.radius ?? 0}" ${more}/>`

  const found = new Map<Piece, Buffer | undefined>()
  for (const piece of pieces)
    if ('picture' in piece) found.set(piece, await storedPicture(piece.picture))

  return costly(async () => {
    let shapes = ''
    for (const [i, piece] of pieces.entries())
      if ('text' in piece) shapes += textOf(piece)
      else if ('code' in piece) shapes += qrCode(piece.code, piece.x, piece.y, piece.size)
      else if ('fill' in piece) shapes += boxOf(piece, `fill="${piece.fill}"`)
      else {
        const picture = found.get(piece)
        shapes += picture
          ? `<clipPath id="box${i}">${boxOf(piece)}</clipPath><g clip-path="url(#box${i})">${await pictureIn(picture, piece.x, piece.y, piece)}</g>`
          : boxOf(piece, 'fill="#f5f6f8"')
      }
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${ground}"/>${shapes}</svg>`
    return sharp(Buffer.from(svg), { unlimited: true }).jpeg({ quality: 88 }).toBuffer()
  }, place)
}
