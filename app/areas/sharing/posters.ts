import { ink, newSheet, readPicture, readPictures, sheetWidth, type Box } from './sheet'
import { shortName } from './useShopPoster'

const edge = 20
const inner = sheetWidth - 2 * edge
const gap = 8
const half = (inner - gap) / 2

interface Shop {
  name: string
  head: string
}

/** Head, name and a greeting; answers where they end. */
async function begin({ name, head }: Shop, title: string, greeting: string) {
  const sheet = newSheet()
  const size = 48
  const x = edge + size + 12
  const width = sheetWidth - edge - x
  sheet.head(await readPicture(head, size), name, { x: edge, y: edge }, size)
  const letters = { size: 17, weight: 600 }
  const small = { size: 12.5, colour: ink.second }
  const top = sheet.text(sheet.linesOf(title, width, letters, 1), x, edge, letters)
  const end = sheet.text(sheet.linesOf(greeting, width, small, 2), x, top + 2, small)
  return { sheet, top: Math.max(end, edge + size) + 14 }
}

export interface ProductPoster {
  shop: Shop
  name: string
  code: string
  /** "" where it isn't everybody's to know. */
  price: string
  pictures: string[]
  /** The text of its QR code. */
  link: string
}

/** What a seller sends to a customer: one product to fall for, and the way to it. */
export async function productPoster({ shop, name, code, price, pictures, link }: ProductPoster) {
  const reading = Promise.all(
    pictures.slice(0, 6).map((one, n) => readPicture(one, n ? half : inner)),
  )
  const greeting = '亲爱哒，这款非常漂亮喔~收藏就加入购物车吧~'
  const begun = await begin(shop, `${shortName(shop.name, 10)}的店铺。`, greeting)
  const { sheet } = begun
  let { top } = begun

  const [first, ...others] = (await reading).filter((one) => !!one)
  if (first && others.length === 1) {
    const box = { x: edge, y: top, width: half, height: half * 1.3 }
    sheet.picture(first, box, 12)
    sheet.picture(others[0], { ...box, x: edge + half + gap }, 12)
    top += box.height + gap
  } else if (first) {
    const ratio = Math.min(1.25, Math.max(0.75, first.naturalHeight / first.naturalWidth))
    sheet.picture(first, { x: edge, y: top, width: inner, height: inner * ratio }, 12)
    top += inner * ratio + gap
    const width = (inner + gap) / others.length - gap
    const height = Math.min(width, 110)
    others.forEach((picture, n) =>
      sheet.picture(picture, { x: edge + n * (width + gap), y: top, width, height }, 8),
    )
    if (others.length) top += height + gap
  }
  top += 10

  const codeSize = 104
  const codeAt = { x: sheetWidth - edge - codeSize, y: top }
  const width = inner - codeSize - 16
  const hint = { size: 10.5, colour: ink.third }
  sheet.code(link, codeAt, codeSize)
  const under = codeAt.x + codeSize / 2
  const codeEnd = sheet.text(['长按二维码查看商品'], under, top + codeSize + 2, hint, 'center')

  let y = top + 2
  if (price) {
    const digits = { size: 30, weight: 700, colour: ink.accent }
    const room = width - 18
    const size = Math.min(30, (30 * room) / sheet.widthOf(price, digits))
    sheet.text(['￥'], edge - 2, y + size * 1.45 - 27, { ...digits, size: 16 })
    y = sheet.text([price], edge + 15, y, { ...digits, size }) + 4
  }
  const letters = { size: 16, weight: 600 }
  y = sheet.text(sheet.linesOf(name, width, letters, price ? 2 : 3), edge, y, letters)
  const small = { size: 12, colour: ink.third }
  if (code) y = sheet.text(sheet.linesOf(`货号：${code}`, width, small, 1), edge, y + 4, small)
  return sheet.finish(Math.max(y, codeEnd) + edge - 4)
}

