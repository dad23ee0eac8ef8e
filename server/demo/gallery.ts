import { readdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { ensureFile, writeWhole } from '../media/store'
import { root, settings } from '../settings'
import type { DemoPerson } from './people'
import type { DemoProduct } from './products'

/** The pictures and films of the demo, each a file of this folder. */
const folder = join(root, 'server/demo/pictures')
const files = new Set(readdirSync(folder))

export const pictureCalled = (name: string) => `/media/demo/${name}.webp`

type Person = Pick<DemoPerson, 'initials'>
type Product = Pick<DemoProduct, 'code'>

export const headOf = ({ initials }: Person) => pictureCalled(`${initials}-head`)
export const wechatCodeOf = ({ initials }: Person) => pictureCalled(`${initials}-wechat`)
export const bannersOf = ({ initials, products }: DemoPerson) =>
  products ? [1, 2, 3].map((n) => pictureCalled(`${initials}-banner${n}`)) : []

/** A shop from the street, and inside; some have several, counted from 0. */
export const storefrontOf = (person: Person, nth = 0) => roomOf(person, 'storefront', nth)
export const salesroomOf = (person: Person, nth = 0) => roomOf(person, 'salesroom', nth)
function roomOf({ initials }: Person, side: 'storefront' | 'salesroom', nth: number) {
  const own = [...files].filter((file) => file.startsWith(`${initials}-${side}`)).length
  return pictureCalled(`${initials}-${side}${(nth % own) + 1}`)
}

/** A licence, a brand's permission, the two sides of an identity card, a bank card; all say that they are examples. */
export const paperOf = (paper: 'licence' | 'brand' | 'cardFront' | 'cardBack' | 'bankCard') =>
  pictureCalled(`paper-${paper}`)

/** The product by itself, the cover first. */
export const picturesOf = ({ code }: Product) => [1, 2].map((n) => pictureCalled(`${code}-${n}`))

/** What all goods of a shop share: their label, how they are packed, the shelf, today's parcels. */
export const sharedShotsOf = ({ code }: Product) => [
  ...['shelf', 'packing'].map((shot) => pictureCalled(`${shopOf(code)}-${shot}`)),
  pictureCalled('parcels'),
  pictureCalled(`${shopOf(code)}-label`),
]

/** Up to nine pictures for a post of the album: the product, others beside it, and what they share. */
export const postPicturesOf = (product: Product, count: number, beside: Product[]) =>
  [
    ...picturesOf(product).toReversed(),
    ...(count > 6 ? beside.slice(0, 3).map((other) => picturesOf(other)[1]!) : []),
    ...sharedShotsOf(product),
  ].slice(0, count)

export type Film = 'dresses' | 'coat' | 'bag' | 'shop'
/** A few seconds of goods or of the shop. */
export const filmOf = (film: Film) => `/media/demo/${film}.mp4`
/** Its cover as a picture, named so that lists know it for a film's. */
export const filmCoverOf = (film: Film) => pictureCalled(`videoImg-${film}`)

/** Article numbers begin with the initials of their shop. */
const shopOf = (code: string) => code.slice(0, 2)

/**
 * The demo had other pictures before, `LX2601-person.jpg`, and older databases hold their addresses:
 * which file shows what stood after the dash. `*` is what stood before it, `@` the shop. In a post no
 * two neighbours are alike.
 */
const formerly = {
  '*-1': '1 3 5 7 detail flat podium doll',
  '*-2': '2 4 6 person still colours measured alone chatmeasured',
  '@-label': 'rail label chatlabel',
  '@-packing': 'packing chatpacking',
  '@-shelf': 'shelf chatshelf',
  parcels: 'parcels',
  'chat-parcel1': 'chatparcel',
  '*-head': 'head',
  '*-wechat': 'wechat',
  '*-banner1': 'banner1',
  '*-banner2': 'banner2',
  '*-banner3': 'banner3',
  '@-storefront1': 'storefront',
  '@-salesroom1': 'salesroom',
  'paper-licence': 'licence',
  'paper-brand': 'brand',
  'paper-cardFront': 'cardFront',
  'paper-cardBack': 'cardBack',
  'paper-bankCard': 'bankCard',
}

function fileFor(name: string) {
  if (files.has(name)) return name
  const [, owner = '', what = ''] = /^(\w+)-(\w+)\.jpg$/.exec(name) ?? []
  const [pattern = ''] =
    Object.entries(formerly).find(([, shots]) => shots.split(' ').includes(what)) ?? []
  // Accounts without a shop showed that of a supplier.
  return [shopOf(owner), 'LX']
    .map((shop) => `${pattern.replace('*', owner).replace('@', shop)}.webp`)
    .find((file) => files.has(file))
}

/** Puts a file of the demo among the media, when somebody first asks for it. */
export function ensureDemoFile(name: string) {
  const path = join(settings.mediaFolder, 'demo', name)
  return ensureFile(path, async () => {
    const file = fileFor(name)
    if (!file) return
    const bytes = await readFile(join(folder, file))
    if (file.endsWith('.mp4')) {
      const cover = await readFile(join(folder, `videoImg-${file.replace('.mp4', '.webp')}`))
      await writeWhole(`${path}.cover.jpg`, await asJpeg(cover))
    }
    await writeWhole(path, name.endsWith('.jpg') ? await asJpeg(bytes) : bytes)
  })
}

const asJpeg = async (picture: Buffer) =>
  (await import('sharp')).default(picture).jpeg({ quality: 85 }).toBuffer()
