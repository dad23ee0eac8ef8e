import sharp from 'sharp'
import { encode } from 'uqr'

interface Size {
  width: number
  height: number
}

/** A QR code for an SVG, with the white edge that scanners need. */
export function qrCode(text: string, x: number, y: number, size: number) {
  const { data } = encode(text, { border: 2, ecc: 'M' })
  const dots = data.flatMap((row, r) =>
    row.flatMap((dark, c) => (dark ? `M${c} ${r}h1v1h-1z` : [])),
  )
  const ground = `M0 0h${data.length}v${data.length}H0z`
  return `<g transform="translate(${x} ${y}) scale(${size / data.length})" shape-rendering="crispEdges">
    <path fill="#fff" d="${ground}"/><path d="${dots.join('')}"/></g>`
}

/** A picture for an SVG, cut to fill its box. */
export async function pictureIn(picture: Buffer, x: number, y: number, { width, height }: Size) {
  const size = { width: Math.ceil(width), height: Math.ceil(height) }
  const fitted = await sharp(picture)
    .autoOrient()
    .resize(size)
    .png({ compressionLevel: 1 })
    .toBuffer()
  return `<image href="data:image/png;base64,${fitted.toString('base64')}" x="${x}" y="${y}" width="${width}" height="${height}" preserveAspectRatio="none"/>`
}
