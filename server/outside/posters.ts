/*
 * Answers share requests with JPEG posters that carry a QR code or an invitation code, or no code
 * at all for cards. Each route turns its query, and where needed an account or product from the
 * database, into a plain description: a size, perhaps a ground, and a list of pieces with absolute
 * positions. `answerPicture` hands that description to the drawing code and sends the result. The
 * links in the codes are built on the address from `originOf`, so that they lead back to this
 * server.
 */
import { accent } from '@contract/rules/accent'
import { eq } from 'drizzle-orm'
import { Hono, type Context } from 'hono'
import { faceOf } from '@contract/rules/face'
import { codeText, linkKeysOf, ofRecord, shareQuery, shortName } from '@contract/rules/shareLinks'
import type { Connection, Db } from '../db/connection'
import { account } from '../db/schema'
import { goodsFor } from '../domain/storefront/shared'
import { drawPoster, type Piece } from '../media/poster'
import { callerOf, nobody } from '../sessions'
import { settings } from '../settings'
import { placeFor } from './drawing'

const width = 750
const edge = 40
/**
 * 670 wide between the edges; two columns are then 327 each with a gap of 16 between them.
 */
const inner = width - 2 * edge
const gap = 16
const half = (inner - gap) / 2
const codeSize = 208
const ink = { second: '#4e5969', third: '#667080', accent }

/** Of an account. */
interface Face {
  name: string
  head: string
}

interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** The head of a shop, or its first character. */
const headOf = (head: string, name: string, x: number, y: number, size: number): Piece[] => {
  // A radius of half the size makes the square a circle, for the picture as for the coloured
  // ground behind the letter.
  const box = { x, y, width: size, height: size, radius: size / 2 }
  if (head) return [{ picture: head, ...box }]
  const { letter, ground } = faceOf(name)
  const white = { size: size * 0.45, color: '#ffffff', align: 'middle' as const }
  return [
    { fill: ground, ...box },
    { ...white, text: letter, x: x + size / 2, y: y + size * 0.185 },
  ]
}

/** Head, name and a greeting, which end at `belowHead`. */
const begin = (head: string, title: string, greeting: string): Piece[] => [
  ...headOf(head, title, edge, edge, 96),
  { text: title, x: 160, y: edge - 4, size: 34, bold: true, width: 550, lines: 1 },
  { text: greeting, x: 160, y: edge + 46, size: 25, color: ink.second, width: 550, lines: 2 },
]
/**
 * The head ends at 40 + 96 = 136, which leaves 44 free before whatever comes next.
 */
const belowHead = 180

/**
 * Counts row by row from 0. With 2 columns of 327, n = 3 gives column 1 and row 1, so x and y are
 * both 343.
 */
const cell = (n: number, columns: number, size: number): Box => ({
  x: (n % columns) * (size + gap),
  y: Math.floor(n / columns) * (size + gap),
  width: size,
  height: size,
})
const high = { x: 0, y: 0, width: half, height: half * 1.3 }
/**
 * Two of these and one gap are as high as `high`: 204.55 + 16 + 204.55 = 425.1.
 */
const low = { x: half + gap, width: half, height: (half * 1.3 - gap) / 2 }
const third = (inner - 2 * gap) / 3

/** Where a shop's pictures stand, by their number; five are shown as three. */
const grids: Record<number, Box[]> = {
  0: [],
  1: [{ x: 0, y: 0, width: inner, height: inner * 0.8 }],
  2: [high, { ...high, x: half + gap }],
  3: [high, { ...low, y: 0 }, { ...low, y: low.height + gap }],
  4: [0, 1, 2, 3].map((n) => cell(n, 2, half)),
  6: [0, 1, 2, 3, 4, 5].map((n) => cell(n, 3, third)),
}

/** Many chosen categories have a name too long for a code that a phone can read. */
const longestCode = 400

