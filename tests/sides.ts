/*
 * Buys, refunds and edits goods through the server's API, so that a test can run the same steps
 * against the album or the mall. A `Side` picks the endpoints, and sizes are named by one string
 * of colour and size throughout. `goodsOf` binds these calls to one seller; its edits and counts
 * first read the current cells from the server, because writes there go by `skuId` and not by
 * name. Most writes pass through `done`, which turns a refusal into an exception, while `buyFrom`
 * returns a refused order as a message for the test to check.
 */
import type { Person } from './people'
import { closeOrder, payFromWallet } from './trading'

/** Pieces by colour and size: { '红 S': 5 }. */
export type Counts = Record<string, number>
export type Side = 'album' | 'mall'

/**
 * Splits at spaces: '红 S' gives colour '红' and size 'S'. A name without a space gets an empty
 * size, and a third word is dropped, so neither part may contain a space itself.
 */
const named = (name: string) => {
  const [color = '', size = ''] = name.split(' ')
  return { color, size }
}
const dress = { productName: '连衣裙', content: '连衣裙' }
const pictures = { type: 0, images: '/media/a.jpg' } as const
/**
 * Throws on any message but these two, so a refused write stops the test where it happened and not
 * at a later, puzzling count.
 */
const done = ({ msg }: { msg: string }) => {
  if (msg !== '操作成功' && msg !== '复制成功') throw new Error(msg)
}

/** Buys pieces of one size, and pays from the wallet; answers the order, or why there is none. */
export async function buyFrom(
  buyer: Person,
  sellerId: string,
  side: Side,
  id: string,
  name: string,
  num: number,
) {
  const line = { productId: id, ...named(name) }
  if (side === 'mall') {
    const detail = { shopProductId: id }
    const { data } = await buyer.get('/api/shoppingMall/doGetProductDetail', detail)
    const colour = data.list.find(({ color }) => color === line.color)
    // A colour or size that isn't on offer leaves `cell` undefined. The order is then still sent,
    // with an empty `skuId`, so that the server's own message comes back to the caller.
    const cell = colour?.sizeList.find(({ size }) => size === line.size)
    const list = [{ skuId: cell?.skuId ?? '', num }]
    const made = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId: id, list })
    // On the mall, order and payment are two calls. A refused order is returned as `msg`, but a
    // refused payment throws through `done`.
    if (made.data) done(await payFromWallet(buyer, made.data.orderId))
    return { orderId: made.data?.orderId, msg: made.msg }
  }
  // In the album the pieces go into the cart first. The order below names only seller, product and
  // colour; size and number were given here.
  const put = await buyer.postJson('/api/shopCarApi/insertShopCar', { list: [{ ...line, num }] })
  if (put.code !== '0000000') return { msg: put.msg }
  const asked = { userId: buyer.id, type: '1' as const }
  // The order needs a receiving address. The first one is taken, so a buyer without any address
  // fails here with a TypeError.
  const homes = await buyer.get('/api/userInfoApi/doGetReceivingList', asked)
  const made = await buyer.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
    paymentMethod: '4',
    payPassword: '123456',
    remark: '',
    receivingId: homes.data.list[0]!.id,
    list: [{ sellerId, productId: id, color: line.color }],
  })
  return { orderId: made.data?.orderId, msg: made.msg }
}

/** The seller closes a paid order, and its goods are there again. */
export async function giveBack(seller: Person, side: Side, orderId: string) {
  done(
    side === 'mall'
      ? await closeOrder(seller, orderId)
      : await seller.post('/api/orderApi/orderRefund', { orderId }),
  )
}

