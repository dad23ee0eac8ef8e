import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'

const size = { width: 1500, height: 2000 }

/** Soft spots of colour of about this many pixels. */
async function spots(pixels) {
  const [width, height] = [size.width, size.height].map((side) => Math.ceil(side / pixels))
  const noise = { type: 'gaussian', mean: 128, sigma: 60 }
  const small = sharp({ create: { width, height, channels: 3, background: '#888', noise } })
  const large = sharp(await small.png().toBuffer()).resize(size.width, size.height)
  return large.png({ compressionLevel: 1 }).toBuffer()
}

/** Pictures that weigh in a list what photos of clothes do, some 55 kB; drawings are too light. */
export async function takePhotos(folder) {
  mkdirSync(join(folder, '2027-01'), { recursive: true })
  const one = async (n) => {
    const [ground, ...finer] = await Promise.all([150, 14, 3].map(spots))
    const layers = finer.map((input) => ({ input, blend: 'soft-light' }))
    const photo = sharp(ground).composite(layers).jpeg({ quality: 88 })
    await photo.toFile(join(folder, '2027-01', `photo${n}.jpg`))
    return `/media/2027-01/photo${n}.jpg`
  }
  const photos = []
  for (let n = 0; n < 12; n++) photos.push(await one(n))
  return photos
}
