/*
 * Reads coded rows into words and back again, expecting the very row that went in.
 */
import { expect, test } from 'vitest'
import type { MallProduct } from '@contract/families/shoppingMall/records'
import { asItCame, productOf } from './productWords'

/**
 * isSync is '' here because asItCame writes '' for false, unlike the '0' of the other two flags; a
 * '0' would not survive the way back.
 */
const row = { shopProductId: '7', isHide: '0', isLike: '0', isSync: '' } as MallProduct

test.each<[Partial<MallProduct>, object]>([
  [
    { state: '0', priceType: '1' },
    { state: 'off', priceType: 'regular', isHide: false },
  ],
  [
    { state: '2', priceType: '2', isHide: '1' },
    { state: 'pinned', priceType: 'offer', isHide: true },
  ],
  [
    { state: '1', priceType: '1', isLike: '1', isSync: '1' },
    { isLike: true, isSync: true },
  ],
])('%j is read in words, and kept by phones as it came', (codes, words) => {
  const product = productOf({ ...row, ...codes })
  expect(product).toMatchObject(words)
  expect(asItCame(product)).toEqual({ ...row, ...codes })
})
