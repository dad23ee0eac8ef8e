import { reactive } from 'vue'
import { whileBusy } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'

export interface ContactCard {
  userId: string
  phone: string
  wechat: string
  wechatImage: string
}

/**
 * Fetches how to reach a user and holds it while the contact sheet is open:
 * `<ContactSheet v-if="contact.card" v-bind="contact.card" @closed="contact.close" />`
 */
export function useContactCard() {
  const contact = reactive({
    card: undefined as ContactCard | undefined,
    async open(userId: string) {
      const path = '/api/userInfoApi/doGetUserContactInformation'
      const reply = await whileBusy(() => request.get(path, { userId }))
      if (succeeded(reply)) contact.card = reply.data
    },
    close: () => (contact.card = undefined),
  })
  return contact
}
