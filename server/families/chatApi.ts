import { chatRooms } from '@contract/families/chatApi'
import { answer } from '../answer'
import { messagesOf } from '../domain/chat/messages'
import { openTalk } from '../domain/chat/talks'
import { memberOf } from '../domain/chat/who'

export default answer(chatRooms, {
  doGetChatObject: ({ needContactId }, { caller, db }) => openTalk(db, caller, needContactId),
  async doGetChatMessages({ chatObjectId, before, after, limit }, { caller, db }) {
    await memberOf(db, caller, chatObjectId)
    return { list: await messagesOf(db, chatObjectId, { before, after, limit }) }
  },
})
