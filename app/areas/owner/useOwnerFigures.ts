import { onMounted, reactive } from 'vue'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import type { MallUserInfo } from '@contract/families/shoppingMall/owner'
import './savedAccounts'
import { onEvent } from '@/shell/events'
import { onShow } from '@/shell/screen'
import { store } from '@/store'
import { useViewedShop } from '@/store/viewedShop'
import { request, succeeded } from '@/utils/request'

interface Figures {
  summary: Partial<MallUserInfo>
  visitors: Partial<VisitorCounters>
  cartNum: number
  newCustomers: number
  customersMoney: string
  goodsMoney: string
  coupons: number
}

/** The last figures by account and shop in view: they stay until newer ones are there. */
const known = new Map<string, Figures>()

const unknown = (): Figures => ({
  summary: {
    head: store.userInfo.head,
    name: store.userInfo.name,
    meShopType: store.meShopTypes,
    isExpert: store.isMeExpert,
    ...store.storeInfo,
  },
  visitors: {},
  cartNum: 0,
  newCustomers: 0,
  customersMoney: '0',
  goodsMoney: '0',
  coupons: 0,
})

/** What the owner centre shows. Each reading comes when it comes, and may fail alone. */
export function useOwnerFigures() {
  const { othersid, isOwn } = useViewedShop()
  const { userId } = store.userInfo
  const key = `${userId} ${othersid}`
  const figures = reactive(known.get(key) ?? unknown())
  known.set(key, figures)
  const isMine = () => store.userInfo.userId === userId

  async function readSummary() {
    const reply = await (isOwn
      ? request.get('/api/shoppingMall/doGetUserInfo', { userId })
      : request.get('/api/shoppingMall/doGetUserInfoByBuy', { userId }))
    if (!succeeded(reply) || !isMine()) return
    figures.summary = reply.data
    store.commit('SET_STOREIF', reply.data)
  }
  async function readNewCustomers() {
    const path = '/api/companyApi/doGetApplyToViewThePurchasePriceNumber'
    const reply = await request.get(path, { companyId: userId })
    if (succeeded(reply)) figures.newCustomers = reply.data.waitNum
  }
  async function readCart() {
    const reply = await request.get('/api/shoppingMall/doGetShopCarGoodsNum', { userId })
    if (succeeded(reply)) figures.cartNum = reply.data.num
  }
  async function readMoney() {
    const fields = { userId, shopId: userId, source: '1' }
    const reply = await request.get('/api/storedValueApi/doGetMyInfoMoney', fields)
    if (!succeeded(reply) || !isMine()) return
    figures.customersMoney = reply.data.price || '0'
    store.goodsPrice = reply.data.goodsPrice
    store.storedValue = reply.data.storedValue
  }
  async function readCoupons() {
    const shopUserId = isOwn ? '' : othersid
    const reply = await request.get('/api/couponApi/doGetMyCouponTotal', { shopUserId, userId })
    if (succeeded(reply)) figures.coupons = reply.data.total
  }
  async function readVisitors() {
    const path = '/api/shopDataApi/doGetVisitorAndPopularity'
    const reply = await request.get(path, { userId, type: 2 })
    if (succeeded(reply)) figures.visitors = reply.data
  }
  async function readGoodsMoney() {
    const reply = await request.post('/api/shoppingMall/doGetLoan', { userId })
    if (succeeded(reply)) figures.goodsMoney = reply.data.surplusPrice || '0'
  }

  onMounted(() => {
    void readSummary()
    void readNewCustomers()
    void readCart()
    void readMoney()
    void readCoupons()
    void readVisitors()
    void readGoodsMoney()
  })
  onEvent('changeShopName', (name) => (figures.summary.name = name))
  onShow(() => {
    // The settings may have changed it.
    if (store.storeInfo.head) figures.summary.head = store.storeInfo.head
  })

  return figures
}