/** A shop, an album or a category, by the fields of its share record. */
function shopPoster(record: Record<string, string>, origin: string) {
  // The record is the request's query, so any field may be absent and the texts have to work
  // without it.
  const { userName = '', head = '', image = '', oneLabel, twoLabel, shareData = '' } = record
  const offers = linkKeysOf(shareData).share === '12'
  const label = twoLabel || oneLabel
  const greeting = offers
    ? '呀呀呀~超多优惠哦，快来逛逛我的“活动区”店铺，众多好品超低价优惠，看上联系我哟~'
    : `${label ? `【${shortName(label, 10)}】` : ''}来逛逛我的店铺，肯定有你收藏的宝贝，看上联系我喔~`
  // Addresses outside /media/ are dropped before the count, because the number of pictures that
  // remain chooses the grid.
  const stored = ofRecord(image).filter((address) => address.startsWith('/media/'))
  const pictures = stored.slice(0, 6)
  // There is no grid for five, which therefore falls to the three boxes of `grids[3]`. No grid has
  // more boxes than there are pictures, and `pictures[n]!` below relies on that.
  const boxes = grids[pictures.length] ?? grids[3]!
  // The lowest box decides where the code begins. One picture is 536 high, so the end is 180 + 536
  // + 32 = 748; without pictures the 0 keeps it at 180.
  const end = belowHead + Math.max(0, ...boxes.map((box) => box.y + box.height + 32))
  const long = codeText(shareData, origin)
  // A link of more than 400 characters loses the value of its name but keeps the empty key. The
  // pattern wants an & before it, so a name that comes first in the query stays.
  const code =
    long.length > longestCode ? codeText(shareData.replace(/&name=[^&]*/, '&name='), origin) : long
  return {
    width,
    height: end + codeSize + edge,
    pieces: [
      ...begin(head, `${shortName(userName, 10)}的${offers ? '活动区' : ''}店铺`, greeting),
      ...boxes.map((box, n) => ({
        ...box,
        x: edge + box.x,
        y: belowHead + box.y,
        picture: pictures[n]!,
        radius: 20,
      })),
      { code, x: width - edge - codeSize, y: end, size: codeSize },
      { text: '长按二维码\n进入我的店铺', x: edge, y: end + 62, size: 30, bold: true },
    ] satisfies Piece[],
  }
}

interface Goods {
  owner: { name: string; head: string }
  pictures: string[]
  /** "" where it isn't everybody's to know. */
  price: string
  name: string
  link: string
}

/** A seller's poster for customers: one product to fall for, and the way to it. */
function goodsPoster({ owner, pictures, price, name, link }: Goods) {
  const [first = '', ...others] = pictures.slice(0, 6)
  // The smaller pictures fill the row exactly: three are 686 / 3 - 16, about 212.7 wide, five are
  // 121.2. A single one takes all 670, and the limit of 220 below keeps it from becoming as high
  // as it is wide.
  const size = others.length ? (inner + gap) / others.length - gap : 0
  const height = Math.min(size, 220)
  const large = { x: edge, y: belowHead, width: inner, height: inner * 1.15, radius: 24 }
  const row = belowHead + large.height + gap
  // Everything below hangs on this line. Without smaller pictures it is 180 + 770.5 + 16 + 20 =
  // 986.5; with a row 220 high it moves down by 236.
  const top = row + (others.length ? height + gap : 0) + 20
  // The name has to stop 32 short of the code, which stands to its right.
  const room = inner - codeSize - 32
  return {
    width,
    height: top + codeSize + 84,
    pieces: [
      ...begin(
        owner.head,
        `${shortName(owner.name, 10)}的店铺。`,
        '亲爱哒，这款非常漂亮喔~收藏就加入购物车吧~',
      ),
      { picture: first, ...large },
      ...others.map((picture, n) => ({
        picture,
        x: edge + n * (size + gap),
        y: row,
        width: size,
        height,
        radius: 16,
      })),
      ...(price
        ? [{ text: `￥${price}`, x: edge - 6, y: top, size: 52, bold: true, color: ink.accent }]
        : []),
      {
        text: name,
        x: edge,
        y: top + (price ? 84 : 4),
        size: 32,
        bold: true,
        width: room,
        lines: price ? 2 : 4,
      },
      { code: link, x: width - edge - codeSize, y: top, size: codeSize },
      {
        text: '长按二维码查看商品',
        x: width - edge - codeSize / 2,
        y: top + codeSize + 6,
        size: 21,
        color: ink.third,
        align: 'middle' as const,
      },
    ] satisfies Piece[],
  }
}

