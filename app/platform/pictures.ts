import { toast } from '@/shell/feedback'
import { device } from './device'
import { openOverlay } from './overlay'
import { pickFiles } from './pickFiles'

export interface Picture {
  /** A local address: it can be shown, cropped and uploaded. */
  src: string
  width: number
  height: number
  size: number
}

/** An iPhone draws nothing on a larger canvas. */
export const mostPixels = 14_000_000

/** Long side of a chosen picture: sharp on any phone, and a tenth of what its camera makes. */
const longSide = 1920

/** Lets the user choose pictures; an empty list means that none was chosen. */
export async function choosePictures(
  options: {
    count?: number
    from?: 'any' | 'camera'
    full?: boolean
    /** Refuses those that move. */
    still?: boolean
    /** So many files have been chosen; making them smaller keeps a phone busy for seconds. */
    onChosen?: (count: number) => void
    onEach?: (picture: Picture) => void
  } = {},
): Promise<Picture[]> {
  const { count = 1, from = 'any', full = false, still = false } = options
  const files = await pickFiles({ accept: 'image/*', count, capture: from === 'camera' })
  if (files.length) options.onChosen?.(files.length)
  const pictures: Picture[] = []
  // One after another: several camera pictures at once are more than a small phone can hold.
  for (const file of files) {
    if (still && file.type === 'image/gif') continue
    const picture = await compressed(file, full ? 4096 : longSide).catch(() => undefined)
    if (!picture) continue
    pictures.push(picture)
    options.onEach?.(picture)
  }
  if (pictures.length < files.length) toast('部分图片格式不符要求')
  return pictures
}

export function loadImage(src: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    // Stored pictures may lie on another origin, and a canvas gives back only what it may read.
    if (!/^(blob|data):/.test(src)) image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('图片无法读取'))
    image.src = src
  })
}

export const canvasFile = (canvas: HTMLCanvasElement, type = 'image/jpeg', quality = 0.86) =>
  new Promise<Blob>((resolve, reject) =>
    canvas.toBlob(
      (blob) => (blob ? resolve(blob) : reject(new Error('图片太大，无法处理'))),
      type,
      quality,
    ),
  )

/** Draws the picture smaller; that also turns it upright and drops where it was taken. */
async function compressed(file: File, longest: number): Promise<Picture> {
  const address = URL.createObjectURL(file)
  const image = await loadImage(address)
  const { naturalWidth, naturalHeight } = image
  const scale = Math.min(1, longest / Math.max(naturalWidth, naturalHeight))
  const moving = file.type === 'image/gif'
  const flat = file.type === 'image/png' && scale === 1 && file.size < 1_000_000
  if (moving || flat)
    return { src: address, width: naturalWidth, height: naturalHeight, size: file.size }

  const canvas = document.createElement('canvas')
  canvas.width = Math.round(naturalWidth * scale)
  canvas.height = Math.round(naturalHeight * scale)
  const context = canvas.getContext('2d')!
  // JPEG knows no transparency, and would show it black.
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(image, 0, 0, canvas.width, canvas.height)
  URL.revokeObjectURL(address)
  const blob = await canvasFile(canvas)
  const picture = { width: canvas.width, height: canvas.height, size: blob.size }
  canvas.width = canvas.height = 0
  return { src: URL.createObjectURL(blob), ...picture }
}

/**
 * Shows pictures full screen, to be swiped and zoomed. `menu` names what a long press offers; it
 * is told the picture that was pressed. WeChat's browser has a menu of its own, the only one there
 * that can keep a picture.
 */
export function previewPictures(
  list: string[],
  start = 0,
  menu: { text: string; run: (src: string) => unknown }[] = [],
) {
  const props = { list, start, menu: device.inWechat ? [] : menu }
  return openOverlay('pictures', props)
}