/** Goods that somebody sells in the album and on the mall, changed as the app's screens do it. */
export function goodsOf(seller: Person) {
  // Reads the present cells of either side in one flat shape. The album answers a flat list, while
  // the mall answers groups whose `list` arrays are joined here.
  async function cellsOf(side: Side, id: string) {
    const rows =
      side === 'album'
        ? (await seller.get('/api/productAlbumApi/jumpUpdateProductAlbum', { productAlbumId: id }))
            .data.skuStockList
        : (
            await seller.get('/api/shoppingMall/jumpEditProduct', { shopProductId: id })
          ).data.skuStockList2.flatMap(({ list }) => list)
    return rows.map(({ color, size, skuId, skuStock }) => ({ color, size, skuId, skuStock }))
  }
  return {
    async publish(counts: Counts, marketPrice = 199) {
      const skuStockList = Object.entries(counts).map(([name, skuStock]) => {
        // With { '红 S': 5 } this makes one row with colour '红', size 'S' and `skuStock` 5.
        return { ...named(name), sizeType: 1, sizeTotal: 1, skuStock } as const
      })
      const post = { ...pictures, ...dress, marketPrice, skuStockList }
      return (await seller.postJson('/api/productAlbumApi/addProduct', post)).data.productId
    },

    /** Opens the editor of one side, makes these its sizes, and saves. `renamed` ones keep their pieces. */
    async edit(
      side: Side,
      id: string,
      counts: Counts,
      {
        renamed = {},
        ...more
      }: { renamed?: Record<string, string>; content?: string; price?: number } = {},
    ) {
      // Indexes the stored cells by the name they are to have after the edit. With `renamed` { '红
      // S': '红 M' }, the cell of '红 S' is filed under '红 M', so the row for '红 M' below carries
      // the old `skuId`.
      const known = new Map(
        (await cellsOf(side, id)).map((cell) => {
          const name = `${cell.color} ${cell.size}`
          return [renamed[name] ?? name, cell]
        }),
      )
      const skuStockList = Object.entries(counts).map(([name, skuStock]) => {
        const cell = known.get(name)
        // A size already known sends its `skuId` and the stock it had when loaded, beside the new
        // `skuStock`. For a new size `loaded` is undefined, and spreading that adds no fields.
        // Stored cells missing from `counts` are left out of the form.
        const loaded = cell && { skuId: cell.skuId, loadedStock: cell.skuStock }
        return { ...named(name), sizeType: 1, sizeTotal: 1, skuStock, ...loaded } as const
      })
      const { content = '连衣裙', price: marketPrice } = more
      const form = { ...pictures, content, id, skuStockList, marketPrice }
      if (side === 'album') done(await seller.postJson('/api/productAlbumApi/editProduct', form))
      else {
        const rest = {
          colors: '',
          sizes: [],
          mainImage: '',
          tagPrice: '',
          partnerPrice: '',
          price: '',
        }
        done(await seller.postJson('/api/shoppingMall/editProduct', { ...form, ...rest }))
      }
    },

    /** 批量修改规格 on the mall front. */
    async give(productIdList: string, color: string[], size: string[]) {
      // Joins with commas: ['红', '蓝'] is sent as '红,蓝'.
      const wish = { productIdList, color: color.join(), size: size.join(), isDelete: 0 } as const
      done(await seller.postJson('/api/batchProductApi/batchUpdateProductColorAndSize', wish))
    },

    /** Lists the post on the mall front; answers the product's id. */
    async list(productId: string, price = 159) {
      // Prices go by size, not by colour: '红 S' and '蓝 S' together give one row for 'S'. The set
      // removes the repeats.
      const sizes = new Set((await cellsOf('album', productId)).map(({ size }) => size))
      const list = [...sizes].map((size) => ({ size, price: String(price) }))
      done(await seller.postJson('/api/shoppingMall/addShopProductA', { productId, list }))
      const shop = { shopUserId: seller.id }
      // The id is read from the first entry of the seller's shop list, so this counts on the newly
      // listed product standing there.
      return (await seller.get('/api/shoppingMall/doGetProductList', shop)).data.list[0]!
        .shopProductId
    },

    async takeOff(productIdList: string) {
      done(await seller.post('/api/batchProductApi/batchUpdateProductState', { productIdList }))
    },

    async delete(shopProId: string) {
      done(await seller.post('/api/shoppingMall/deleteProduct', { shopProId }))
    },

    /** Counts sizes on the stock page of a side. */
    async count(side: Side, id: string, counts: Counts) {
      const list = (await cellsOf(side, id)).flatMap(({ color, size, skuId }) => {
        // Cells that `counts` doesn't name are skipped and keep their stock. The comparison is
        // with undefined, so a count of 0 is still sent.
        const skuStock = counts[`${color} ${size}`]
        return skuStock === undefined ? [] : { id: skuId, skuStock }
      })
      done(
        side === 'album'
          ? await seller.postJson('/api/batchProductApi/updateProductSkuStockBySkuList', { list })
          : await seller.postJson('/api/shoppingMall/updateProductSkuStock', { list }),
      )
    },

    /** What the editor of a side shows. */
    async counts(side: Side, id: string): Promise<Counts> {
      // Turns the cells back into the shape that `publish` and `edit` take, with stock as a
      // number, so a test can compare both directly.
      return Object.fromEntries(
        (await cellsOf(side, id)).map(({ color, size, skuStock }) => [
          `${color} ${size}`,
          Number(skuStock),
        ]),
      )
    },
  }
}
