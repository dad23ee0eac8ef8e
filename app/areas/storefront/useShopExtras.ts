/*
 * Reads what can come after the products and reports the visit and the start of the app.
 * `loadExtras` starts these requests together and picks them by viewer and shop, so it needs the
 * header to be read first. Figures and certificate go into the `extras` shared with `useMallHome`,
 * which keeps them for the next opening, while `offers` belongs to this one use. Afterwards,
 * product events refresh the figures of the own shop.
 */
import { reactive } from 'vue'
import { visitedSides } from '@contract/rules/visits'
import { may, ownerOf } from '@contract/rules/account'
import { noteSpecNames, readSpecNames } from '@/areas/products/useSpecNames'
import { readShopFigures } from '@/areas/products/reads'
import { onEvent } from '@/shell/events'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import type { MallHome } from './useMallHome'

const quiet = { quiet: true }

/** Shops that have offered their owner's WeChat since the app started; their tabs don't repeat it. */
const offered = new Set<string>()
/** The server knows that the app was started. */
let greeted = false

/** Readings that wait until the first products are there. */
export function useShopExtras({ header, extras }: MallHome) {
  const shop = useViewedShop()
  const offers = reactive({
    /** The owner's WeChat account, while the visitor wants it to be offered. */
    wechat: '',
    /** The visitor may open a blind box here. */
    blindBox: false,
  })
  // Belongs to one use of this function, unlike `offered` and `greeted`, which last as long as the
  // app runs. A reload after the first round therefore notes no second visit.
  let first = true

  async function load() {
    const shopId = shop.othersid
    const seller = header.value && may(ownerOf(header.value).kind, 'publish')
    // Without a header the viewer passes for the owner, so that no visit is noted and no offer is
    // read for somebody still unknown.
    const own = header.value?.isMe ?? true
    // A condition that fails leaves a falsy value in the array, which `Promise.all` takes as
    // already done. `finally` ends the first round even when one of the readings throws.
    await Promise.all([
      readFigures(shopId),
      readSpecNames(shopId),
      seller && readCertificate(shopId),
      !own && readWechat(shopId),
      !own && first && noteVisit(shopId),
      !own && first && seller && header.value?.openBlindBox && readBlindBox(shopId),
      greeted || noteStart(),
    ]).finally(() => (first = false))
  }

  async function readFigures(userId: string) {
    const reply = await readShopFigures(userId, quiet)
    if (succeeded(reply)) extras.figures = reply.data
  }
  for (const event of ['addProduct', 'productTaken', 'unlistProduct'] as const)
    onEvent(event, () => shop.isOwn && readFigures(shop.othersid))
  onEvent('updateSpecsName', (names) => {
    if (shop.isOwn) noteSpecNames(shop.othersid, names)
  })

  async function readCertificate(userId: string) {
    const path = '/api/userInfoApi/doGetCertificatesDetail'
    const reply = await request.get(path, { userId }, quiet)
    if (!succeeded(reply)) return
    // Copied by name because `extras` is kept: assigning `reply.data` whole would keep its other
    // fields as well.
    const { realName, businessLicense, certificatesState } = reply.data
    extras.certificate = { realName, businessLicense, certificatesState }
  }
  async function readWechat(shopId: string) {
    const path = '/api/shoppingMall/doGetUserWechatAccount'
    const reply = await request.get(path, { shopId }, quiet)
    if (!succeeded(reply)) return
    // The check has to come before `add`: the first reply with `show` yields the account, the next
    // one for the same shop yields none. The other way round, even the first would be held back.
    offers.wechat = reply.data.show && !offered.has(shopId) ? reply.data.wechatAccount : ''
    offered.add(shopId)
  }
  async function readBlindBox(shopId: string) {
    const path = '/api/couponApi/doGetBlindBoxLotteryStatus'
    const reply = await request.get(path, { shopId }, quiet)
    if (succeeded(reply)) offers.blindBox = !reply.data.receive
  }
  const noteVisit = (interviewee: string) =>
    request.post('/api/friendsApi/addPopularity', { interviewee, type: visitedSides.mall }, quiet)
  async function noteStart() {
    await request.post('/api/shoppingMall/addUserActivity', {}, quiet)
    greeted = true
  }

  return { offers, loadExtras: load }
}
