/*
 * Checks both directions between a screen and its address line: what survives the round trip, what
 * is left out, and what falls back to the mall home.
 */
import { expect, it } from 'vitest'
import { screenAddress, screenOfAddress } from './address'

const opened = (path: string, query = {}, shop = '') =>
  screenAddress({ path: path as 'pages/login/login', query, shop })
const asked = (address: string) => screenOfAddress(new URL(address, 'http://phone'))

it('carries short plain fields and the shop in view, whatever they hold', () => {
  const query = { name: 'A&B=100% #1?time=2 店', count: '3' }
  const { path, query: back, shop } = asked(opened('pages/order/orderSend', query, '88'))
  expect({ path, back, shop }).toEqual({ path: 'pages/order/orderSend', back: query, shop: '88' })
})

it('keeps records, long texts and secrets out of the address line', () => {
  // Only `id` passes: the list is no plain value, 500 characters exceed the limit of 100, and the
  // other names match the secret pattern, `receivingAddress` by its ending.
  const query = {
    goods: [{ id: 1 }],
    text: 'x'.repeat(500),
    code: '123456',
    newPassword: 'a',
    receivingAddress: '林小满 文三路1号',
    id: 7,
  }
  expect(opened('pages/order/orderSend', query)).toBe('/pages/order/orderSend?id=7')
})

it('opens the mall home for the bare address and for what is no screen', () => {
  // The last one is what a messenger leaves of a link that it cut in the middle of a character.
  for (const address of ['/', '/index.html', '/pages/home/home', '/%E5%BA'])
    expect(asked(address).path).toBe('pages/shopMall/index')
})
