import sharp from 'sharp'
import {
  turnedBox,
  watermarkEdge,
  watermarkPicture,
  type Watermark,
} from '@contract/rules/watermark'
import { costly } from './costly'
import { pictureIn, qrCode } from './shapes'
import { storedPicture } from './storedPicture'
import { ascent, chineseFont, escaped, fontFamily, lineHeight } from './text'

interface Size {
  width: number
  height: number
}
interface Placed extends Watermark {
  place: readonly [x: number, y: number]
  picture: Buffer | undefined
  codeText: string
}

/** Left, middle or right, and top, middle or bottom, of each place. */
const places: Record<string, readonly [x: number, y: number]> = {
  1: [0, 0],
  2: [1, 0],
  3: [0.5, 0.5],
  4: [0, 1],
  5: [1, 1],
}

const within = (value: unknown, from: number, to: number, otherwise: number) => {
  const number = Number(value)
  const told = value !== undefined && value !== '' && Number.isFinite(number)
  return told ? Math.min(to, Math.max(from, number)) : otherwise
}

/**
 * The photo with its watermarks, as they were placed on a preview 750 units wide. `codeText` is what
 * the seller's own code says. One that doesn't fit is made smaller; one that can't be drawn, such as
 * a text of emoji alone, is left out.
 */
export async function drawWatermarks(photo: Buffer, watermarks: Watermark[], codeText = '') {
  const marks: Placed[] = []
  for (const mark of watermarks) {
    const place = places[mark.sorting]
    const picture = String(mark.type) === '2' ? await storedPicture(mark.content) : undefined
    if (place) marks.push({ ...mark, place, picture, codeText })
  }
  return costly(() => draw(photo, marks))
}

async function draw(bytes: Buffer, marks: Placed[]) {
  const { autoOrient: photo, format } = await sharp(bytes).metadata()
  const layers = []
  for (const mark of marks) {
    const [x, y] = mark.place
    const sharesRow = marks.some((other) => other !== mark && other.place[1] === y)
    const drawn = await drawMark(mark, photo, sharesRow)
    if (!drawn) continue
    const edge = (watermarkEdge * photo.width) / 750
    const at = (place: number, whole: number, size: number) =>
      Math.round(edge + place * (whole - 2 * edge - size)) - drawn.around
    layers.push({
      input: Buffer.from(drawn.svg),
      left: at(x, photo.width, drawn.width),
      top: at(y, photo.height, drawn.height),
    })
  }
  const kind = format === 'png' || format === 'webp' ? format : 'jpeg'
  return sharp(bytes).autoOrient().composite(layers).toFormat(kind, { quality: 90 }).toBuffer()
}

async function drawMark(mark: Placed, photo: Size, sharesRow: boolean) {
  const unit = photo.width / 750
  const room = {
    width: (sharesRow ? (750 - 3 * watermarkEdge) / 2 : 750 - 2 * watermarkEdge) * unit,
    height: (photo.height - 2 * watermarkEdge * unit) / 3,
  }
  const shape = String(mark.type) === '1' ? textShape : pictureShape
  const shown = await shape(mark, unit, room)
  if (!shown) return undefined
  // A hundred units of blur would be too thin to be seen: the softest is a tenth of the letters.
  const blur = (within(mark.shadow, 0, 100, 0) / 100) * shown.size * 0.1
  const around = Math.ceil(blur * 3 + 2 * unit)
  const [width, height] = [Math.ceil(shown.width), Math.ceil(shown.height)]
  const shadow = `<filter id="shadow" x="-50%" y="-50%" width="200%" height="200%"><feDropShadow dx="0" dy="${2 * unit}" stdDeviation="${blur}" flood-opacity=".51"/></filter>`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width + 2 * around}" height="${height + 2 * around}">
    ${blur ? shadow : ''}
    <g opacity="${within(mark.transparency, 0, 100, 100) / 100}"><g transform="translate(${around} ${around})" ${blur ? 'filter="url(#shadow)"' : ''}>${shown.content}</g></g>
  </svg>`
  return { svg, width, height, around }
}

async function textShape({ content, size, color = '', rotate }: Placed, unit: number, room: Size) {
  const { drawable, widthOf } = await chineseFont()
  const text = drawable(content).trim()
  if (!text) return undefined
  const asked = within(size, 1, 100, 50) * unit
  const turn = within(rotate, 0, 360, 0)
  const one = turnedBox(widthOf(text, 1), lineHeight, turn)
  const letters = Math.min(asked, room.width / one.width, room.height / one.height)
  const [width, height] = [one.width * letters, one.height * letters]
  const [, digits = 'ffffff'] = /^#?([\da-f]{6})$/i.exec(color) ?? []
  return {
    content: `<text transform="translate(${width / 2} ${height / 2}) rotate(${turn})" x="${-widthOf(text, letters) / 2}" y="${letters * (ascent - 0.5)}" font-family="${fontFamily}" font-size="${letters}" fill="#${digits}" xml:space="preserve">${escaped(text)}</text>`,
    width,
    height,
    size: letters,
  }
}

async function pictureShape({ type, picture, codeText }: Placed, unit: number, room: Size) {
  const size = Math.floor(Math.min(watermarkPicture * unit, room.width, room.height))
  if (size < 1) return undefined
  const shape = { width: size, height: size, size: size / 4 }
  if (String(type) === '3')
    return codeText ? { ...shape, content: qrCode(codeText, 0, 0, size) } : undefined
  return picture && { ...shape, content: await pictureIn(picture, 0, 0, shape) }
}
