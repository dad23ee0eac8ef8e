import type { PostPath } from '@contract/api'
import { albumStates, clearings, type AlbumState } from '@contract/rules/albumOrder'
import { isIn } from '@contract/rules/orderStages'
import { ask, askDeletion, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import {
  isOwedFor,
  partyOf,
  sideOf,
  stateAfter,
  type AlbumAction,
  type AlbumScreen,
} from './albumScreens'
import type { PostOrder } from './reads'
import { askGoodsBack } from './goodsBack'
import { shareAlbumOrder } from './shareAlbumOrder'

interface Step {
  question: string
  path: `/api/orderApi/${string}` & PostPath
  to?: AlbumState
}
/** Each change of an order with the question before it, and the state that it leads to. */
const steps = {
  close: { question: '确认要关闭此订单吗', path: '/api/orderApi/closeMyOrder', to: 'closed' },
  collect: { question: '确认线下收款', path: '/api/orderApi/confirmCollectionOrder', to: 'paid' },
  suspend: { question: '确定要挂起此订单吗', path: '/api/orderApi/pendingOrders', to: undefined },
  recover: { question: '取消挂起', path: '/api/orderApi/recoveryOrders', to: undefined },
  refund: { question: '确认退款', path: '/api/orderApi/orderRefund', to: 'refunded' },
  receive: { question: '确认收货吗', path: '/api/orderApi/confirmReceipt', to: 'done' },
} as const satisfies Record<string, Step>
type Change = keyof typeof steps
/** Money that was paid outside the app comes back outside. */
const settledOutside: Partial<Record<Change, string>> = {
  refund: '该订单是线下收款，请线下将款项退还给买家',
  close: '该订单是线下付款，关闭后请联系卖家退还款项',
}
/** The actions that each screen with such a button does in its own way. */
type Own = 'pay' | 'contact' | 'complain'
const isChange = (action: AlbumAction): action is Change => action in steps

interface Place {
  screen: AlbumScreen
  /** The picture on a forwarded order. */
  pictureOf: (order: PostOrder) => string
  /** An order has changed: to which state, if that is known. */
  changed: (order: PostOrder, state?: AlbumState) => unknown
  removed?: (order: PostOrder) => unknown
  more?: Partial<Record<Own, (order: PostOrder) => unknown>>
}

/** The actions of either side on an order of posts, from a list or from its own screen. */
export function useAlbumActions({ screen, pictureOf, changed, removed, more = {} }: Place) {
  const { openScreen } = useScreen()
  const side = sideOf(screen)

  const change = useSubmitOnce(async (order: PostOrder, action: Change) => {
    const { path, to } = steps[action]
    const fields = await wishOf(order, action)
    if (!fields) return
    const reply = await whileBusy(() => request.post(path, fields))
    // The other side may have been quicker: what is true now is shown.
    if (!succeeded(reply)) return void changed(order)
    if (reply.data?.state) return topUp()
    changed(order, to && stateAfter(order, to))
  })
  /** The fields of a change, once the user is sure. */
  async function wishOf(order: PostOrder, action: Change) {
    const { question } = steps[action]
    const { orderId } = order
    const seen = albumStates[order.state]
    if (order.state === 'closed') return void toast('订单已关闭')
    if (action === 'close' && isOwedFor(order)) {
      const goodsBack = await askGoodsBack('商品已发出，关闭后不再收款。商品退回了吗？')
      return goodsBack === undefined ? undefined : { orderId, seen, goodsBack }
    }
    const outside = order.paymentMethod === 'parties' && isIn(order.state, 'unsent')
    const words = outside && settledOutside[action]
    const sure = words ? ask(words, { title: question }) : ask(question)
    return (await sure) ? { orderId, seen } : undefined
  }
  async function topUp() {
    if (await ask('余额不足，退款失败', { ok: '充值余额', cancel: '取消退款' }))
      openScreen('pages/shopMall/person/cash/haveprice')
  }

  const remove = useSubmitOnce(async (order: PostOrder) => {
    if (!(await askDeletion('确认删除'))) return
    const fields = { type: clearings.named, orderIds: order.orderId } as const
    const reply = await whileBusy(() => request.post('/api/orderApi/deletedOrder', fields))
    if (!succeeded(reply)) return void changed(order)
    toast('删除成功')
    removed?.(order)
  })

  const opened: Record<Exclude<AlbumAction, Change | Own>, (order: PostOrder) => unknown> = {
    delete: remove,
    share: (order) => shareAlbumOrder(order, partyOf(screen, order).name, pictureOf(order)),
    view: ({ orderId: id }) => openScreen('pages/order/orderDetail', { id, type: 'change' }),
    edit: ({ orderId: id }) => openScreen('pages/order/orderDetail', { id, type: 'change' }),
    track: ({ orderId: id }) => openScreen('pages/order/orderLogistics', { id }),
    ship: ({ orderId: id, logisticsNumber: num, logisticsCompany: name, freight, remark }) =>
      openScreen('pages/order/orderSend', { id, num, name, price: freight, remark }),
    reorder: ({ orderId: id }) =>
      side === 'seller'
        ? openScreen('pages/order/billing/billing', { id })
        : openScreen('pages/order/order', { id }),
  }

  function act(order: PostOrder, action: AlbumAction) {
    if (isChange(action)) return change(order, action)
    return { ...opened, ...more }[action]?.(order)
  }

  /** The album of the other side. */
  function visit({ buyId, sellerId }: PostOrder) {
    const id = side === 'seller' ? buyId : sellerId
    if (id === '-1') toast(`该${side === 'seller' ? '客户' : '卖家'}尚未绑定该平台`)
    else if (id === store.userInfo.userId) openScreen('pages/home/oneself')
    else openScreen('pages/home/others', { id })
  }

  return { act, visit }
}
