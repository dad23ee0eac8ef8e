/*
 * Reads a product and keeps it in the reactive `detail`, together with the line about the shop and
 * the action that marks it as collected. The first reading starts at setup; each one that arrives
 * passes through `hear`, which settles the price and asks for the shop's figures. Later shows of
 * the screen read again quietly, and every show counts the cart.
 */
import { markings } from '@contract/rules/album'
import { computed, reactive } from 'vue'
import type { ProductDetail } from '../reads'
import { countCart } from '../cartCount'
import { readProduct, readShopFigures } from '../reads'
import { toast } from '@/shell/feedback'
import { onShow } from '@/shell/screen'
import { account } from '@/session/account'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request, succeeded, type RequestOptions } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/** A product, the shop in which it is seen, and how full the viewer's cart is. */
export function useProductDetail(shopProductId: string) {
  const shop = useViewedShop()

  const readDetail = (options: RequestOptions) => {
    const expertId = account().kind === 'expert' ? store.userInfo.userId : ''
    const fields = { shopProductId, expertId }
    return readProduct(fields, options)
  }
  const { data: product, failed, refusal, load } = useReading(readDetail, { onRead: hear })
  // `reactive` unwraps the refs, so `detail.product` is the product itself and follows each
  // reading.
  const detail = reactive({
    product,
    failed,
    /** Why there is nothing to show. */
    gone: refusal,
    shopLine: undefined as { head: string; name: string; new: number; all: number } | undefined,
    read: load,
    collect: useSubmitOnce(collect),
  })
  const mainPictures = computed(() => detail.product?.imageList ?? [])
  /** Size chart, main pictures, after-sale statement, further pictures. */
  const allPictures = computed(() => {
    // Empty addresses are dropped, so places shift: without a size chart, the first main picture
    // stands at 0 instead of 1.
    if (!detail.product) return []
    const { specs, imageList, statement, moreImageList } = detail.product
    return [specs, ...imageList, statement, ...moreImageList].filter(Boolean)
  })

  function hear(read: ProductDetail) {
    // With a `lowerPrice` of 80 beside a `marketPrice` of 100, a `regular` product goes on with 80
    // in `marketPrice`; a missing or zero one changes nothing.
    if (read.lowerPrice && read.priceType === 'regular') read.marketPrice = read.lowerPrice
    void readShopLine()
  }

  async function readShopLine() {
    const reply = await readShopFigures(shop.othersid, { quiet: true })
    if (succeeded(reply)) detail.shopLine = reply.data
  }

  /** Shown at once, and taken back when it wasn't done. */
  async function collect() {
    // Held across the request, so that the undo flips the same object that was flipped before.
    const seen = detail.product
    if (!seen) return
    if (!seen.productName) return toast('修改失败，该商品失效')
    seen.isCollection = !seen.isCollection
    const type = seen.isCollection ? markings.add : markings.remove
    const fields = { productId: shopProductId, type }
    if (succeeded(await request.post('/api/shoppingMall/collection', fields))) toast('修改成功')
    else seen.isCollection = !seen.isCollection
  }

  void load()
  let shownBefore = false
  // The first show comes with the reading from setup, so it reads nothing more than the cart.
  onShow(() => {
    // Whoever comes back from the checkout has bought some of it.
    if (shownBefore) void load({ quiet: true })
    shownBefore = true
    void countCart()
  })
  return { detail, mainPictures, allPictures }
}
