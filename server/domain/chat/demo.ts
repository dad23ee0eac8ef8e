import { chatTextOf, messageTypes } from '@contract/rules/chat'
import { chat, chatMember, message, team } from '../../db/schema'
import type { DemoStep } from '../../demo/world'
import { newId } from '../../ids'

const owner = '林夕女装'

interface DemoChat {
  /** Of a group chat; a talk of two has none. */
  name?: string
  notice?: string
  others: string[]
  /** How long ago the last line was said. */
  days: number
  lines: [who: string, text: string][]
  /** So many of them the owner hasn't read. */
  unread: number
}

const chats: DemoChat[] = [
  {
    name: '林夕新款抢先看',
    notice: '每周三、周六晚八点上新，老客户满三件包邮。',
    others: ['苏苏爱逛街', '小满优选', '阿May穿搭日记', '青禾童装'],
    days: 0.02,
    lines: [
      ['', '苏苏爱逛街、小满优选、阿May穿搭日记、青禾童装加入了群聊'],
      [owner, '今晚八点上新，羊毛大衣先到先得[爱心]'],
      ['苏苏爱逛街', '驼色还有M码吗？'],
      [owner, '有的，给你留一件'],
      ['阿May穿搭日记', '我要两件，晚上拍视频用[看好你]'],
    ],
    unread: 1,
  },
  {
    others: ['苏苏爱逛街'],
    days: 0.05,
    lines: [
      ['苏苏爱逛街', '在吗？上次那件针织衫会起球吗'],
      [owner, '不会的，羊毛含量高，反面洗就好[微笑]'],
      ['苏苏爱逛街', '那我再拿一件黑色的'],
    ],
    unread: 1,
  },
  {
    others: ['小满优选'],
    days: 1.3,
    lines: [
      ['小满优选', '老板，这批货什么时候能发？客人在催了'],
      [owner, '今天下午发，单号晚点给你'],
      ['小满优选', '好的，辛苦了'],
    ],
    unread: 0,
  },
]

export const seed: DemoStep = async (db, { idOf, daysAgo }) => {
  for (const { name, notice = '', others, days, lines, unread } of chats) {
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
        ...{ chatId: id, userId, joinTime: timeOf(0) },
        role: name && n === 0 ? ('2' as const) : ('0' as const),
        readPlace: place - (n === 0 ? unread : 0),
        ...(!name && { lastPlace: place, lastTime: timeOf(place) }),
      })),
    )
    await db.insert(message).values(
      lines.map(([who, text], n) => ({
        ...{ chatId: id, place: n + 1, key: `demo${n}`, time: timeOf(n + 1) },
        senderId: who && idOf(who),
        type: who ? messageTypes.text : messageTypes.notice,
        body: who ? chatTextOf(text, '') : text,
      })),
    )
  }
}
