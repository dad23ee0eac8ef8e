/** A picture or film that is on this phone only: picked, drawn or recorded, and not sent yet. */
export const isLocal = (address: string) => /^(blob|data):/.test(address)

/** The server makes derived pictures of stored ones; local ones and the app's own have none. */
function derived(address: string, process: string) {
  if (!/^((https?:)?\/\/|\/media\/)/.test(address) || address.includes('x-oss-process='))
    return address
  return `${address}${address.includes('?') ? '&' : '?'}x-oss-process=${process}`
}

/** Small and in a form that everybody shows, for the card of a link; a film's cover too. */
export const cardPicture = (address: string) =>
  derived(address.replace(/[?&]x-oss-process=.*/, ''), 'image/resize,s_240/format,jpg')
/** Half the size, for what is shared. */
export const smallPicture = (address: string) => derived(address, 'image/resize,p_50')
const widths = [120, 180, 240, 360, 540, 720, 1080]
const screenSharpness = () => Math.min(3, globalThis.devicePixelRatio || 1)
const storedWidth = (wanted: number) => widths.find((one) => one >= wanted * 0.95) ?? 1080
/** In the size in which it is shown, `width` being that of the page. */
export const pictureOfWidth = (address: string, width: number, sharpness = screenSharpness()) =>
  derived(address, `image/resize,w_${storedWidth(width * sharpness)}`)
/** The middle of a picture, as a square of that width. */
export const pictureForSquare = (address: string, width: number) =>
  derived(address, `image/resize,s_${storedWidth(width * screenSharpness())}`)
/** Soft, as a ground behind other things. */
export const blurredPicture = (address: string) => derived(address, 'image/blur,r_6,s_6')
/** The first second of a stored video as its cover. */
export const videoCover = (address: string) =>
  derived(address, 'video/snapshot,t_1000,f_jpg,w_0,h_0,m_fast')
/** The server's names of video covers say what they are. */
export const isVideoCover = (address: string) =>
  address.includes('videoImg') || address.startsWith('data:image')
