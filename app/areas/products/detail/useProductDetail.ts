import { computed, reactive } from 'vue'
import type { MallProductDetail } from '@contract/families/shoppingMall/records'
import { countCart } from '../cartCount'
import { toast } from '@/shell/feedback'
import { onShow } from '@/shell/screen'
import { account } from '@/session/account'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'

/** A product, the shop in which it is seen, and how full the viewer's cart is. */
export function useProductDetail(shopProductId: string) {
  const shop = useViewedShop()
  const userId = () => store.userInfo.userId

  const detail = reactive({
    product: undefined as MallProductDetail | undefined,
    failed: false,
    /** Why there is nothing to show. */
    gone: '',
    shopLine: undefined as { head: string; name: string; new: number; all: number } | undefined,
    read,
    collect: useSubmitOnce(collect),
  })
  const mainPictures = computed(() => detail.product?.imageList ?? [])
  /** Size chart, main pictures, after-sale statement, further pictures. */
  const allPictures = computed(() => {
    if (!detail.product) return []
    const { specs, imageList, statement, moreImageList } = detail.product
    return [specs, ...imageList, statement, ...moreImageList].filter(Boolean)
  })

  async function read() {
    detail.failed = false
    detail.gone = ''
    const reply = await request.get('/api/shoppingMall/doGetProductDetail', {
      shopProductId,
      expertId: account().kind === 'expert' ? userId() : '',
    })
    if (!succeeded(reply)) {
      detail.failed = !reply.code
      if (reply.code) detail.gone = reply.msg
      return
    }
    const product = reply.data
    if (product.lowerPrice && product.priceType === '1') product.marketPrice = product.lowerPrice
    detail.product = product
    void readShopLine()
  }

  async function readShopLine() {
    const fields = { userId: shop.othersid }
    const reply = await request.post('/api/shoppingMall/doGetShopNewTop', fields, { quiet: true })
    if (!succeeded(reply)) return
    detail.shopLine = reply.data
    // Who comes by a shared link hasn't seen the shop's header.
    shop.noteHeader(reply.data)
  }

  /** Shown at once, and taken back when it wasn't done. */
  async function collect() {
    const { product } = detail
    if (!product) return
    if (!product.productName) return toast('修改失败，该商品失效')
    product.isCollection = !product.isCollection
    const type = product.isCollection ? '1' : '2'
    const fields = { productId: shopProductId, type } as const
    if (succeeded(await request.post('/api/shoppingMall/collection', fields))) toast('修改成功')
    else product.isCollection = !product.isCollection
  }

  void read()
  onShow(countCart)
  return { detail, mainPictures, allPictures }
}
