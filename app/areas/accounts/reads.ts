import { request, type RequestOptions } from '@/server/request'

/** The own record, as the profile shows it. */
export const readMyInfo = (options?: RequestOptions) =>
  request.get('/api/userInfoApi/doGetMyInfo', {}, options)

/** The own shop with all its figures, as the owner centre shows it. */
export const readOwnShop = (options?: RequestOptions) =>
  request.get('/api/shoppingMall/doGetUserInfo', {}, options)
