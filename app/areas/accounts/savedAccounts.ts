import type { MyInfo } from '@contract/families/userInfoApi'
import { replyCodes, type ApiResponse } from '@contract/reply'
import { completeSignIn, heldSession } from './session'
import { storage } from '@/platform/storage'
import { emitEvent } from '@/shell/events'
import { toast } from '@/shell/feedback'
import { remember, store } from '@/session/store'
import { config } from '@/shell/config'
import { requestHeaders } from '@/server/request'
import { timeLimit } from '@/shell/timeLimit'

declare module '@/shell/events' {
  interface AppEvents {
    changeShopName: string
  }
}

/** An account that was used on this phone; its sign-in is kept apart. */
export interface SavedAccount {
  userId: string
  shopName: string
  shopHead: string
  /** As it was typed at the sign-in. */
  phone: string
  sysLevel: string
  upCompanyId: string
  staffName: string
}

export const savedAccounts = () => storage.get<SavedAccount[]>('userList') ?? []

function changeSaved(changes: Partial<SavedAccount>) {
  const { userId } = store.userInfo
  const list = savedAccounts()
  if (list.length)
    storage.set(
      'userList',
      list.map((saved) => (saved.userId === userId ? { ...saved, ...changes } : saved)),
    )
}

/** The own shop has a new name or head: the account switch and every screen show it. */
export function noteOwnShop(changed: { name?: string; head?: string }) {
  const { name, head } = changed
  changeSaved({ ...(name && { shopName: name }), ...(head && { shopHead: head }) })
  const { shopInfo, storeInfo, userInfo } = store
  remember({
    shopInfo: { ...shopInfo, ...changed },
    storeInfo: { ...storeInfo, ...changed },
    userInfo: { ...userInfo, ...changed },
  })
  if (name) emitEvent('changeShopName', name)
}

/** The own account has a new phone to sign in with. */
export function noteOwnPhone(phone: string) {
  changeSaved({ phone })
  remember({ loginInputPhone: phone, storeInfo: { ...store.storeInfo, phone } })
}

/** Asks as another account than the present one; undefined when the server can't be reached. */
async function profileOf(userId: string, token: string): Promise<ApiResponse<MyInfo> | undefined> {
  const headers = { ...requestHeaders(), token }
  const address = `${config.baseUrl}/api/userInfoApi/doGetMyInfo?userId=${userId}`
  return fetch(address, { headers, signal: timeLimit(10_000) })
    .then((response) => response.json())
    .catch(() => undefined)
}

/**
 * Goes over to another account of this phone by the sign-in that it has kept. False: it has to sign
 * in anew, and the present account stays until then.
 */
export async function switchAccount({ userId, phone }: SavedAccount) {
  const held = heldSession(userId)
  if (!held) return false
  const reply = await profileOf(userId, held.token)
  if (!reply) toast('网络连接失败，请稍后重试')
  else if (reply.code !== replyCodes.done) return false
  else {
    const { name, head } = reply.data
    completeSignIn({ ...held, name, head }, { phone })
  }
  return true
}
