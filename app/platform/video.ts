import { toast, whileBusy } from '@/shell/feedback'
import { pickFiles } from './pickFiles'

interface Video {
  /** A local address: it can be played and uploaded. */
  src: string
  seconds: number
  width: number
  height: number
  size: number
  /** The first frame as a data address; "" when this browser can't draw it. */
  cover: string
}

/** Lets the user choose a video; nothing when none was chosen or it can't be used. */
export async function chooseVideo(
  options: { from?: 'any' | 'camera'; maxSeconds?: number; maxMegabytes?: number } = {},
): Promise<Video | undefined> {
  const { from = 'any', maxSeconds = Infinity, maxMegabytes = 100 } = options
  const [file] = await pickFiles({ accept: 'video/*', capture: from === 'camera' })
  if (!file) return
  if (file.size > maxMegabytes * 1024 * 1024) return void toast(`视频不能超过${maxMegabytes}MB`)
  const src = URL.createObjectURL(file)
  const video = await whileBusy(() => videoInfo(src))
  if (video.seconds > maxSeconds + 0.5) return void toast(`视频不能超过${maxSeconds}秒`)
  return { ...video, src, size: file.size }
}

/** Size, length and first frame. A film that this browser can't read answers zeros. */
async function videoInfo(src: string): Promise<Omit<Video, 'src' | 'size'>> {
  const film = document.createElement('video')
  film.muted = true
  film.playsInline = true
  film.preload = 'auto'
  if (!src.startsWith('blob:')) film.crossOrigin = 'anonymous'
  const event = (name: string) =>
    new Promise<void>((resolve, reject) => {
      film.addEventListener(name, () => resolve(), { once: true })
      film.addEventListener('error', () => reject(new Error('视频无法读取')), { once: true })
      setTimeout(() => reject(new Error('视频无法读取')), 8000)
    })
  const info = { seconds: 0, width: 0, height: 0, cover: '' }
  try {
    const known = event('loadedmetadata')
    film.src = src
    film.load()
    await known
    info.seconds = Number.isFinite(film.duration) ? film.duration : 0
    info.width = film.videoWidth
    info.height = film.videoHeight
    // An iPhone draws nothing before it has been sought.
    const drawn = event('seeked')
    film.currentTime = Math.min(0.1, info.seconds / 2)
    await drawn
    info.cover = frame(film)
  } catch {
    // The facts known so far are still right.
  }
  film.removeAttribute('src')
  film.load()
  return info
}

function frame(film: HTMLVideoElement) {
  const scale = Math.min(1, 960 / Math.max(film.videoWidth, film.videoHeight))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(film.videoWidth * scale)
  canvas.height = Math.round(film.videoHeight * scale)
  canvas.getContext('2d')!.drawImage(film, 0, 0, canvas.width, canvas.height)
  return canvas.toDataURL('image/jpeg', 0.85)
}
