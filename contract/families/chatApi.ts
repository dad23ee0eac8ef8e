import { flag, id, ids, int, me, oneOf, optional, paging, picture, pictures, text } from '../fields'
import { answers, get, post } from '../operation'

/** A message of any room. Live frames carry the same fields, the sender's as `sendUser…`. */
export interface ChatMessage {
  /** The message's place in the conversation: "1", "2", "3" … without a gap, the same on every phone. */
  id: string
  /** The name that the sender's phone gave it. */
  key: string
  sendUserId: string
  name: string
  head: string
  /** One of `messageTypes` in `contract/rules/chat.ts`. */
  messageType: number
  message: string
  /** The length of a voice message, "00:07". */
  duration: string
  /** The allocation post that a goods card shows. */
  demandGoodsOrderId: string
  createTime: string
}

/** A conversation of two, as one of them sees it. */
export interface ChatObject {
  chatObjectId: string
  needContactUserId: string
  needContactName: string
  needContactHead: string
  /** The name under which the caller writes: staff do it as their company. */
  userId: string
  userName: string
  userHead: string
  /** The newest, the oldest of them first. */
  list: ChatMessage[]
}

export interface ChatConversation {
  chatObjectId: string
  needContactId: string
  head: string
  username: string
  /** Staff speak there for their company. */
  asCompany: boolean
  time: string
  lastType: number
  lastText: string
  readNum: number
}

export interface MassMessageRecord {
  historyId: string
  message: string
  imageList: string[]
  /** In milliseconds. */
  time: number
}

const chatRooms = {
  /**
   * Opens a conversation that stands in a list, or the one with somebody, and begins that when there is none.
   * `asShop`: the one that they have with the shop for which the user sells.
   */
  doGetChatObject: post(
    {
      userId: me,
      chatObjectId: optional(id),
      needContactId: optional(id),
      asShop: optional(flag),
    },
    answers<ChatObject>(),
  ),
  /**
   * Messages of any conversation, oldest first: the page before one of them, or what came after it
   * while a phone had no connection.
   */
  doGetChatMessages: get(
    {
      userId: me,
      chatObjectId: id,
      before: optional(int()),
      after: optional(int()),
      limit: optional(int(1, 200)),
    },
    answers<{ list: ChatMessage[] }>(),
  ),
}

/** "2": those that began with a message to many. */
const listed = optional(oneOf('2'))

const inbox = {
  doGetMessageList: get(
    { userId: me, type: listed, ...paging },
    answers<{ list: ChatConversation[] }>(),
  ),
  /** Takes a conversation off the list until the next message. */
  deletedMessage: post({ userId: me, chatObjectId: id, type: listed }),
  complaint: post(
    { userId: me, needContactId: id, chatObjectId: id, text: text(300), image: picture() },
    undefined,
    { once: true },
  ),
}

const massMessages = {
  groupSendMessage: post(
    { userId: me, message: text(1000), images: pictures(9), friendIds: ids(10_000) },
    undefined,
    { once: true },
  ),
  doGetGroupMessageList: get({ userId: me, ...paging }, answers<{ list: MassMessageRecord[] }>()),
  deleteHistoryGroupMessage: post({ userId: me, historyIds: ids() }),
}

export const chatApi = { ...chatRooms, ...inbox, ...massMessages }
