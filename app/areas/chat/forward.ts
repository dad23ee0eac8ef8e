import { wrapped, messageTypes } from '@contract/rules/chat'
import { sendMessage } from './outbox'

/** A picture or film on its way into another group chat. */
export interface ForwardItem {
  /** What a list shows of it. */
  img: string
  type: string
  src: string
}

interface Speaker {
  userId: string
  name: string
  head: string
}

/** Sends all of it in its order, with a word behind it; answers what became of the whole. */
export async function forward(
  chatObjectId: string,
  speaker: Speaker,
  items: ForwardItem[],
  note: string,
) {
  const send = (messageType: number, message: string) =>
    sendMessage({
      chatType: 2,
      chatObjectId,
      sendUserId: speaker.userId,
      messageType,
      message,
      sendUserName: speaker.name,
      sendUserHead: speaker.head,
      duration: '',
    })
  const sent = items.map(({ type, src }) => send(Number(type), src))
  if (note) sent.push(send(messageTypes.text, wrapped(note)))
  const outcomes = await Promise.all(sent)
  return (['failed', 'waiting'] as const).find((one) => outcomes.includes(one)) ?? 'sent'
}
