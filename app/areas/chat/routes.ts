/*
 * Maps the page paths of the chat area to their screens, with the query that each path accepts and
 * the frame around it: title, shape and buttons. A query value passes through the reader named
 * beside its key, such as `text` or `word`, and `maybe` marks those that may be absent. Screens
 * are imported inside functions, so their code is loaded when a route is opened and not with this
 * table. Some rows also declare the type of the answer that their screen gives.
 */
import type { MassMessageRecord } from '@contract/families/chatApi'
import { messageTypes } from '@contract/rules/chat'
import { noticeKinds } from '@contract/rules/notices'
import type { ForwardItem } from './forward'
import type { Notice } from './reads'
import type { Recipient } from './recipient'
import {
  answers,
  maybe,
  number,
  recordInWords,
  shown,
  text,
  word,
  yesNo,
  type Kind,
  type RouteRow,
} from '@/shell/rows'

/**
 * Reads one forwarded item, with its `type` turned into a word by the same table that `messageOf`
 * uses for messages.
 */
const item = recordInWords<ForwardItem>({ type: messageTypes })
/**
 * Anything but an array gives undefined; an empty array stays an empty list.
 */
const items: Kind<ForwardItem[]> = (value) =>
  Array.isArray(value) ? value.map((one) => item(one)!) : undefined

/** A talk out of a list, or the one with somebody: `asShop` for the shop for which the user sells. */
const talk = { talk: maybe(text), id: maybe(text), asShop: maybe(yesNo) }

/**
 * `satisfies` checks each row against `RouteRow` but keeps the exact paths and query types, which
 * an annotation as a Record would widen to plain strings and general rows.
 */
