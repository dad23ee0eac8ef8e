import { computed } from 'vue'
import type { ShopHeader } from '@contract/families/shoppingMall/records'
import type { SavedAccount } from '@/areas/accounts/savedAccounts'
import { storage } from '@/platform/storage'
import { account, noteAccount } from '@/session/account'
import { remember, store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request, type RequestOptions } from '@/server/request'
import { bannersOf, codesOf, mallSections, situationOf } from './mallRoles'

type HeaderOptions = RequestOptions & { products?: Promise<unknown> }

/** The head of the shop in view, and what follows from it for this viewer. */
export function useShopHeader() {
  const shop = useViewedShop()
  const { data: header, failed, refusal, load } = useReading(readHeader, { onRead: hear })
  const situation = computed(() => header.value && situationOf(header.value, account()))
  const banners = computed(() => bannersOf(header.value))

  async function readHeader({ products, ...options }: HeaderOptions) {
    const fields = { shopUserId: shop.othersid }
    const reply = await request.get('/api/shoppingMall/doGetShopTop', fields, options)
    // Head and products come almost together, and shown at once they cost one rendering.
    await Promise.race([products, new Promise((done) => setTimeout(done, 200))])
    return reply
  }

  function hear(read: ShopHeader) {
    noteViewer(read)
    note()
  }
  /** Other screens ask what the own shop is called. */
  function note() {
    if (!header.value) return
    const { isMe, shopName: name, shopHead: head } = header.value
    if (isMe) remember({ shopInfo: { name, head } })
  }

  return {
    header,
    failed: computed(() => !header.value && failed.value),
    /** Why there is no such shop, as after its owner has left. */
    gone: computed(() => (header.value ? '' : refusal.value)),
    banners,
    situation,
    sections: computed(() => situation.value && mallSections(situation.value)),
    loadHeader: load,
    noteHeader: note,
  }
}

/** Each header tells what the viewer is by now, that of the own shop all of it. */
function noteViewer(header: ShopHeader) {
  noteAccount(codesOf(header))
  if (!header.isMe) return
  store.autograph = header.autograph.replaceAll('\n', '')
  rememberAccount(header)
}

/** The accounts used on this phone, for the account switch, as they are now. */
function rememberAccount({ shopName, shopHead }: ShopHeader) {
  const list = storage.get<SavedAccount[]>('userList') ?? []
  const { userInfo, loginInputPhone } = store
  const { userId, sysLevel = '', companyId: upCompanyId = '', staffName = '' } = userInfo
  const known = list.find((entry) => entry.userId === userId)
  const phone = loginInputPhone || known?.phone || ''
  const entry = { userId, shopName, shopHead, phone, sysLevel, upCompanyId, staffName }
  const now = known ? list.map((each) => (each === known ? entry : each)) : [...list, entry]
  storage.set('userList', now)
}
