/*
 * Checks the choice a buyer makes on the spec sheet, from how it opens to how a change of colour
 * or size affects pieces, price and stock limit. The functions return choices without changing the
 * old one, so the steps of a test build on each other's results. A last table checks to whom a
 * purchase is credited.
 */
import { describe, expect, test } from 'vitest'
import type { MallSkuRow } from '@contract/families/shoppingMall/records'
import { purchaseAttribution } from './purchaseAttribution'
import {
  chooseColour,
  chooseSize,
  chosenPieces,
  coloursInStock,
  firstChoice,
  sizesOffered,
  stockLimit,
  stockShown,
} from './specSheet'

const row = (skuId: string, size: string, price: string, skuStock: string): MallSkuRow => ({
  skuId,
  shopSkuId: skuId,
  size,
  price,
  tagPrice: '',
  skuStock,
})
/**
 * The three colours differ in where their stock is: none at all, in the first size, and only in
 * the second size.
 */
const soldOut = { color: '白', sizeList: [row('0', 'S', '10', '0')] }
const red = { color: '红', sizeList: [row('1', 'S', '20', '3'), row('2', 'M', '21', '0')] }
const black = { color: '黑', sizeList: [row('3', 'S', '30', '0'), row('4', 'M', '31', '5')] }

describe('the spec sheet', () => {
  test('offers only what is in stock', () => {
    const colours = [soldOut, red, black]
    expect(coloursInStock(colours)).toEqual([red, black])
    // Nothing is chosen, yet 红 is already on offer as the first colour in stock; its M is left out
    // with a stock of 0.
    expect(sizesOffered(colours, firstChoice(colours))).toEqual([red.sizeList[0]])
  })

  // Each case gives the colours, the `chosen` flag, and the expected offered colour, taken colour,
  // skuId, price and count. With 黑 the first size is sold out, so no size is taken, though its
  // price of 30 is shown.
  test.each([
    ['in a list nothing is chosen', [red], false, ['红', '', '', '20', 0]],
    ['the first size in stock', [soldOut, red], true, ['红', '红', '1', '20', 1]],
    ['its first size sold out', [black], true, ['黑', '黑', '', '30', 0]],
    ['all sold out', [soldOut], true, ['', '', '', '', 0]],
  ])('opens: %s', (_, colours, chosen, [offered, color, skuId, price, count]) => {
    expect(firstChoice(colours, chosen)).toEqual({ offered, color, skuId, price, count })
  })

  test('holds pieces of one size at most', () => {
    const colours = [red, black]
    const three = { ...firstChoice(colours, true), count: 3 }
    expect(chosenPieces(chooseSize(three, red.sizeList[0]!))).toBe(3)

    expect(chosenPieces(chooseColour(three, '红'))).toBe(3)

    const other = chooseColour(three, '黑')
    // The new colour has no size yet, so no piece counts and nothing can be bought, while the
    // price of the old size stays. The count of 3 is still kept inside the choice.
    expect([chosenPieces(other), stockLimit(colours, other), other.price]).toEqual([0, 0, '20'])
    expect(stockShown(colours, other)).toBe(5)
    const size = chooseSize(other, black.sizeList[1]!)
    // The kept count comes back with the size: the smaller of 3 and a stock of 5 is 3.
    expect([chosenPieces(size), stockLimit(colours, size), size.price]).toEqual([3, 5, '31'])
    // A count of 5 is cut to the 3 pieces in stock.
    const scarce = chooseSize({ ...size, count: 5 }, red.sizeList[0]!)
    expect(chosenPieces(scarce)).toBe(3)
  })
})

test.each([
  ['an ordinary shop', 'S', 'S', { sellerId: 'owner', staffId: '', expertId: '' }],
  ['a staff shop', 'staff', 'company', { sellerId: 'company', staffId: 'staff', expertId: '' }],
  ["an expert's shop", 'E', 'E', { sellerId: 'owner', staffId: '', expertId: 'E' }],
])('a purchase in %s is credited', (_, shop, seller, credited) => {
  expect(purchaseAttribution({ shop, seller, experts: ['E'] }, 'owner')).toEqual(credited)
})
