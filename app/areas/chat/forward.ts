import { wrapped, type MessageType } from '@contract/rules/chat'
import { sendMessage } from './outbox'

/** A picture or film on its way into another group chat. */
export interface ForwardItem {
  /** The picture, or the cover of the film. */
  img: string
  type: MessageType
  src: string
}

interface Speaker {
  userId: string
  name: string
  head: string
}

/** Sends the items in their order, with a note behind them; answers the outcome of the whole. */
export async function forward(
  chatObjectId: string,
  speaker: Speaker,
  items: ForwardItem[],
  note: string,
) {
  const send = (messageType: MessageType, message: string) =>
    sendMessage({
      chatType: 'group',
      chatObjectId,
      sendUserId: speaker.userId,
      messageType,
      message,
      sendUserName: speaker.name,
      sendUserHead: speaker.head,
      duration: '',
    })
  const sent = items.map(({ type, src }) => send(type, src))
  if (note) sent.push(send('text', wrapped(note)))
  const outcomes = await Promise.all(sent)
  return (['failed', 'waiting'] as const).find((one) => outcomes.includes(one)) ?? 'sent'
}
