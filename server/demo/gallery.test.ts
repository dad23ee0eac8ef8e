import { mkdtempSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { named } from './art/camera/dyes'
import { Relief } from './art/camera/relief'
import { things } from './art/products/things'
import { demoPeople } from './people'
import { productsOf } from './products'

const folder = mkdtempSync(join(tmpdir(), 'gallery-'))
process.env.VELVORA_MEDIA = folder
const gallery = await import('./gallery')

const shop = demoPeople[0]!
const products = productsOf(shop)

test('in a shop and in its categories neighbours are photographed differently', () => {
  for (const person of demoPeople) {
    const shown = productsOf(person).filter(({ hidden, off }) => !hidden && !off)
    const feed = [...shown.filter((one) => one.pinned), ...shown.filter((one) => !one.pinned)]
    const shelves = new Set(feed.map(({ category }) => category.join()))
    for (const shelf of ['', ...shelves]) {
      const list = feed.filter(({ category }) => !shelf || category.join() === shelf)
      const shots = list.map(({ pictures }) => pictures[0]!.shot)
      const alike = list.filter((_, i) => shots[i] === shots[i - 1])
      expect(alike.map(({ name }) => name)).toEqual([])
    }
  }
})

test('every product can be drawn without a hole in the picture', () => {
  const broken = Object.entries(things).filter(([, thing]) => {
    const relief = new Relief(80, 80)
    relief.at({ x: 40, y: thing.kind === 'stands' ? 78 : 20, scale: 0.9 }, () => {
      if (thing.kind === 'clothes') thing.piece.draw(relief, named('酒红'), { seed: 3 })
      else thing.draw(relief, named('酒红'))
    })
    const { red, slopeX, slopeY, high } = relief
    return [red, slopeX, slopeY, high].some((plane) =>
      plane.some((value) => !Number.isFinite(value)),
    )
  })
  expect(broken.map(([name]) => name)).toEqual([])
})

test('each address leads to a picture of its own that loads quickly', async () => {
  const [first, second] = products as [(typeof products)[0], (typeof products)[0]]
  const addresses = [
    gallery.headOf(shop),
    gallery.bannersOf(shop)[0]!,
    gallery.storefrontOf(shop),
    gallery.paperOf(shop, 'licence'),
    gallery.picturesOf(first)[0]!,
    gallery.postPicturesOf(second, 3)[2]!,
    gallery.chatPictureOf(first, 'label'),
  ]
  for (const address of addresses) {
    const file = address.replace('/media/demo/', '')
    await gallery.ensureDemoPicture(file)
    const picture = await readFile(join(folder, 'demo', file))
    const { width } = await sharp(picture).metadata()
    expect([address, width! >= 640, picture.length < 100_000]).toEqual([address, true, true])
  }
  await gallery.ensureDemoPicture('LX2601-nonsense.jpg')
  await expect(readFile(join(folder, 'demo/LX2601-nonsense.jpg'))).rejects.toThrow()
}, 60_000)
