/** How the rooms differ; everything else is the same in all of them. */
export interface RoomKind {
  /** As it travels: 1 two people, 2 a group chat, 3 a team. */
  chatType: 1 | 2 | 3
  /** Above whose messages the sender's name stands. */
  names: 'all' | 'others' | 'none'
  /** What the composer offers besides text. */
  offers: { emoji: boolean; voice: boolean; video: boolean; throws: boolean }
  /** How many pictures may be chosen at once. */
  pictures: number
  /** A long press on a head begins a mention, one on a text copies it. */
  longPress: boolean
  placeholder: string
  /** Said to whoever sends nothing. */
  ifEmpty?: string
  /** A tap on a picture leads through all pictures of the room. */
  leafs?: boolean
}

const everything = { emoji: true, voice: true, video: true, throws: true }
const common = { offers: everything, pictures: 9, longPress: true, placeholder: '' }

export const roomKinds = {
  /** `pages/chat/safegroupchat` */
  group: { ...common, chatType: 2, names: 'all' },
  /** `pages/chat/groupchat` */
  talk: { ...common, chatType: 1, names: 'all' },
  /** `pages/chat/groupchats` */
  contact: { ...common, chatType: 1, names: 'others' },
  /** `pages/team/teamChat` */
  team: {
    ...common,
    chatType: 3,
    names: 'all',
    offers: { ...everything, throws: false },
    longPress: false,
  },
  /** `pages/chat/chat` */
  simple: {
    chatType: 1,
    names: 'none',
    offers: { emoji: false, voice: false, video: false, throws: false },
    pictures: 1,
    longPress: false,
    placeholder: '跟TA说点什么呢',
    ifEmpty: '请输入聊天内容',
    leafs: true,
  },
} satisfies Record<string, RoomKind>
