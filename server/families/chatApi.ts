/*
 * Serves one-to-one talks, the inbox and messages sent to many, handing the work to the chat
 * domain. Sending to many takes the whole context, where the other handlers pass on just the
 * database and the caller.
 */
import { chatApi } from '@contract/families/chatApi'
import { answer } from '../answer'
import { complain, takeOff, talksOf } from '../domain/chat/inbox'
import { forgetMassMessages, massMessagesOf, sendToMany } from '../domain/chat/mass'
import { messagesOf } from '../domain/chat/messages'
import { openTalk } from '../domain/chat/talks'
import { memberOf } from '../domain/chat/who'

export default answer(chatApi, {
  doGetChatObject: (wish, { caller, db }) => openTalk(db, caller, wish),
  async doGetChatMessages({ chatObjectId, before, after, limit }, { caller, db }) {
    // messagesOf isn't told who asks, so this is the step that ties the caller to the talk. It
    // must be awaited first, or its failure would come too late to hold back the messages.
    await memberOf(db, caller, chatObjectId)
    return { list: await messagesOf(db, chatObjectId, { before, after, limit }) }
  },

  async doGetMessageList({ type, ...page }, { caller, db }) {
    // Type '2' picks the other of two inboxes. deletedMessage reads the type by the same test, so
    // an entry is taken off the list it was shown in.
    return { list: await talksOf(db, caller, type === '2', page) }
  },
  deletedMessage: ({ chatObjectId, type }, { caller, db }) =>
    takeOff(db, caller, chatObjectId, type === '2'),
  complaint: (about, { caller, db }) => complain(db, caller, about),

  groupSendMessage: ({ message: text, images, friendIds: userIds }, context) =>
    sendToMany(context, { text, images, userIds }),
  async doGetGroupMessageList(page, { caller, db }) {
    return { list: await massMessagesOf(db, caller, page) }
  },
  async deleteHistoryGroupMessage({ historyIds }, { caller, db }) {
    await forgetMassMessages(db, caller, historyIds)
  },
})
