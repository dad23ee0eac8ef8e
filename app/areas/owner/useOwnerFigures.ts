import { reactive } from 'vue'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import type { MallUserInfo } from '@contract/families/shoppingMall/owner'
import '@/areas/accounts/savedAccounts'
import { countCart } from '@/areas/products/cartCount'
import { readMyInfo, readOwnShop } from '@/areas/accounts/reads'
import { countPriceApplications } from '@/areas/people/reads'
import { readGoodsMoney } from '@/areas/orders/reads'
import { readVisitCounters } from '@/areas/people/visitors/reads'
import { onNewDay } from '@/platform/chinaDay'
import { onEvent } from '@/shell/events'
import { onShow } from '@/shell/screen'
import { mayI, noteAccount } from '@/session/account'
import { remember, store } from '@/session/store'
import { useLastSeen } from '@/session/lastSeen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { onNotice } from '@/server/socket'

interface Figures {
  summary: Partial<MallUserInfo>
  visitors: Partial<VisitorCounters>
  newCustomers: number
  customersMoney: string
  goodsMoney: string
  agencyFee: string
  coupons: number
  albumOrders: number
}

const known = new Map<string, Figures>()

const unknown = (): Figures => ({
  summary: {
    head: store.userInfo.head,
    name: store.userInfo.name,
    ...store.storeInfo,
  },
  visitors: {},
  newCustomers: 0,
  customersMoney: '',
  goodsMoney: '',
  agencyFee: '',
  coupons: 0,
  albumOrders: 0,
})

/** The figures of the owner centre. Each reading comes when it comes, and may fail alone. */
export function useOwnerFigures() {
  const { othersid, isOwn } = useViewedShop()
  const { last, keep } = useLastSeen(known)
  const figures = reactive(last ?? unknown())
  keep(figures)
  /** A lost connection is told once, not again to somebody who only comes back. */
  const options = { quiet: false }

  async function readSummary() {
    const reply = await (isOwn
      ? readOwnShop(options)
      : request.get('/api/shoppingMall/doGetUserInfoByBuy', {}, options))
    if (!succeeded(reply)) return
    figures.summary = reply.data
    const { meShopType: shopType, isExpert } = reply.data
    noteAccount({ shopType, isExpert })
    remember({ storeInfo: reply.data })
  }
  async function readNewCustomers() {
    if (!mayI('companyBusiness')) return
    const reply = await countPriceApplications(options)
    if (succeeded(reply)) figures.newCustomers = reply.data.waitNum
  }
  async function readMoney() {
    const fields = { source: '1' }
    const reply = await request.get('/api/storedValueApi/doGetMyInfoMoney', fields, options)
    if (!succeeded(reply)) return
    figures.customersMoney = reply.data.price || '0'
  }
  async function readCoupons() {
    const shopUserId = isOwn ? '' : othersid
    const path = '/api/couponApi/doGetMyCouponTotal'
    const reply = await request.get(path, { shopUserId }, options)
    if (succeeded(reply)) figures.coupons = reply.data.total
  }
  async function countAlbumOrders() {
    if (!isOwn) return
    const reply = await readMyInfo(options)
    if (succeeded(reply)) figures.albumOrders = reply.data.toBeDeliveredNum
  }
  async function readVisitors() {
    const reply = await readVisitCounters('mall', options)
    if (succeeded(reply)) figures.visitors = reply.data
  }
  async function countGoodsMoney() {
    const reply = await readGoodsMoney({}, options)
    if (!succeeded(reply)) return
    figures.goodsMoney = reply.data.surplusPrice || '0'
    figures.agencyFee = reply.data.surplusAgencyFee
  }

  onEvent('changeShopName', (name) => (figures.summary.name = name))
  async function read() {
    // The settings may have changed it.
    if (store.storeInfo.head) figures.summary.head = store.storeInfo.head
    await Promise.all([
      readSummary(),
      readNewCustomers(),
      countCart(),
      readMoney(),
      readCoupons(),
      readVisitors(),
      countAlbumOrders(),
      countGoodsMoney(),
    ])
    options.quiet = true
  }
  onShow(read)
  onNewDay(read)
  onNotice(read)

  return figures
}