export const chatRoutes = {
  'pages/chat/chatList': {
    screen: () => import('./screens/MessageCentre.vue'),
    title: '消息',
    shape: 'people',
    notice: 1,
  },
  'pages/chat/chooseFans': {
    // `types` and `editId` may both be missing, so the screen has to cope with being opened
    // without either.
    screen: () => import('./screens/FanChooser.vue'),
    query: { types: maybe(word({ newGroup: 1 })), editId: maybe(text) },
    title: '选择粉丝',
    shape: 'people',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/chat/grouplist': {
    screen: () => import('./screens/GroupChats.vue'),
    title: '聊天室',
    shape: 'people',
    notice: 3,
    buttons: [{ text: '发起群聊' }],
  },
  'pages/chat/grouplists': {
    screen: () => import('./screens/SellerGroups.vue'),
    query: { id: text },
    title: '聊天室',
    shape: 'people',
  },
  'pages/chat/teampeople': {
    // The key is `teamid` in small letters here, but `teamId` in groupchathistory and
    // groupimghistory. Keys are case-sensitive, so a link has to use the spelling of its own row.
    screen: () => import('./screens/MemberIndex.vue'),
    query: { teamid: text },
    title: '按群成员查找',
    shape: 'people',
  },
  'pages/chat/new_people': {
    screen: () => import('./screens/Applicants.vue'),
    title: '新成员申请',
    shape: 'people',
  },
  'pages/chat/new_chosegroup': {
    screen: () => import('./screens/GroupForApplicant.vue'),
    query: { uid: text, uname: maybe(text) },
    title: '选择一个群聊',
    shape: 'people',
  },
  'pages/chat/safegroupchat': {
    // Only `id` is required; `name` and `num` may be left out of a link to the room.
    screen: () => import('./screens/GroupRoom.vue'),
    query: { id: text, name: maybe(text), num: maybe(number) },
    buttons: [{ icon: 'settings' }, { text: '店铺' }],
    shape: 'chat',
    noKeyboardBar: true,
  },
  'pages/chat/groupchat': {
    // Three paths share PrivateRoom.vue and the query `talk`; `form` tells them apart. Its values
    // `talk`, `contact` and `simple` are also keys of `roomKinds`, so a renamed kind has to be
    // renamed here too.
    screen: () => shown(import('./screens/PrivateRoom.vue'), { form: 'talk' }),
    query: talk,
    buttons: [{ text: '投诉' }],
    shape: 'chat',
    noKeyboardBar: true,
  },
  'pages/chat/groupchats': {
    screen: () => shown(import('./screens/PrivateRoom.vue'), { form: 'contact' }),
    query: talk,
    buttons: [{ text: '投诉' }],
    shape: 'chat',
    noKeyboardBar: true,
  },
  'pages/chat/groupset': {
    screen: () => import('./screens/GroupSettings.vue'),
    query: { id: text },
    title: '聊天室管理',
  },
  'pages/chat/groupuser': {
    // `type` isn't wrapped in `maybe`, unlike in groupidentity below: a link has to say 1 for
    // muted or 2 for inviting.
    screen: () => import('./screens/MutedMembers.vue'),
    query: { id: text, type: word({ muted: 1, inviting: 2 }) },
    title: '群聊成员',
    shape: 'people',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/chat/groupidentity': {
    screen: () => import('./screens/MemberRoles.vue'),
    query: { id: text, type: maybe(word({ change: 2 })) },
    title: '群聊成员',
    shape: 'people',
  },
  'pages/chat/grouphistory': {
    screen: () => import('./screens/GroupHistory.vue'),
    query: { id: text },
    title: '聊天记录',
  },
  'pages/chat/groupchathistory': {
    screen: () => import('./screens/MemberHistory.vue'),
    query: { teamId: text, uid: maybe(text) },
    title: '按群成员查找',
    shape: 'chat',
  },
  'pages/chat/groupimghistory': {
    screen: () => import('./screens/GroupMedia.vue'),
    query: { teamId: text },
    title: '图片及视频',
    shape: 'grid',
    buttons: [{ text: '选择' }],
  },
  'pages/chat/chosegroup': {
    // `imglst` carries the items themselves, not ids to look them up by, and is required.
    screen: () => import('./screens/ForwardMedia.vue'),
    query: { imglst: items },
    title: '选择一个聊天',
    shape: 'people',
  },
  'pages/chat/chat': {
    screen: () => shown(import('./screens/PrivateRoom.vue'), { form: 'simple' }),
    query: talk,
    buttons: [{ text: '投诉' }],
    shape: 'chat',
    noKeyboardBar: true,
  },
  'pages/chat/messageOrder': {
    screen: () => import('./screens/OrderNotices.vue'),
    title: '订单消息',
    shape: 'orders',
  },
  'pages/chat/messageSystem': {
    screen: () => import('./screens/SystemNotices.vue'),
    title: '系统消息',
    shape: 'lines',
  },
  'pages/chat/messageSystemDetail': {
    // The notice travels along in `info`, with its category put into words by the same table as in
    // `noticeOf`, so the screen gets the same words as the list does.
    screen: () => import('./screens/SystemNotice.vue'),
    query: { id: text, info: recordInWords<Notice>({ category: noticeKinds }) },
    title: '消息详情',
  },
  'pages/chat/messageMass': {
    screen: () => import('./screens/MassTalks.vue'),
    title: '群发消息',
    shape: 'people',
    buttons: [{ text: '我要群发' }],
  },
  'pages/chat/massMessage': {
    screen: () => import('./screens/MassMessage.vue'),
    title: '群发消息',
    shape: 'form',
  },
  'pages/chat/massMessageUser': {
    // Answers a whole list of recipients, while massMessageHistory below answers a single record.
    screen: () => import('./screens/MassRecipients.vue'),
    query: { userList: maybe(text) },
    answers: answers<Recipient[]>(),
    title: '选择好友',
    shape: 'people',
    buttons: [{ text: '全选' }],
  },
  'pages/chat/massMessageHistory': {
    screen: () => import('./screens/MassHistory.vue'),
    answers: answers<MassMessageRecord>(),
    title: '历史群发信息',
    shape: 'posts',
  },
  'pages/chat/chatTousu': {
    screen: () => import('./screens/ChatComplaint.vue'),
    query: { chat_id: text, friendId: text },
    title: '投诉',
    shape: 'form',
  },
} satisfies Record<string, RouteRow>
