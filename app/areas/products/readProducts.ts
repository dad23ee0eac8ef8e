import type { SentTo } from '@contract/api'
import { request, type RequestOptions } from '@/server/request'
import { translatedRows } from '@/server/words'
import { productOf } from './productWords'

/** Products that a shop has on its front. It stands apart from the other `reads`, as the home's start code has it. */
export const readProducts = async (
  wish: SentTo<'/api/shoppingMall/doGetProductList'>,
  options?: RequestOptions,
) =>
  translatedRows(await request.get('/api/shoppingMall/doGetProductList', wish, options), productOf)