const wide = { x: 0, y: 0, width: inner, height: inner * 0.8 }
const third = (inner - 2 * gap) / 3
const cell = (n: number, columns: number, size: number): Box => ({
  x: (n % columns) * (size + gap),
  y: Math.floor(n / columns) * (size + gap),
  width: size,
  height: size,
})
const high = { x: 0, y: 0, width: half, height: half * 1.3 }
const low = { x: half + gap, width: half, height: (half * 1.3 - gap) / 2 }

/** Where a shop's pictures stand, by their number; five are shown as three. */
const grids: Record<number, Box[]> = {
  1: [wide],
  2: [high, { ...high, x: half + gap }],
  3: [high, { ...low, y: 0 }, { ...low, y: low.height + gap }],
  4: [0, 1, 2, 3].map((n) => cell(n, 2, half)),
  6: [0, 1, 2, 3, 4, 5].map((n) => cell(n, 3, third)),
}

export interface ShopPoster {
  shop: Shop
  title: string
  greeting: string
  pictures: string[]
  link: string
}

export async function shopPoster({ shop, title, greeting, pictures, link }: ShopPoster) {
  const reading = readPictures(pictures.slice(0, 6), pictures.length > 1 ? half : inner)
  const { sheet, top } = await begin(shop, title, greeting)
  const shown = await reading
  const boxes = grids[shown.length] ?? (shown.length ? grids[3]! : [])
  for (const [n, box] of boxes.entries())
    sheet.picture(shown[n], { ...box, x: edge + box.x, y: top + box.y }, 10)
  const end = top + Math.max(0, ...boxes.map((box) => box.y + box.height + 16))

  const size = 104
  sheet.code(link, { x: sheetWidth - edge - size, y: end }, size)
  const letters = { size: 15, weight: 600 }
  const lines = sheet.linesOf('长按二维码进入我的店铺', inner - size - 16, letters)
  const high = letters.size * 1.45 * lines.length
  sheet.text(lines, edge, end + (size - high) / 2, letters)
  return sheet.finish(end + size + edge - 4)
}

const codeOnPicture = 76

/** The picture with the product's QR code in its lower left corner. */
export async function stampedPicture(address: string, link: string) {
  const picture = await readPicture(address)
  if (!picture) return undefined
  const sheet = newSheet()
  const height = (sheetWidth * picture.naturalHeight) / picture.naturalWidth
  sheet.picture(picture, { x: 0, y: 0, width: sheetWidth, height })
  const corner = { x: 10, y: height - codeOnPicture - 10 }
  const ground = { ...corner, width: codeOnPicture, height: codeOnPicture }
  sheet.ground(ground, '#fff', 6)
  sheet.code(link, corner, codeOnPicture, 2)
  return sheet.finish(height)
}

export interface SpecCard {
  picture: string
  link: string
  /** Label and text of each line below the picture. */
  lines: [label: string, text: string][]
}

/** One picture with its QR code, and below it what a customer needs to order. */
export async function specCard({ picture: address, link, lines }: SpecCard) {
  const picture = await readPicture(address)
  const sheet = newSheet()
  const ratio = picture ? picture.naturalHeight / picture.naturalWidth : 0.6
  const height = sheetWidth * ratio
  sheet.picture(picture, { x: 0, y: 0, width: sheetWidth, height })
  const label = { size: 11, colour: ink.first }
  const ground = { x: 10, width: codeOnPicture, height: codeOnPicture + 16 }
  const y = height - ground.height - 10
  sheet.ground({ ...ground, y }, '#fff', 6)
  sheet.code(link, { x: 10, y }, codeOnPicture, 2)
  sheet.text(['扫码下单'], 10 + codeOnPicture / 2, y + codeOnPicture - 3, label, 'center')

  const letters = { size: 15 }
  const names = { ...letters, colour: ink.third }
  const start = 16 + Math.min(96, Math.max(...lines.map(([one]) => sheet.widthOf(one, names))))
  let top = height + 12
  for (const [name, text] of lines) {
    sheet.text(sheet.linesOf(name, 96, names, 1), 16, top, names)
    const written = sheet.linesOf(text, sheetWidth - start - 16, letters)
    top = sheet.text(written.length ? written : [''], start, top, letters) + 4
  }
  return sheet.finish(top + 10)
}
