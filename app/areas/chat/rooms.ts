import type { ChatType } from '@contract/rules/chat'

/** The differences between rooms; everything else is the same in all of them. */
export interface RoomKind {
  chatType: ChatType
  /** The messages above which the sender's name stands. */
  names: 'all' | 'others' | 'none'
  /** The tools of the composer besides text. */
  offers: { emoji: boolean; voice: boolean; video: boolean; throws: boolean }
  /** The most pictures that may be chosen at once. */
  pictures: number
  /** A long press on a head begins a mention, one on a text copies it. */
  longPress: boolean
  placeholder: string
  /** The words for somebody who sends nothing. */
  ifEmpty?: string
  /** A tap on a picture leads through all pictures of the room. */
  leafs?: boolean
}

const everything = { emoji: true, voice: true, video: true, throws: true }
const common = { offers: everything, pictures: 9, longPress: true, placeholder: '' }

export const roomKinds = {
  /** `pages/chat/safegroupchat` */
  group: { ...common, chatType: 'group', names: 'all' },
  /** `pages/chat/groupchat` */
  talk: { ...common, chatType: 'private', names: 'others' },
  /** `pages/chat/groupchats` */
  contact: { ...common, chatType: 'private', names: 'others' },
  /** `pages/team/teamChat` */
  team: {
    ...common,
    chatType: 'team',
    names: 'all',
    offers: { ...everything, throws: false },
    longPress: false,
  },
  /** `pages/chat/chat` */
  simple: {
    chatType: 'private',
    names: 'none',
    offers: { emoji: false, voice: false, video: false, throws: false },
    pictures: 1,
    longPress: false,
    placeholder: '跟TA说点什么呢',
    ifEmpty: '请输入聊天内容',
    leafs: true,
  },
} satisfies Record<string, RoomKind>
