import { access } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { qrCode } from '../media/shapes'
import { writeWhole } from '../media/store'
import { settings } from '../settings'
import type { BusinessShot, Picture } from './art/draw'
import { lookOf } from './art/looks'
import { paint } from './art/painters'
import type { Paper } from './art/shots/papers'
import type { Shown } from './art/shots/shopWindow'
import { productPicture, type Shot } from './art/covers'
import { things } from './art/products/things'
import { demoPeople, type DemoPerson } from './people'
import { productsOf, type DemoProduct } from './products'

/**
 * The addresses of the demo's pictures. Each is drawn when somebody first looks at it, by the name it
 * has here, so that any seed may use any of them and a first start waits for none.
 */
const addressOf = (owner: string, what: string | number) => `/media/demo/${owner}-${what}.jpg`

type Person = Pick<DemoPerson, 'initials'>
type Product = Pick<DemoProduct, 'code' | 'design' | 'pictures'>

export const headOf = ({ initials }: Person) => addressOf(initials, 'head')
export const wechatCodeOf = ({ initials }: Person) => addressOf(initials, 'wechat')
export const bannersOf = ({ initials, products }: DemoPerson) =>
  products ? [1, 2, 3].map((n) => addressOf(initials, `banner${n}`)) : []
/** The shop from the street, and inside. */
export const storefrontOf = ({ initials }: Person) => addressOf(initials, 'storefront')
export const salesroomOf = ({ initials }: Person) => addressOf(initials, 'salesroom')
/** A licence, a brand's permission, the two sides of an identity card, a bank card; all say that they are examples. */
export const paperOf = ({ initials }: Person, paper: Paper) => addressOf(initials, paper)

export const picturesOf = ({ code, pictures }: Product) =>
  pictures.map((_, i) => addressOf(code, i + 1))

const posts = {
  clothes: ['person', 'detail', 'packing', 'rail', 'parcels', 'flat', 'shelf', 'measured', 'doll'],
  things: ['still', 'detail', 'packing', 'shelf', 'parcels', 'colours', 'podium', 'label', 'alone'],
} as const
/** Up to nine pictures of one product that belong together, as a seller posts them in the album. */
export const postPicturesOf = ({ code, design }: Product, count: number) =>
  posts[things[design].kind === 'clothes' ? 'clothes' : 'things']
    .slice(0, count)
    .map((shot) => addressOf(code, shot))

/** What buyer and seller send each other about a product: snapshots, taken in passing. */
export const chatPictureOf = (
  { code }: Product,
  what: 'parcel' | 'label' | 'measured' | 'shelf' | 'packing',
) => addressOf(code, `chat${what}`)

const people = new Map(demoPeople.map((person, n) => [person.initials, { person, n }]))
const products = new Map(
  demoPeople.flatMap((person) =>
    productsOf(person).map((product, n) => [product.code, { product, person, n }] as const),
  ),
)

/** Some products of a shop; who has none shows those of the company or of a supplier. */
function shownBy(person: DemoPerson, turn: number): Shown[] {
  const { company, expertOf, sellsFor = {} } = person
  const owner = [person.name, company, expertOf, ...Object.keys(sellsFor), demoPeople[0]!.name]
    .map((name) => demoPeople.find((one) => one.name === name))
    .find((one) => one?.products)!
  const all = productsOf(owner)
  return [0, 1, 2, 3, 4, 5, 6, 7, 8].map((i) => {
    const { design, colours } = all[(turn * 5 + i * 7) % all.length]!
    return { design, colour: colours[0]! }
  })
}

function pictureOfPerson(person: DemoPerson, n: number, what: string): Picture | undefined {
  const { walls, floors } = lookOf(person.initials)
  const wall = (turn: number) => walls[turn % walls.length]!
  const floor = (turn: number) => floors[turn % floors.length]!
  if (what === 'head')
    return Array.isArray(person.head) ? ['sign', ...person.head] : ['face', person.head]
  if (/^banner[123]$/.test(what)) {
    const turn = Number(what.at(-1)) - 1
    return ['banner', shownBy(person, turn), wall(turn), floor(turn), turn]
  }
  if (what === 'storefront') return ['storefront', person.name, shownBy(person, n), n]
  if (what === 'salesroom') return ['salesroom', shownBy(person, n), wall(n), floor(n), n]
  const paper = papers.find((one) => one === what)
  return paper && ['paper', paper, person.name, n]
}

const papers: Paper[] = ['licence', 'brand', 'cardFront', 'cardBack', 'bankCard']

const businessShots = ['packing', 'parcels', 'parcel', 'shelf', 'label', 'measured']

function pictureOfProduct(code: string, what: string): Picture | undefined {
  const { product, person, n } = products.get(code)!
  if (/^\d$/.test(what)) {
    const picture = product.pictures[Number(what) - 1]
    return picture && ['product', picture]
  }
  const shot = what.replace(/^chat/, '')
  if (businessShots.includes(shot))
    return [
      'business',
      {
        ...productPicture(person.initials, product, 'alone', n),
        shot: shot as BusinessShot,
        shop: person.name,
        snapshot: shot !== what,
      },
    ]
  const known = Object.values(posts).some((shots) => (shots as readonly string[]).includes(what))
  return known ? ['product', productPicture(person.initials, product, what as Shot, n)] : undefined
}

const drawCode = (text: string) =>
  sharp(
    Buffer.from(
      `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="600">${qrCode(text, 0, 0, 600)}</svg>`,
    ),
  )
    .jpeg({ quality: 90 })
    .toBuffer()

function drawingOf(file: string) {
  const [, owner = '', what = ''] = /^(\w+)-(\w+)\.jpg$/.exec(file) ?? []
  const one = people.get(owner)
  if (one && what === 'wechat') return () => drawCode(`微信号：${one.person.wechat}`)
  const picture = one
    ? pictureOfPerson(one.person, one.n, what)
    : products.has(owner)
      ? pictureOfProduct(owner, what)
      : undefined
  return picture && (() => paint(picture))
}

const running = new Map<string, Promise<void>>()

/** Draws a picture of the demo when it is first asked for. */
export async function ensureDemoPicture(file: string) {
  const path = join(settings.mediaFolder, 'demo', file)
  const make = () =>
    access(path).catch(async () => {
      const drawing = drawingOf(file)
      if (drawing) await writeWhole(path, await drawing())
    })
  const making = running.get(file) ?? make().finally(() => running.delete(file))
  running.set(file, making)
  await making
}

/** Draws what is seen first, while whoever started the server opens a browser. */
export async function drawAhead() {
  if (settings.testMode) return
  const shop = demoPeople[0]!
  const covers = productsOf(shop).map((product) => picturesOf(product)[0]!)
  const first = [headOf(shop), ...bannersOf(shop), ...covers.slice(0, 8)]
  await Promise.all(first.map((address) => ensureDemoPicture(address.split('/').at(-1)!)))
}
