import { accent } from '@contract/rules/accent'
import type { AllocationOrder } from '@contract/families/demandGoodsOrderApi'
import { allocationKinds } from '@contract/rules/allocation'
import { wordOf } from '@contract/rules/steps'
import { replyCodes } from '@contract/reply'
import { goodsWords } from './words'
import { newKey, sendMessage } from '@/areas/chat/outbox'
import { newSheet, readPicture, sheetWidth } from '@/areas/sharing/sheet'
import { storage } from '@/platform/storage'
import { onConnected, openSocket } from '@/server/socket'
import { uploadToStorage } from '@/server/upload'
import { store } from '@/session/store'

/** A post as its card in the group tells it. Phones keep it with the codes of the wire until it was sent. */
interface AllocationCard extends Pick<
  AllocationOrder,
  | 'teamId'
  | 'type'
  | 'proCode'
  | 'color'
  | 'size'
  | 'num'
  | 'remark'
  | 'skuPrice'
  | 'freight'
  | 'orderPrice'
> {
  demandGoodsOrderId: string
  /** The first picture; "" for none. */
  proimg: string
  time: string
  /** The publisher's name, phone and address. */
  kdname: string
  kdphone: string
  kdaddress: string
}

const grounds = { demand: accent, supply: '#138a53' }
const greetings = {
  demand: '求货啦~大家看一下有的话给我哦~',
  supply: '供货啦~大家看一下有没有需要的~',
}

/** The card is laid out 600 units wide and 700 high. */
const unit = sheetWidth / 600
const grey = '#667080'

/** A long text is cut to `kept` characters. */
export const cut = (text: string, most: number, kept: number) =>
  [...text].length > most ? `${[...text].slice(0, kept).join('')}...` : text

/** The picture that members see in their group; a tap on it opens the post. */
async function paint(card: AllocationCard) {
  const { name = '', head = '' } = store.shopInfo.name ? store.shopInfo : store.userInfo
  const [face, product, logo] = await Promise.all([
    readPicture(head, 100 * unit),
    readPicture(card.proimg, 200 * unit),
    readPicture('/icons/192.png', 30 * unit),
  ])
  if (!product) return undefined
  const sheet = newSheet()
  /** Texts stand on their base line. */
  const write = (
    text: string,
    x: number,
    base: number,
    size: number,
    colour = '#1d2129',
    weight = 400,
  ) =>
    sheet.text([text], x * unit, (base - 1.12 * size) * unit, { size: size * unit, colour, weight })
  /** The size in which a text of any length ends before the edge. */
  const sizeWithin = (room: number, text: string, size: number, weight = 400) =>
    Math.min(size, (size * room * unit) / sheet.widthOf(text, { size: size * unit, weight }))
  const box = (x: number, y: number, width: number, height = width) => ({
    x: x * unit,
    y: y * unit,
    width: width * unit,
    height: height * unit,
  })
  const rule = (y: number) => sheet.ground(box(0, y, 600, 2), '#ebebeb')
  const kind = wordOf(allocationKinds, card.type)!
  const words = goodsWords[kind]

  sheet.ground(box(200, 8, 60), grounds[kind], 30 * unit)
  write(words.mark, 214, 50, 32, '#fff', 700)
  write(words.noun, 270, 50, 32, '#1d2129', 700)
  sheet.picture(logo, box(470, 24, 30), 6 * unit)
  write('Velvora', 506, 45, 18, grey, 700)
  rule(76)
  sheet.picture(face, box(20, 100, 100), 50 * unit)
  write(cut(name, 13, 10), 140, 160, 32)
  write(greetings[kind], 20, 250, 24, '#4e5969')

  sheet.picture(product, box(20, 280, 200), 8 * unit)
  write(cut(card.proCode, 6, 5), 240, 310, 30)
  write(card.time, 440, 308, 15, grey)
  const facts = [
    ['颜色：', card.color],
    ['尺码：', card.size],
    ['数量：', card.num],
  ] as const
  facts.forEach(([label, value], at) => {
    const base = 350 + 40 * at
    write(label, 240, base, 25)
    const room = (at === 2 ? 90 : 270) * unit
    const letters = { size: 25 * unit, colour: grey }
    sheet.text(sheet.linesOf(value, room, letters, 1), 308 * unit, (base - 28) * unit, letters)
  })
  const price = `${words.mark}货价:￥${card.skuPrice}`
  write(price, 400, 430, sizeWithin(184, price, 25))
  write('总金额:￥', 240, 480, 25, accent)
  const total = sizeWithin(238, card.orderPrice, 30, 700)
  write(card.orderPrice, 346, 480, total, accent, 700)
  write(`(包含运费￥${card.freight})`, 240, 505, 15, grey)
  rule(520)
  write(`备注：${cut(card.remark.replaceAll(/\s+/g, ' '), 20, 15)}`, 20, 560, 25, '#4e5969')
  rule(580)
  write(cut(card.kdname, 5, 4), 20, 620, 25, '#4e5969')
  write(`${[...card.kdphone].slice(0, 7).join('')}...`, 150, 620, 25, '#4e5969')
  write(`${[...card.kdaddress].slice(0, 6).join('')}...`, 20, 650, 25, '#4e5969')
  write('点击我的卡片进入查看', 185, 685, 25, '#4e5969')
  return sheet.finish(700 * unit)
}

type Waiting = AllocationCard & { owner: string }
const name = 'goodsCards'
/** By the keys of the messages that they become: two tabs may both send one. */
const waiting = () => Object.entries(storage.get<Record<string, Waiting>>(name) ?? {})

/** False: there was no connection, and the card waits for the next one. */
async function send(key: string, { owner: _, teamId, demandGoodsOrderId, ...card }: Waiting) {
  const picture = await paint({ ...card, teamId, demandGoodsOrderId })
  if (!picture) return navigator.onLine
  const local = URL.createObjectURL(picture)
  const { code, data } = await uploadToStorage('/chat/upload/uploadFile', local)
  URL.revokeObjectURL(local)
  if (!code) return false
  if (code !== replyCodes.done || !data?.uploadFilePath) return true
  // From here on the card waits among the messages.
  void sendMessage({
    key,
    chatType: 'group',
    chatObjectId: teamId,
    sendUserId: store.userInfo.userId,
    messageType: 'card',
    message: data.uploadFilePath,
    sendUserName: store.userInfo.name ?? '',
    sendUserHead: store.userInfo.head ?? '',
    demandGoodsOrderId,
    duration: '',
  })
  return true
}

let running = false
async function work() {
  if (running) return
  running = true
  try {
    for (;;) {
      const next = waiting().find(([, { owner }]) => owner === store.userInfo.userId)
      if (!next || !(await send(...next))) break
      storage.setIn(name, next[0], undefined)
    }
  } finally {
    running = false
  }
}
onConnected(work)
if (waiting().length) void work()

/** Tells the group of a new post, also when the screen where it was written is gone. */
export function announce(card: AllocationCard) {
  // Without a picture there is no card.
  if (!card.proimg) return
  storage.setIn(name, newKey(), { ...card, owner: store.userInfo.userId })
  openSocket()
  void work()
}
