import type { AllocationOrder } from '@contract/families/demandGoodsOrderApi'
import { account } from '@/session/account'

export type Goods = AllocationOrder['type']

/** How goods that are sought ("1") and offered ("2") are spoken of. */
export const goodsWords = {
  1: {
    mark: '求',
    noun: '求货',
    publisher: '求货人',
    price: '求货',
    respond: '我有货',
    placeholder: '我有货,请联系我吧~',
    answer: '我有货，请联系我吧~',
  },
  2: {
    mark: '供',
    noun: '供货',
    publisher: '调出方',
    price: '调出',
    respond: '我需要',
    placeholder: '我需要，请卖给我吧~',
    answer: '我需要，请卖给我吧~',
  },
} as const

/** As whom the user takes part; staff do it for their company too. */
export const ownIds = () => [account().userId, account().shopId]

export const isPublisher = ({ publisherId }: Pick<AllocationOrder, 'publisherId'>) =>
  ownIds().includes(publisherId)

export const picturesOf = ({ images }: Pick<AllocationOrder, 'images'>) =>
  images.split(',').filter(Boolean)

/** An address in short: what stands before its first star, or else before its first blank. */
export const shortAddress = (address: string) =>
  address.split(address.includes('*') ? '*' : ' ')[0]!
