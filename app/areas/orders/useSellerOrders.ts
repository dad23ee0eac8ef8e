/*
 * Runs the seller's order list: tabs with counts, and collecting, repricing, closing, deleting and
 * sharing from a row. One `amending` serves the whole list, so a row's id is put into it before a
 * sheet opens. Collecting, amending and address answers use the list's `refresh`, whereas a
 * deleted row is just taken out.
 */
import { reactive } from 'vue'
import { orderTabs, type OrderAction } from './orderScreens'
import { useContactCard } from '@/areas/people/contactCard'
import { onEvent } from '@/shell/events'
import { ask, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account } from '@/session/account'
import { store } from '@/session/store'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import { closeReasons } from './closeReasons'
import { deleteOrder } from './deleteOrder'
import { readSoldOrders, type SoldRow } from './reads'
import { shareOrder } from './shareOrder'
import { useAddressAnswer } from './useAddressAnswer'
import { useOrderAmending } from './useOrderAmending'
import { useOrderTabs } from './useOrderTabs'

/** The orders of the own shop, and the seller's work on them from the list. */
export function useSellerOrders(firstTab: number | undefined) {
  const { openScreen } = useScreen()
  const shop = useViewedShop()
  const contact = useContactCard()
  const userId = store.userInfo.userId
  // Only staff send their id with the read; for others it is an empty string.
  const staffId = account().kind === 'staff' ? userId : ''
  const orders = useOrderTabs(orderTabs.seller, firstTab, (query) => {
    // The counts come along with a read at offset 1, so scrolling further doesn't ask for them
    // again.
    if (query.offset === 1) void readCounts()
    return readSoldOrders(staffId, query)
  })

  async function readCounts() {
    const path = shop.isOwn ? 'doGetUserInfo' : 'doGetUserInfoByBuy'
    const reply = await request.get(`/api/shoppingMall/${path}`, {}, { quiet: true })
    if (!succeeded(reply)) return
    const counts = reply.data.salesOrder
    // The order must match that of the tabs, because `useOrderTabs` finds a count by its tab's
    // index. A refused read leaves the earlier counts standing.
    orders.counts = [counts?.all, counts?.payNum, counts?.deliverNum, counts?.receivingNum]
  }
  onEvent('sendoutgoods', readCounts)

  const amending = useOrderAmending({
    reasons: closeReasons.list,
    // A row that has left the list gives undefined, and after a refused change that closes the
    // open sheet.
    orderOf: (id) => orders.list.rows.find(({ orderId }) => orderId === id),
    reload: orders.list.refresh,
  })

  const collect = useSubmitOnce(async ({ orderId }: SoldRow) => {
    if (!(await ask('确定已线下收款?'))) return
    // Whatever the reply, the list is read again and shows how the order stands.
    await whileBusy(() => request.post('/api/mallOrderApi/confirmCollectionOrder', { orderId }))
    // The order leaves 待收款, and stays under 全部 to be sent.
    void orders.list.refresh()
  })
  const remove = useSubmitOnce(async (order: SoldRow) => {
    const { orderId, distributionOrderId: distributionId } = order
    if (await deleteOrder({ orderId, distributionId, icon: 'success' }))
      orders.list.rows = orders.list.rows.filter((row) => row.orderId !== orderId)
  })

  const answerAddress = useAddressAnswer(orders.list.refresh)

  function act(order: SoldRow, action: OrderAction) {
    const { orderId: id } = order
    const actions: Partial<Record<OrderAction, () => unknown>> = {
      view: () => openScreen('pages/shopMall/order/orderinfoSell', { id }),
      collect: () => collect(order),
      changePrice: () => {
        amending.orderId = id
        amending.asksPrice = true
      },
      close: () => {
        // The id comes first: the flag's watcher runs at once and notes the state of the order
        // under this id. The other way round it would note that of the order handled before.
        amending.orderId = id
        amending.asksReason = true
      },
      delete: () => remove(order),
      share: () => shareOrder(id, `${order.buyName},这是您的订单`, order.list[0]?.mainImage),
    }
    return actions[action]?.()
  }

  return reactive({
    orders,
    contact,
    amending,
    answerAddress,
    act,
    visitBuyer: ({ buyId }: SoldRow) => shop.openShop(buyId),
  })
}
