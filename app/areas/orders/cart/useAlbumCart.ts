import { yuan } from '@contract/rules/money'
import { smallPicture } from '@/platform/pictureAddress'
import { cardPage } from '@/areas/sharing/shareLinks'
import { miniProgramCard } from '@/platform/share'
import { askDeletion, toast, whileBusy } from '@/shell/feedback'
import { onShow, useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { selectedItems, cartTotals, type CartGroup } from './cartSelection'
import { readAlbumCart } from './reads'
import { useCart } from './useCart'

/** The signed-in user's album cart. It is read anew each time the screen shows. */
export function useAlbumCart() {
  const { openScreen } = useScreen()
  const shopping = useCart({
    read: readAlbumCart,
    write: ({ productId, color }, { size, sizeType, num }) =>
      request.post('/api/shopCarApi/updateShopCar', {
        productId,
        color,
        size,
        num,
        sizeType: sizeType as '1' | '2',
      }),
  })
  const { cart } = shopping

  async function load(before?: CartGroup[]) {
    await shopping.load(before)
    // The size to be counted is always chosen by hand.
    for (const item of cart.groups.flatMap(({ list }) => list)) item.chosen = ''
  }

  const order = useSubmitOnce(async () => {
    const sellers = cart.groups.filter((group) => selectedItems([group]).length)
    if (sellers.length > 1) return toast('不可一次下单多家店铺')
    const chosen = sellers.flatMap((group) =>
      selectedItems([group]).map(({ productId, color }) => {
        return { sellerId: group.sellerUserId, productId, color }
      }),
    )
    if (!chosen.length) return toast('请选择要购买的商品')
    if (!(await shopping.settled())) return
    openScreen('pages/order/order', { sta: chosen })
  })

  const remove = useSubmitOnce(async () => {
    const list = selectedItems(cart.groups, true).map(({ productId, color }) => ({
      productId,
      color,
    }))
    if (!list.length) return toast('请选择要删除的商品')
    if (!(await askDeletion())) return
    const reply = await whileBusy(() => request.postJson('/api/shopCarApi/deleteShopCar', { list }))
    if (succeeded(reply)) await load()
  })

  async function share(group: CartGroup) {
    if (!(await shopping.settled())) return
    const wish = { sellerId: group.sellerUserId }
    const reply = await whileBusy(() => request.post('/api/shopCarApi/shareShopCar', wish))
    if (!succeeded(reply)) return
    const { pieces, cents } = cartTotals(group.list)
    const { key } = reply.data
    const keys = { userId: store.userInfo.userId, sellId: group.sellerUserId, key }
    await miniProgramCard({
      title: `购物清单+来自${group.sellerUserName}的店铺共计商品${pieces}件，合计金额${yuan(cents)}元`,
      image: smallPicture(group.list[0]!.mainImage),
      path: cardPage('pages/shopCar/shopCarByShare', keys),
    })
  }

  onShow(() => load(cart.groups))

  return { ...shopping, load: () => load(), order, remove, share }
}
