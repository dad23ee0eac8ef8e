import type { ShopLayoutSettings } from '@contract/families/shoppingMall/owner'
import { store } from '@/session/store'
import { request, type RequestOptions } from '@/server/request'
import { translated } from '@/server/words'

/** The earnings of the own album, and the orders that wait. */
export const readAlbumSales = async () =>
  translated(await request.get('/api/orderApi/jumpCreateOrderHome'), ({ stock, ...home }) => ({
    ...home,
    /** Posts may be ordered beyond their stock. */
    beyondStock: stock === 1,
  }))

/** A live broadcast of the own album is announced. */
export const readIsLive = async (options: RequestOptions) => {
  const fields = { friendUserId: store.userInfo.userId }
  return translated(
    await request.get('/api/productAlbumApi/doGetUserAlbumTopInfo', fields, options),
    ({ liveState }) => liveState === '1',
  )
}

/** The service's staff would like to see what this app has written down today. */
export const readIsLogWanted = async () =>
  translated(
    await request.post('/api/log/doGetUserLogState', {}, { quiet: true }),
    ({ isUpload }) => isUpload === '1',
  )

/** The parts of the own front, and whether visitors see them. */
export type FrontLayout = Record<keyof ShopLayoutSettings, boolean>

const layoutOf = (sent: ShopLayoutSettings): FrontLayout => ({
  openDiscount: sent.openDiscount === '1',
  openDistributionEntrance: sent.openDistributionEntrance === '1',
  openCoupon: sent.openCoupon === '1',
  openNewPeople: sent.openNewPeople === '1',
  openBlindBox: sent.openBlindBox === '1',
})

export const readFrontLayout = async () =>
  translated(await request.get('/api/shoppingMall/layoutSettings'), layoutOf)

export const sendFrontLayout = (layout: FrontLayout) =>
  request.post('/api/shoppingMall/updateLayoutSettings', {
    openDiscount: Number(layout.openDiscount),
    openDistributionEntrance: Number(layout.openDistributionEntrance),
    openCoupon: Number(layout.openCoupon),
    openNewPeople: Number(layout.openNewPeople),
    openBlindBox: Number(layout.openBlindBox),
  })
