import type { AllocationKind } from '@contract/rules/allocation'
import type { Allocation } from '../reads'
import { account } from '@/session/account'

/** The words for goods that are sought, and for those that are offered. */
export const goodsWords = {
  demand: {
    mark: '求',
    noun: '求货',
    publisher: '求货人',
    price: '求货',
    respond: '我有货',
    placeholder: '我有货,请联系我吧~',
    answer: '我有货，请联系我吧~',
  },
  supply: {
    mark: '供',
    noun: '供货',
    publisher: '调出方',
    price: '调出',
    respond: '我需要',
    placeholder: '我需要，请卖给我吧~',
    answer: '我需要，请卖给我吧~',
  },
} as const satisfies Record<AllocationKind, Record<string, string>>

/** The ids under which the user takes part; staff do it for their company too. */
export const ownIds = () => [account().userId, account().shopId]

export const isPublisher = ({ publisherId }: Pick<Allocation, 'publisherId'>) =>
  ownIds().includes(publisherId)

export const picturesOf = ({ images }: Pick<Allocation, 'images'>) =>
  images.split(',').filter(Boolean)

/** An address in short: its part before the first star, or else before the first blank. */
export const shortAddress = (address: string) =>
  address.split(address.includes('*') ? '*' : ' ')[0]!
