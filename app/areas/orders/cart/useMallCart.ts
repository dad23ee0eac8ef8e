import { computed, reactive } from 'vue'
import { yuan } from '@contract/rules/money'
import { cardPath, shareQuery } from '@/areas/sharing/shareLinks'
import { smallPicture } from '@/platform/pictureAddress'
import { miniProgramCard } from '@/platform/share'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { onShow, useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import {
  allSelected,
  chosenSize,
  groupsOf,
  orderRows,
  refusalOf,
  select,
  selectedTotals,
  type CartGroup,
  type CartItem,
} from './cartSelection'

/** The signed-in user's mall cart. It is read anew each time the screen shows. */
export function useMallCart() {
  const { openScreen } = useScreen()
  const userId = () => store.userInfo.userId

  const reading = useReading(async () => {
    await sent
    return request.get('/api/shoppingMall/doGetShopList')
  })
  const cart = reactive({
    groups: [] as CartGroup[],
    waiting: true,
    failed: reading.failed,
    /** Of the whole cart, as the server counts. */
    allTotal: 0,
    amount: '0',
  })
  const all = computed(() => allSelected(cart.groups))
  const selected = computed(() => {
    if (all.value) return { pieces: cart.allTotal, amount: cart.amount }
    const { pieces, cents } = selectedTotals(cart.groups)
    return { pieces, amount: yuan(cents) }
  })

  /** Each change waits for the one before it, so that they arrive in the order of the taps. */
  let sent: Promise<unknown> = Promise.resolve()
  async function load(selected: CartGroup[] = []) {
    const read = await reading.load()
    if (!read) return
    const { allTotal, amount } = read
    Object.assign(cart, { groups: groupsOf(read, selected), waiting: false, allTotal, amount })
    store.carNum = allTotal
  }

  function chooseSize({ grey }: CartGroup, item: CartItem, skuId: string) {
    const size = item.list.find((one) => one.skuId === skuId)!
    if (!Number(size.skuStock) && !grey) return toast('暂无库存')
    item.chosen = skuId
    item.num = Number(size.skuStock)
  }

  /** Shown at once, and taken back when the server refuses. */
  function setPieces({ grey }: CartGroup, item: CartItem, wanted: number) {
    const size = chosenSize(item)
    const refusal = refusalOf(size, wanted, grey)
    if (!size || refusal) return toast(refusal)
    const step = wanted - size.num
    if (!step) return
    const move = (by: number) => {
      size.num += by
      item.total += by
    }
    move(step)
    sent = sent.then(async () => {
      const reply = await request.post('/api/shoppingMall/updateShopCar', {
        shopProductId: item.shopProId,
        shopSkuId: size.skuId,
        color: item.color,
        size: size.size,
        // As it stands by now: with later taps, and without one that was refused.
        num: size.num,
      })
      if (succeeded(reply)) Object.assign(cart, reply.data)
      else move(-step)
    })
  }

  const order = useSubmitOnce(async () => {
    const list = orderRows(cart.groups)
    const [first] = list
    if (!first) return toast('请选择要购买的商品')
    if (list.some(({ sellerId }) => sellerId !== first.sellerId))
      return toast('只能选择一家店铺购买')
    await sent
    const reply = await whileBusy(() =>
      request.postJson('/api/mallOrderApi/shopCarSubmit', {
        staffId: first.staffId,
        list,
      }),
    )
    // Somebody else was faster: the stock is shown as it is now. After a lost reply the cart stays,
    // because the same tap again leads to the order that was made.
    if (!succeeded(reply)) return reply.code ? load(cart.groups) : undefined
    select(cart.groups, false)
    openScreen('pages/shopMall/order/index', { id: reply.data.orderId })
  })

  const remove = useSubmitOnce(async () => {
    if (!(await ask('是否确认删除'))) return
    const list = cart.groups
      .flatMap((group) => group.list.filter((item) => item.selected))
      .map(({ shopProId: productId, color }) => ({ userId: userId(), productId, color }))
    if (!list.length) return toast('请选择要删除的商品')
    const reply = await whileBusy(() =>
      request.postJson('/api/shoppingMall/deleteShopCar', { list }),
    )
    if (succeeded(reply)) await load()
  })

  async function share(group: CartGroup) {
    const [first] = group.list.filter((item) => item.selected)
    if (!first) return toast('请选择购物车商品分享')
    const { pieces, cents } = selectedTotals([group])
    const shown = {
      sellerId: group.sellerUserId,
      skuIds: orderRows([group]).map(({ skuId }) => skuId),
    }
    const reply = await whileBusy(() => request.postJson('/api/shoppingMall/shareShopCar', shown))
    if (!succeeded(reply)) return
    await miniProgramCard({
      title: `${store.shopInfo.name || store.userInfo.name}的购物清单,共计商品${pieces}件，合计金额${yuan(cents)}元`,
      image: smallPicture(first.mainImage),
      path: cardPath(shareQuery(9, { id: userId(), sellId: group.sellerUserId })),
    })
  }

  onShow(() => load(cart.groups))

  return {
    cart,
    all,
    selected,
    load: () => load(),
    chooseSize,
    setPieces,
    order,
    remove,
    share,
    selectAll: () => select(cart.groups, !all.value),
  }
}