/** The business card of a physical store. */
function storePoster(record: Record<string, string>, origin: string) {
  const { id = '', image = '', shopName = '', shopAddress, phone, wechat } = record
  const facts = [
    { label: '电   话：', text: phone, lines: 1 },
    { label: '微信号：', text: wechat, lines: 1 },
    { label: '地   址：', text: shopAddress, lines: 3 },
  ]
  // Unknown facts go before the rows are numbered, so the rest close up: with no phone, the first
  // row at 584 is the next known fact. The address comes last because its three lines would run
  // into a row below it.
  const known = facts.filter(({ text }) => text)
  const rows = known.flatMap(({ label, text = '', lines }, n): Piece[] => {
    const row = { y: 584 + n * 52, size: 28 }
    return [
      { ...row, text: label, x: edge, color: ink.third },
      { ...row, text, x: 160, width: 300, lines },
    ]
  })
  // The store's id is given both as the thing shared and as `bindId`.
  const code = codeText(shareQuery('store', { id, bindId: id }), origin)
  const middle = { align: 'middle' as const, lines: 1 }
  return {
    width,
    height: 860,
    pieces: [
      { ...middle, text: '这是我的店铺名片，', x: 375, y: 32, size: 32, bold: true },
      { ...middle, text: '长按二维码进入我的店铺逛逛哦~', x: 375, y: 82, size: 32, bold: true },
      { picture: image, x: edge, y: 152, width: inner, height: 340, radius: 20 },
      { text: shopName, x: edge, y: 520, size: 34, bold: true, width: inner, lines: 1 },
      ...rows,
      { code, x: width - edge - codeSize, y: 590, size: codeSize },
      { ...middle, text: '扫码或长按识别二维码', x: 606, y: 804, size: 20, color: ink.third },
    ] satisfies Piece[],
  }
}

/** The own code, to be printed or sent: it leads to the mall front or to the album. */
function codePoster(owner: { name: string; head: string; autograph: string }, link: string) {
  // Half of 976, the axis for all that is centred here. The white circle of 200 lies half above
  // the card, and the head of 176 inside it leaves a ring of 12.
  const middle = { x: 488, align: 'middle' as const, lines: 1 }
  return {
    width: 976,
    height: 1408,
    ground: accent,
    pieces: [
      { fill: '#ffffff', x: 64, y: 232, width: 848, height: 1048, radius: 48 },
      { fill: '#ffffff', x: 388, y: 132, width: 200, height: 200, radius: 100 },
      ...headOf(owner.head, owner.name, 400, 144, 176),
      { ...middle, text: owner.name, y: 352, size: 52, bold: true, width: 740 },
      { ...middle, text: owner.autograph, y: 434, size: 30, color: ink.third, width: 740 },
      { code: link, x: 208, y: 512, size: 560 },
      { ...middle, text: '扫码或长按识别二维码', y: 1120, size: 36, color: ink.second },
      { ...middle, text: 'Velvora', y: 1316, size: 34, bold: true, color: '#ffffff' },
    ] satisfies Piece[],
  }
}

/**
 * Title, text and ground for each kind of call. The keys are also the list of kinds that the
 * sharePartner route accepts, so a new entry can be requested at once and gets the long poster
 * unless `partnerPoster` treats it apart.
 */
