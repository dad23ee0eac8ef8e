import { yuan } from '@contract/rules/money'
import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { onShow, useScreen } from '@/shell/screen'
import { ownShopName } from '@/session/account'
import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { orderRows, select, selectedItems, selectedTotals, type CartGroup } from './cartSelection'
import { readMallCart } from './reads'
import { useCart } from './useCart'

/** The signed-in user's mall cart. It is read anew each time the screen shows. */
export function useMallCart() {
  const { openScreen } = useScreen()
  const userId = () => store.userInfo.userId
  const shopping = useCart({
    read: readMallCart,
    write: ({ shopProId, color }, { skuId, size, num }) =>
      request.post('/api/shoppingMall/updateShopCar', {
        shopProductId: shopProId,
        shopSkuId: skuId,
        color,
        size,
        num,
      }),
  })
  const { cart } = shopping

  async function load(before?: CartGroup[]) {
    const now = await shopping.load(before)
    if (now) store.carNum = now.allTotal
  }

  const order = useSubmitOnce(async () => {
    const list = orderRows(cart.groups)
    const [first] = list
    if (!first) return toast('请选择要购买的商品')
    if (list.some(({ sellerId }) => sellerId !== first.sellerId))
      return toast('只能选择一家店铺购买')
    if (!(await shopping.settled())) return
    const reply = await whileBusy(() =>
      request.postJson('/api/mallOrderApi/shopCarSubmit', {
        staffId: first.staffId,
        list,
      }),
    )
    // Somebody else was faster: the stock is shown as it is now. After a lost reply the cart stays,
    // because the same tap again leads to the order that was made.
    if (!succeeded(reply)) return reply.code ? load(cart.groups) : undefined
    const shown = yuan(selectedTotals(cart.groups).cents)
    select(cart.groups, false)
    openScreen('pages/shopMall/order/index', { id: reply.data.orderId, shown })
  })

  const remove = useSubmitOnce(async () => {
    const list = selectedItems(cart.groups, true).map(({ shopProId: productId, color }) => {
      return { userId: userId(), productId, color }
    })
    if (!list.length) return toast('请选择要删除的商品')
    if (!(await askDeletion('是否确认删除'))) return
    const reply = await whileBusy(() =>
      request.postJson('/api/shoppingMall/deleteShopCar', { list }),
    )
    if (succeeded(reply)) await load()
  })

  async function share(group: CartGroup) {
    const [first] = selectedItems([group])
    if (!first) return toast('请选择购物车商品分享')
    const { pieces, cents } = selectedTotals([group])
    const shown = {
      sellerId: group.sellerUserId,
      skuIds: orderRows([group]).map(({ skuId }) => skuId),
    }
    const reply = await whileBusy(() => request.postJson('/api/shoppingMall/shareShopCar', shown))
    if (!succeeded(reply)) return
    await miniProgramCard({
      title: `${ownShopName()}的购物清单,共计商品${pieces}件，合计金额${yuan(cents)}元`,
      image: smallPicture(first.mainImage),
      path: cardPath(shareQuery('cart', { id: userId(), sellId: group.sellerUserId })),
    })
  }

  onShow(() => load(cart.groups))

  return { ...shopping, load: () => load(), order, remove, share }
}
