import { encode } from 'uqr'
import { pictureOfWidth } from '@/platform/pictureAddress'
import { canvasFile, loadImage, mostPixels } from '@/platform/pictures'

/** Everything that is drawn is laid out on a sheet of this width, in units of a small phone's page. */
export const sheetWidth = 375
/** Pixels a unit. */
const sharpness = 3

export type Picture = HTMLImageElement | undefined
export interface Box {
  x: number
  y: number
  width: number
  height: number
}
interface Letters {
  size: number
  weight?: number
  colour?: string
}

export const ink = { first: '#1d2129', third: '#667080' }

/** `roundRect` is missing on iPhones of before 2022. */
function outline(c: CanvasRenderingContext2D, { x, y, width, height }: Box, radius: number) {
  const [right, bottom] = [x + width, y + height]
  c.beginPath()
  c.moveTo(x + radius, y)
  c.arcTo(right, y, right, bottom, radius)
  c.arcTo(right, bottom, x, bottom, radius)
  c.arcTo(x, bottom, x, y, radius)
  c.arcTo(x, y, right, y, radius)
  c.closePath()
}

/** A picture that can't be read is left out; the rest of the sheet is worth having all the same. */
export const readPicture = (address: string, width = sheetWidth): Promise<Picture> =>
  address
    ? loadImage(pictureOfWidth(address, width, sharpness))
        .catch(() => loadImage(address))
        .catch(() => undefined)
    : Promise.resolve(undefined)

/** Notes what is to be drawn; only `finish` knows how high the sheet has become, and draws it. */
export function newSheet() {
  const { fontFamily } = getComputedStyle(document.body)
  const fontOf = ({ size, weight = 400 }: Letters) => `${weight} ${size}px ${fontFamily}`
  const ruler = document.createElement('canvas').getContext('2d')!
  const steps: ((c: CanvasRenderingContext2D) => void)[] = []

  function widthOf(text: string, letters: Letters) {
    ruler.font = fontOf(letters)
    return ruler.measureText(text).width
  }

  /** Breaks a text into lines; what has no room ends in "…". */
  function linesOf(text: string, width: number, letters: Letters, most = Infinity) {
    const lines: string[] = []
    let line = ''
    for (const character of text.replace(/\s+/g, ' ').trim()) {
      // No line begins with a comma.
      const hangs = /[,.，。、；：！？)）]/.test(character) && lines.length + 1 < most
      if (hangs || widthOf(line + character, letters) <= width) line += character
      else if (lines.length + 1 < most) {
        // Numbers and Latin words stay whole.
        const [, before = '', word = ''] =
          /^(.*[^\w.-])([\w.-]{1,16})$/.exec(line + character) ?? []
        lines.push((before || line).trimEnd())
        line = before ? word : character.trimStart()
      } else {
        while (line && widthOf(`${line}…`, letters) > width) line = [...line].slice(0, -1).join('')
        return [...lines, `${line}…`]
      }
    }
    return line ? [...lines, line] : lines
  }

  const sheet = {
    widthOf,
    linesOf,
    ground(box: Box, colour: string, radius = 0) {
      steps.push((c) => {
        c.fillStyle = colour
        outline(c, box, radius)
        c.fill()
      })
    },
    /** Fills its box; what stands over is cut off on both sides. */
    picture(picture: Picture, box: Box, radius = 0) {
      if (!picture) return sheet.ground(box, '#eceef1', radius)
      const { naturalWidth, naturalHeight } = picture
      const scale = Math.max(box.width / naturalWidth, box.height / naturalHeight)
      const [width, height] = [box.width / scale, box.height / scale]
      const from = [(naturalWidth - width) / 2, (naturalHeight - height) / 2] as const
      steps.push((c) => {
        c.save()
        outline(c, box, radius)
        c.clip()
        c.drawImage(picture, ...from, width, height, box.x, box.y, box.width, box.height)
        c.restore()
      })
    },
    /** Writes lines from `top` on and answers where they end. */
    text(
      lines: string[],
      x: number,
      top: number,
      letters: Letters,
      align: CanvasTextAlign = 'left',
    ) {
      const high = letters.size * 1.45
      steps.push((c) => {
        c.font = fontOf(letters)
        c.fillStyle = letters.colour ?? ink.first
        c.textAlign = align
        c.textBaseline = 'middle'
        lines.forEach((line, n) => c.fillText(line, x, top + (n + 0.53) * high))
      })
      return top + lines.length * high
    },
    /** A QR code on white. Its dots are whole pixels, so that it stays readable when it is sent on. */
    code(text: string, { x, y }: { x: number; y: number }, size: number, border = 0) {
      const { data, size: dots } = encode(text, { border, ecc: 'M' })
      steps.push((c) => {
        const { a: scale } = c.getTransform()
        const dot = Math.max(1, Math.floor((size * scale) / dots))
        const edge = Math.round((size * scale - dot * dots) / 2)
        c.save()
        c.setTransform(1, 0, 0, 1, Math.round(x * scale) + edge, Math.round(y * scale) + edge)
        c.fillStyle = '#fff'
        c.fillRect(0, 0, dot * dots, dot * dots)
        c.fillStyle = '#000'
        data.forEach((row, line) =>
          row.forEach((dark, at) => dark && c.fillRect(at * dot, line * dot, dot, dot)),
        )
        c.restore()
      })
    },
    async finish(height: number): Promise<Blob> {
      const scale = Math.min(sharpness, Math.sqrt(mostPixels / sheetWidth / height))
      const canvas = document.createElement('canvas')
      canvas.width = Math.round(sheetWidth * scale)
      canvas.height = Math.round(height * scale)
      const c = canvas.getContext('2d')!
      c.fillStyle = '#fff'
      c.fillRect(0, 0, canvas.width, canvas.height)
      c.scale(scale, scale)
      c.imageSmoothingQuality = 'high'
      for (const draw of steps) draw(c)
      const file = await canvasFile(canvas, 'image/jpeg', 0.92)
      canvas.width = canvas.height = 0
      return file
    },
  }
  return sheet
}
