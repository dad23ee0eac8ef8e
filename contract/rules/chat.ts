import { keysOf } from './steps'

/** The kinds of a chat message, as they travel. */
export const messageTypes = {
  text: 1,
  picture: 2,
  video: 3,
  voice: 4,
  notice: 5,
  card: 6,
} as const

export type MessageType = keyof typeof messageTypes

/** Conversations of two, of a group chat and of a team, as messages name them. */
export const chatTypes = { private: 1, group: 2, team: 3 } as const
export type ChatType = keyof typeof chatTypes

/** Characters of a message as it travels; an emoji takes about 160. */
export const longestMessage = 200_000

/** The codes of the emoji pictures, "0.png" first. Three stand twice; a code means its first picture. */
export const emojiCodes = (
  '微笑 害羞 调皮 晕 衰 闭嘴 看好你 关注我 机智 耶 捂脸 美女 拍 呆 厉害 抠鼻 大哭 发怒 呲牙 瞌睡 大笑 哈欠 惊 爱心 ' +
  '可怜 顶不住 疑问 捂嘴哭 鼓掌 大金牙 捂嘴笑 石化 思考 吐血 嘘 不屑 尴尬 哭笑 口罩 坏笑 墨镜 坏笑 抓狂 哭笑 钱 亲亲 震惊 微笑'
)
  .split(' ')
  .map((word) => `[${word}]`)

const folder = '/static/chat/emoji/'
const opening = '<div style="word-break: break-all;line-height: 20px">'
const closing = '</div>'
const emojiStyle = 'width: 30px;height: 30px;vertical-align: middle;margin: -2px 2px 0 2px'

/** Line ends and emoji inside of a text that travels, for both sides and for the database. */
const known = String.raw`<div style='height:100%'></div>|\r?\n|<img src="[^"<>]*/static/chat/emoji/(\d{1,2})\.png" style="[^"<>]*">`
/** All in a text that nobody typed. */
export const chatMarkup = `^${opening}|${closing}$|${known}`

/** Words without emoji, as they travel. */
export const wrapped = (typed: string) => opening + typed + closing

/** A typed text, as it travels. */
export function chatTextOf(typed: string, origin: string) {
  const body = typed.replace(/\[[^[\]()|]*\]/g, (code) => {
    const n = emojiCodes.indexOf(code)
    return n < 0 ? code : `<img src="${origin}${folder}${n}.png" style="${emojiStyle}">`
  })
  return wrapped(body)
}

type ChatTextPart = { text: string } | { emoji: number } | { line: true }

/**
 * Reads a message that travelled: its wrapper, its emoji and its line ends are known, everything else
 * is what somebody typed, whatever it looks like.
 */
export function partsOfChatText(message: string): ChatTextPart[] {
  const isWrapped = message.startsWith(opening) && message.endsWith(closing)
  const body = isWrapped ? message.slice(opening.length, -closing.length) : message
  const parts: ChatTextPart[] = []
  let end = 0
  for (const match of body.matchAll(new RegExp(known, 'g'))) {
    const emoji = match[1] === undefined ? undefined : Number(match[1])
    if (emoji !== undefined && !emojiCodes[emoji]) continue
    if (match.index > end) parts.push({ text: body.slice(end, match.index) })
    parts.push(emoji === undefined ? { line: true } : { emoji })
    end = match.index + match[0].length
  }
  if (end < body.length) parts.push({ text: body.slice(end) })
  return parts
}

/** The message in one line of text, for lists, notices and the clipboard. */
export const plainChatText = (message: string, lineEnd = ' ') =>
  partsOfChatText(message)
    .map((part) => {
      if ('text' in part) return part.text
      return 'emoji' in part ? emojiCodes[part.emoji]! : lineEnd
    })
    .join('')

/** The words of group lists for a message that isn't text; a goods card has none there. */
const lines: Record<Exclude<MessageType, 'text' | 'notice'>, string> = {
  picture: '[图片]',
  video: '[视频]',
  voice: '[语音]',
  card: '',
}

/** A message in one line of a list or a notice. */
export function lineOfMessage(type: number, message: string) {
  const word = keysOf(messageTypes).find((one) => messageTypes[one] === type)
  if (word === 'text' || word === 'notice') return plainChatText(message)
  return word ? lines[word] : ''
}
