import { id, me, text } from '../fields'
import { answers, get, post } from '../operation'

export const teamChatApi = {
  /** The user's application to a seller's group chats: "0" none, "1" pending, "2" admitted, "3" refused. */
  doGetFriendGroupChatList: get({ userId: me, friendUserId: id }, answers<{ state: string }>()),
  applyJoinGroup: post({ userId: me, friendUserId: id, remark: text(200) }, undefined, {
    once: true,
  }),
}
