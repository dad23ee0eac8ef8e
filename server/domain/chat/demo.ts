import { chatTextOf, messageTypes } from '@contract/rules/chat'
import { groupRoles } from '@contract/rules/group'
import { chat, chatMember, message, team } from '../../db/schema'
import { at } from '../../clock'
import { filmOf, pictureCalled, picturesOf } from '../../demo/gallery'
import { callerFor, type DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { applyToGroups } from './applications'
import { sendToMany } from './mass'

const seller = '林夕女装'

interface DemoChat {
  /** The seller of most of it, where nobody is named. */
  owner?: string
  /** Group chats have one, a talk of two doesn't. */
  name?: string
  notice?: string
  others: string[]
  /** The age of the last line. */
  days: number
  /** A text, or the address of a picture or a film. */
  lines: [who: string, said: string][]
  /** The number of lines that the owner hasn't read. */
  unread: number
}

const chats: DemoChat[] = [
  {
    name: '林夕新款抢先看',
    notice: '每周二、周五晚八点上新，老客户满三件包邮。',
    others: ['苏苏爱逛街', '小满优选', '阿May穿搭日记', '青禾童装'],
    days: 0.02,
    lines: [
      ['', '苏苏爱逛街、小满优选、阿May穿搭日记、青禾童装加入了群聊'],
      [seller, '今晚八点上新，羊毛大衣先到先得[爱心]'],
      [seller, filmOf('coat')],
      ['苏苏爱逛街', '驼色还有M码吗？'],
      [seller, pictureCalled('chat-coat')],
      [seller, '有的，给你留一件'],
      ['小满优选', pictureCalled('chat-parcel2')],
      ['小满优选', '上次的两件到了，客人很喜欢'],
      ['阿May穿搭日记', '我要两件，晚上拍视频用[看好你]'],
    ],
    unread: 1,
  },
  {
    others: ['苏苏爱逛街'],
    days: 0.05,
    lines: [
      ['苏苏爱逛街', '在吗？上次那件针织衫会起球吗'],
      [seller, '不会的，羊毛含量高，反面洗就好[微笑]'],
      ['苏苏爱逛街', '胸围多少呀，怕穿不下'],
      [seller, pictureCalled('chat-cardigan')],
      [seller, '平铺量的，你穿M正好'],
      ['苏苏爱逛街', '那我再拿一件黑色的'],
    ],
    unread: 1,
  },
  {
    others: ['小满优选'],
    days: 1.3,
    lines: [
      ['小满优选', '老板，这批货什么时候能发？客人在催了'],
      [seller, pictureCalled('chat-parcels')],
      [seller, '都打包好了，今天下午发，单号晚点给你'],
      ['小满优选', '好的，辛苦了'],
    ],
    unread: 0,
  },
  {
    others: ['老周皮具'],
    days: 1.7,
    lines: [
      [seller, '周老板，那只通勤包我自己留一个'],
      ['老周皮具', pictureCalled('chat-bag')],
      ['老周皮具', '好嘞，今天就寄，配了防尘袋[微笑]'],
      [seller, '谢谢周老板'],
    ],
    unread: 0,
  },
  {
    owner: '小满优选',
    others: ['苏苏爱逛街'],
    days: 0.1,
    lines: [
      ['苏苏爱逛街', pictureCalled('chat-parcel1')],
      ['苏苏爱逛街', '小满姐，收到了，可是尺码拍小了，能换大一码吗？'],
      ['小满优选', '可以的，你先申请退货，我让仓库留一件M'],
      ['苏苏爱逛街', '已经申请啦'],
    ],
    unread: 1,
  },
  {
    owner: '阿May穿搭日记',
    others: ['步步鞋仓'],
    days: 0.6,
    lines: [
      ['阿May穿搭日记', '老板，下周想拍一期小白鞋，能寄两双样品吗？'],
      ['步步鞋仓', '没问题，36码对吧？'],
      ['阿May穿搭日记', '对，36[看好你]'],
      ['步步鞋仓', pictureCalled('chat-shoes')],
      ['步步鞋仓', '装好了，明天到'],
    ],
    unread: 0,
  },
  {
    name: '云裳门店补货群',
    owner: '云裳服饰总部',
    notice: '每天下午四点前报补货，当天发出。',
    others: ['云裳小雅', '云裳服饰杭州武林店'],
    days: 0.08,
    lines: [
      ['', '云裳小雅、云裳服饰杭州武林店加入了群聊'],
      ['云裳服饰总部', pictureCalled('chat-trench')],
      ['云裳服饰总部', '秋款风衣到仓了，各店报一下数量'],
      ['云裳服饰杭州武林店', '武林店要卡其色S、M各五件'],
      ['云裳服饰杭州武林店', pictureCalled('chat-shirts')],
      ['云裳服饰杭州武林店', '衬衫还够卖，先不补'],
      ['云裳小雅', '收到，今天下午和针织衫一起发'],
    ],
    unread: 2,
  },
  {
    owner: '云裳服饰总部',
    others: ['顾先生'],
    days: 0.3,
    lines: [
      ['顾先生', '你好，公司年会想订二十套，有优惠吗？'],
      ['云裳服饰总部', '有的，二十件以上按老客户价，我让小雅联系您'],
      ['顾先生', '好，尺码表我晚上发过来'],
    ],
    unread: 1,
  },
]

function messageOf(said: string) {
  if (!said.startsWith('/media/')) return { type: messageTypes.text, body: chatTextOf(said, '') }
  return { type: said.endsWith('.mp4') ? messageTypes.video : messageTypes.picture, body: said }
}

/** The news of a week ago, sent to all who buy wholesale. */
const sendNews: DemoStep = async (db, world) => {
  const caller = await callerFor(db, world, seller)
  const coat = world.products.find(({ owner }) => owner === seller)!
  const news = {
    text: '冬款大衣到齐了，批发客户十件起包邮，要货的老板直接回复我。',
    images: picturesOf(coat).slice(0, 1),
    userIds: ['青禾童装', '云裳服饰杭州武林店', '阿May穿搭日记'].map(world.idOf),
  }
  await sendToMany({ db, caller, later: () => {} }, news)
}

export const seed: DemoStep = async (db, world) => {
  const { idOf, daysAgo } = world
  await at(daysAgo(6), () => sendNews(db, world))
  const guest = await callerFor(db, world, '顾先生')
  const wish = '给太太买过两次大衣，想第一时间看到新款'
  await at(daysAgo(0.1), () => applyToGroups(db, guest, idOf(seller), wish))
  for (const { name, owner = seller, notice = '', others, days, lines, unread } of chats) {
    const id = newId()
    const ids = [owner, ...others].map(idOf)
    const kind = name ? 'group' : 'private'
    const pair = name ? null : [...ids].sort().join(':')
    const place = lines.length
    const timeOf = (line: number) => daysAgo(days + (place - line) / 500)
    await db.insert(chat).values({ id, kind, pair, lastPlace: place })
    if (name)
      await db.insert(team).values({ id, ownerId: ids[0]!, name, notice, createTime: timeOf(0) })
    await db.insert(chatMember).values(
      ids.map((userId, n) => ({
        chatId: id,
        userId,
        joinTime: timeOf(0),
        role: name && n === 0 ? groupRoles.owner : groupRoles.member,
        readPlace: place - (n === 0 ? unread : 0),
        ...(!name && { lastPlace: place, lastTime: timeOf(place) }),
      })),
    )
    await db.insert(message).values(
      lines.map(([who, said], n) => ({
        chatId: id,
        place: n + 1,
        key: `demo${n}`,
        time: timeOf(n + 1),
        senderId: who && idOf(who),
        ...(who ? messageOf(said) : { type: messageTypes.notice, body: said }),
      })),
    )
  }
}
