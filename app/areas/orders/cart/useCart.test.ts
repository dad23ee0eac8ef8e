import { expect, test, vi } from 'vitest'
import type { Reply } from '@/server/request'
import { useCart } from './useCart'

vi.mock('@/server/request', () => ({
  succeeded: ({ code }: { code: string }) => code === '0000000',
}))

/** A cart with one size, and its server: `pieces` is what that has. */
async function cartOf(pieces: number) {
  const server = { pieces, loses: false, refuses: false }
  const answer = <Data>(data: Data): Reply<Data> => ({ code: '0000000', msg: '', data })
  const seller = { sellerUserId: 'A', staffId: '', sellerUserName: '', sellerUserHead: '' }
  const product = { shopProId: '1', productId: '1', productName: '', productCode: '' }
  const item = { ...product, color: '红', mainImage: '', price: '', gone: false, num: 0 }
  const rows = () => {
    const size = { skuId: '1S', size: 'S', num: server.pieces, price: '10', skuStock: '9' }
    return [{ ...seller, grey: false, list: [{ ...item, total: server.pieces, list: [size] }] }]
  }
  const read = vi.fn(async () => answer({ allTotal: server.pieces, list: rows() }))
  const shopping = useCart({
    read,
    write: async (_, { num }) => {
      if (server.refuses) return { success: false, code: '0000001', msg: '库存不足' }
      server.pieces = num
      return server.loses ? { success: false, code: '', msg: '' } : answer(null)
    },
  })
  await shopping.load()
  const count = (wanted: number) => {
    const group = shopping.cart.groups[0]!
    shopping.setPieces(group, group.list[0]!, wanted)
  }
  const shown = () => shopping.cart.groups[0]!.list[0]!.list[0]!.num
  return { ...shopping, server, read, count, shown }
}

test('what is ordered is what is shown, also after the answer to a count was lost', async () => {
  const { server, count, settled, shown } = await cartOf(4)
  server.loses = true
  count(5)
  expect(await settled()).toBe(false)
  expect(shown()).toBe(4)
  server.loses = false
  expect(await settled()).toBe(true)
  expect([shown(), server.pieces]).toEqual([4, 4])
  server.refuses = true
  count(6)
  expect([await settled(), shown()]).toEqual([true, 4])
})

test('a size that was sold out meanwhile can still be taken off', async () => {
  const { cart, server, chooseSize, count, settled, shown } = await cartOf(2)
  const [group] = cart.groups
  const [item] = group!.list
  item!.list[0]!.skuStock = '0'
  item!.chosen = ''
  chooseSize(group!, item!, '1S')
  count(1)
  await settled()
  expect([shown(), server.pieces]).toEqual([1, 1])
})

test('a count that is changed while the cart is read stays', async () => {
  const { server, read, load, count, settled, shown } = await cartOf(1)
  const old = await read()
  read.mockImplementationOnce(async () => {
    count(2)
    return old
  })
  await load()
  await settled()
  expect([shown(), server.pieces]).toEqual([2, 2])
})