const calls = {
  shop: ['0囤货 0发货\n开一间自己的店', '好货源都在这里，分享就能赚佣金', accent],
  earning: ['把喜欢的好物\n变成你的收入', '我来发货做售后，你来分享赚佣金', '#7a4fd0'],
  friend: ['邀请好友\n一起做合伙人', '拥有自己的小店，卖出就有佣金', accent],
  card: ['成为合伙人\n一起赚钱', '拥有自己的小店，卖出就有佣金', accent],
  expertPoster: ['邀请您\n成为达人', '分享好物，卖出就有佣金', '#7a4fd0'],
  expert: ['邀请您\n成为达人', '分享好物，卖出就有佣金', '#7a4fd0'],
  lowerStore: ['邀请您\n加入我们', '总部直供，专享供货价', '#b3470c'],
} as const

/** Calls for partners. The picture of a card has no code: the card itself is the way. */
function partnerPoster(kind: keyof typeof calls, link: string, host?: Face) {
  const [title, text, ground] = calls[kind]
  const middle = { x: 500, align: 'middle' as const, color: '#ffffff', lines: 2 }
  const isCard = kind === 'card' || kind === 'expert'
  // A friend's call says first who that is.
  const from: Piece[] = host
    ? [
        ...headOf(host.head, host.name, 80, 48, 96),
        {
          text: host.name,
          x: 200,
          y: 70,
          size: 40,
          bold: true,
          width: 720,
          color: '#ffffff',
          lines: 1,
        },
      ]
    : []
  // The title's height, from which the rest is measured. A host's head ends at 144, so the title
  // moves from 96 to 168 to clear it.
  const top = isCard ? 196 : 96 + (host ? 72 : 0)
  const words: Piece[] = [
    ...from,
    { ...middle, text: title, y: top, size: 92, bold: true },
    { ...middle, text, y: top + (host ? 258 : 272), size: 40 },
  ]
  if (isCard) return { width: 1000, height: 800, ground, pieces: words }
  if (kind === 'lowerStore') {
    // For this kind `link` is the share data itself, not an address, and the invitation code is
    // read out of it and written as text.
    const code = { text: `邀请码：${linkKeysOf(link).code ?? ''}`, y: 562, size: 52, bold: true }
    const pieces: Piece[] = [
      ...words,
      { fill: '#fff4e8', x: 180, y: 536, width: 640, height: 124, radius: 62 },
      { ...middle, ...code, color: ['#630007', '#ca5500'] },
    ]
    return { width: 1000, height: 750, ground, pieces }
  }
  const own = kind === 'expertPoster' ? '分享好物' : '独立小店'
  // Three labels of 260 with 30 between them run from 80 to 920, which leaves 80 on both sides.
  // Each text is centred at 130 into its label.
  const promises = [own, '一件代发', '佣金到账'].map((promise, n): Piece[] => [
    { fill: '#ffffff', x: 80 + n * 290, y: top + 372, width: 260, height: 84, radius: 42 },
    {
      ...middle,
      text: promise,
      x: 210 + n * 290,
      y: top + 386,
      size: 36,
      bold: true,
      color: ground,
    },
  ])
  return {
    width: 1000,
    height: 1440,
    ground,
    pieces: [
      ...words,
      ...promises.flat(),
      { fill: '#ffffff', x: 180, y: top + 524, width: 640, height: 720, radius: 48 },
      { code: link, x: 240, y: top + 584, size: 520 },
      { ...middle, text: '长按识别二维码，加入我们', y: top + 1140, size: 36, color: ink.second },
    ] satisfies Piece[],
  }
}

/**
 * The picture may be reused for ten minutes, so a changed name or price can take that long to
 * show. `private` keeps it out of shared caches, as a product's poster can depend on who asks.
 */
async function answerPicture(db: Db, c: Context, poster: Parameters<typeof drawPoster>[0]) {
  const picture = await drawPoster(poster, await placeFor(db, c))
  return c.body(new Uint8Array(picture), 200, {
    'Content-Type': 'image/jpeg',
    'Cache-Control': 'private, max-age=600',
  })
}

/**
 * Undefined if no account has the id; callers answer 404 or, for a friend's call, draw the poster
 * without a host.
 */
