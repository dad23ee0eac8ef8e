import { computed } from 'vue'
import type { ShopHeader } from '@contract/families/shoppingMall/records'
import type { SavedAccount } from '@/areas/accounts/savedAccounts'
import { storage } from '@/platform/storage'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request, type RequestOptions } from '@/server/request'
import { mallSections, situationOf } from './mallRoles'

type HeaderOptions = RequestOptions & { goods?: Promise<unknown> }

/** The head of the shop in view, and what follows from it for this viewer. */
export function useShopHeader() {
  const shop = useViewedShop()
  const { data: header, failed, refusal, load: read } = useReading(readHeader)
  const situation = computed(() => header.value && situationOf(header.value))
  const banners = computed(() => header.value?.backgroundImage.split(',').filter(Boolean) ?? [])

  async function readHeader({ goods, ...options }: HeaderOptions) {
    const fields = { shopUserId: shop.othersid }
    const reply = await request.get('/api/shoppingMall/doGetShopTop', fields, options)
    // Head and goods come almost together, and shown at once they cost one rendering.
    await Promise.race([goods, new Promise((done) => setTimeout(done, 200))])
    return reply
  }
  async function load(options?: HeaderOptions) {
    if (await read(options)) note()
  }

  /** Other screens read of the store whose shop is in view and what the viewer is. */
  function note() {
    if (!header.value) return
    if (header.value.isMe) noteOwn(header.value)
    else noteOther(header.value)
    shop.noteHeader(header.value)
    store.commit('SET_MESHOPTYPE', header.value.meShopType)
    store.commit('SET_ISME', header.value.isMe)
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

function noteOwn(header: ShopHeader) {
  const { shopName: name, shopHead: head } = header
  Object.assign(store, {
    otherinfo: header.shopObj,
    shopInfo: { name, head },
    autograph: header.autograph.replaceAll('\n', ''),
    role: header.role,
    openSpace: header.openSpace,
    isMeExpert: header.isExpert,
    showVisitorPhone: header.showVisitorPhone,
    isCompany: header.isCompany,
    jumpShopId: header.jumpShopId,
    sysLevel: header.shopSysLevel,
    upCompanyId: header.shopCompanyId,
    staffName: header.staffName || store.staffName,
  })
  rememberAccount(header)
}

function noteOther(header: ShopHeader) {
  const { shopName: name, shopHead: head, shopObj } = header
  Object.assign(store, {
    otherinfo: shopObj,
    otherShopInfo: { name, head },
    otherRole: header.role,
    openSpace: header.openSpace,
    shopIsCompany: header.shopIsCompany,
  })
}

/** The accounts used on this phone, for the account switch, as they are now. */
function rememberAccount({ shopName, shopHead }: ShopHeader) {
  const list = storage.get<SavedAccount[]>('userList') ?? []
  const { userInfo, loginInputPhone, sysLevel, upCompanyId, staffName } = store
  const { userId } = userInfo
  const known = list.find((entry) => entry.userId === userId)
  const phone = loginInputPhone || known?.phone || ''
  const entry = { userId, shopName, shopHead, phone, sysLevel, upCompanyId, staffName }
  const now = known ? list.map((each) => (each === known ? entry : each)) : [...list, entry]
  storage.set('userList', now)
}
