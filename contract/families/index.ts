import type { loginApi } from './loginApi'
import type { userInfoApi } from './userInfoApi'
import type { productAlbumApi } from './productAlbumApi'
import type { labelApi } from './labelApi'
import type { batchProductApi } from './batchProductApi'
import type { shopProductApi } from './shopProductApi'
import type { shareApi } from './shareApi'
import type { miniAppApi } from './miniAppApi'
import type { mallOrderApi } from './mallOrderApi'
import type { afterSaleApi } from './afterSaleApi'
import type { orderApi } from './orderApi'
import type { shopCarApi } from './shopCarApi'
import type { shopCarV2Api } from './shopCarV2Api'
import type { freightTemplateApi } from './freightTemplateApi'
import type { chatApi } from './chatApi'
import type { teamChatApi } from './teamChatApi'
import type { teamApi } from './teamApi'
import type { demandGoodsOrderApi } from './demandGoodsOrderApi'
import type { friendsApi } from './friendsApi'
import type { spaceAlbumApi } from './spaceAlbumApi'
import type { couponApi } from './couponApi'
import type { moneyApi } from './moneyApi'
import type { storedValueApi } from './storedValueApi'
import type { companyApi } from './companyApi'
import type { expertApi } from './expertApi'
import type { dravikApi } from './dravikApi'
import type { openOrderApi } from './openOrderApi'
import type { shopDataApi } from './shopDataApi'
import type { regionUserApi } from './regionUserApi'
import type { pushApi } from './pushApi'
import type { taskRewardApi } from './taskRewardApi'
import type { log } from './log'
import type { shoppingMall } from './shoppingMall'

export interface Families {
  loginApi: typeof loginApi
  userInfoApi: typeof userInfoApi
  productAlbumApi: typeof productAlbumApi
  labelApi: typeof labelApi
  batchProductApi: typeof batchProductApi
  shopProductApi: typeof shopProductApi
  shareApi: typeof shareApi
  miniAppApi: typeof miniAppApi
  mallOrderApi: typeof mallOrderApi
  afterSaleApi: typeof afterSaleApi
  orderApi: typeof orderApi
  shopCarApi: typeof shopCarApi
  shopCarV2Api: typeof shopCarV2Api
  freightTemplateApi: typeof freightTemplateApi
  chatApi: typeof chatApi
  teamChatApi: typeof teamChatApi
  teamApi: typeof teamApi
  demandGoodsOrderApi: typeof demandGoodsOrderApi
  friendsApi: typeof friendsApi
  spaceAlbumApi: typeof spaceAlbumApi
  couponApi: typeof couponApi
  moneyApi: typeof moneyApi
  storedValueApi: typeof storedValueApi
  companyApi: typeof companyApi
  expertApi: typeof expertApi
  dravikApi: typeof dravikApi
  openOrderApi: typeof openOrderApi
  shopDataApi: typeof shopDataApi
  regionUserApi: typeof regionUserApi
  pushApi: typeof pushApi
  taskRewardApi: typeof taskRewardApi
  log: typeof log
  shoppingMall: typeof shoppingMall
}