const ownerOf = async (db: Db, id: string) => {
  const { name, head, autograph } = account
  const [row] = await db.select({ name, head, autograph }).from(account).where(eq(account.id, id))
  return row
}

/** The address under which this server is reached; behind a proxy only the app's page knows its scheme. */
function originOf(c: Context) {
  const { host, origin } = new URL(c.req.url)
  const page = c.req.header('referer') ?? ''
  // The referer counts only if its host is the one requested; otherwise a page elsewhere would put
  // its own address into the code. `canParse` goes first because `new URL` throws on an empty
  // header.
  const known = URL.canParse(page) && new URL(page).host === host
  return settings.publicUrl || (known ? new URL(page).origin : origin)
}

/** Posters of what is shared. They go to anybody, and so tell the public price and no other. */
export const posters = ({ db }: Connection) =>
  new Hono()
    .use('/api/shareApi/*', async (c, next) => {
      const { shareData = '', id = '' } = c.req.query()
      // More doesn't go into a QR code.
      if (shareData.length + id.length > 1500) return c.text('参数有误', 400)
      await next()
    })
    .get('/api/shareApi/shareShopHome', (c) =>
      answerPicture(db, c, shopPoster(c.req.query(), originOf(c))),
    )
    .get('/api/shareApi/sharePartner', async (c) => {
      const { kind = '', shareData = '' } = c.req.query()
      // `hasOwn` and not `in`, which would also accept inherited names such as "toString" that
      // have no texts.
      if (!Object.hasOwn(calls, kind)) return c.text('参数有误', 400)
      const link = kind === 'lowerStore' ? shareData : codeText(shareData, originOf(c))
      // A friend's call names its sender, whose id is taken from the shared link.
      const host = kind === 'friend' ? await ownerOf(db, linkKeysOf(shareData).id ?? '') : undefined
      return answerPicture(db, c, partnerPoster(kind as keyof typeof calls, link, host))
    })
    .get('/api/shareApi/shareStore', (c) =>
      answerPicture(db, c, storePoster(c.req.query(), originOf(c))),
    )
    .get('/api/shareApi/shareProduct', async (c) => {
      const { userId = '', productId = '' } = c.req.query()
      // What isn't for everybody is drawn for its owner alone, who is trusted with whom to send it.
      const viewer = await callerOf(db, c.req.header('token') ?? '').catch(() => nobody)
      // Asked first as nobody, which shows whether the product is open to everybody. The caller's
      // own view is fetched only if it isn't.
      const [open] = await goodsFor(db, nobody, [productId])
      const [own] = open ? [] : await goodsFor(db, viewer, [productId])
      const goods =
        open ?? (own?.ownerId === (own?.isMall ? viewer.shopId : viewer.userId) ? own : undefined)
      // A product is sold by whoever shares it; a post stays its owner's.
      const sellerId = goods?.isMall ? userId : (goods?.ownerId ?? '')
      // For missing goods the seller's id is empty or the given `userId`, so both are checked
      // together below. A shared mall product also needs an existing account behind `userId`.
      const owner = await ownerOf(db, sellerId)
      if (!goods || !owner) return c.text('商品已下架', 404)
      const { pictures, name, text, isMall } = goods
      const query = shareQuery(isMall ? 'product' : 'post', { id: productId, bindId: sellerId })
      const link = codeText(query, originOf(c))
      // The price comes from the public view alone. Goods drawn for their owner get "", and the
      // poster then leaves the price out and gives the name four lines in place of two.
      const told = { pictures, name: name || text, price: open?.price ?? '', link }
      return answerPicture(db, c, goodsPoster({ owner, ...told }))
    })
    .get('/api/shareApi/shopCode', async (c) => {
      const { userId = '', of } = c.req.query()
      const owner = await ownerOf(db, userId)
      if (!owner) return c.text('店铺不存在', 404)
      // Any value of `of` other than "album" leads to the mall front.
      const query = shareQuery(of === 'album' ? 'album' : 'front', { id: userId, bindId: userId })
      return answerPicture(db, c, codePoster(owner, codeText(query, originOf(c))))
    })
