import {
  answers,
  maybe,
  number,
  oneOf,
  record,
  shown,
  text,
  word,
  type PopupRow,
  type RouteRow,
} from '@/shell/rows'
import type { AlbumOrderMade } from '@contract/families/orderApi'
import { afterSaleKinds } from '@contract/rules/afterSale'
import { orderSides } from '@contract/rules/albumOrder'
import type { ChosenColour } from './album/useAlbumCheckout'
import type { CourierPick } from './useCourierPick'
import type { TrackedRecord } from './trackedParcels'

/** The order that parcels belong to says where they go. */
const tracked = { parcels: record<TrackedRecord[]>(), receivingAddress: maybe(text) }

/**
 * A case by its `id`, or the request for an item's money, `type` says whether it is returned;
 * without either all that the buyer has asked for.
 */
const buyerCase = {
  query: {
    id: maybe(text),
    orderId: maybe(text),
    orderDetailId: maybe(text),
    type: maybe(word(afterSaleKinds)),
  },
  shape: 'order',
} as const

export const ordersRoutes = {
  'pages/shopMall/order/index': {
    screen: () => import('./screens/Checkout.vue'),
    /** `shown`: what the goods cost where they were chosen, in yuan. */
    query: { id: text, shown: maybe(text) },
    refusal: { of: 'unpaidOrderId', button: '去支付' },
    title: '确认订单',
    shape: 'order',
  },
  'pages/shopMall/order/subsuccess': {
    screen: () => import('./screens/OrderPaid.vue'),
    query: { id: text },
    title: '支付完成',
  },
  'pages/shopMall/order/orderListMarket': {
    shape: 'orders',
    screen: () => import('./screens/BuyerOrders.vue'),
    query: { type: maybe(number) },
    search: { placeholder: '请输入商品名或订单编号', align: 'left' },
    pullDown: true,
  },
  'pages/shopMall/order/ordersell': {
    shape: 'orders',
    screen: () => import('./screens/SellerOrders.vue'),
    query: { type: maybe(number) },
    search: { placeholder: '请输入商品名或订单编号', align: 'left' },
    pullDown: true,
  },
  'pages/shopMall/order/orderListPurchase': {
    shape: 'orders',
    screen: () => import('./screens/DistributorOrders.vue'),
    query: { type: maybe(number) },
    search: { placeholder: '请输入商品名或订单编号', align: 'left' },
    pullDown: true,
  },
  'pages/shopMall/order/changeAddress': {
    screen: () => import('./screens/AddressChange.vue'),
    query: { id: text, address: maybe(text) },
    title: '修改收货地址',
    shape: 'form',
  },
  'pages/shopMall/order/recharge': {
    screen: () => import('./screens/GoodsMoneyTopUp.vue'),
    query: { id: text, price: text },
    answers: answers<'paid'>(),
    title: '货款充值',
  },
  'pages/shopMall/order/logistics': {
    screen: () => shown(import('./ParcelTracking.vue'), { form: 'many' }),
    query: tracked,
    title: '物流详情',
    shape: 'products',
  },
  'pages/shopMall/order/logisticssup': {
    screen: () => shown(import('./ParcelTracking.vue'), { form: 'order' }),
    query: tracked,
    title: '物流详情',
    shape: 'products',
  },
  'pages/shopMall/order/logisticsafter': {
    screen: () => shown(import('./ParcelTracking.vue'), { form: 'one' }),
    query: tracked,
    title: '物流详情',
    shape: 'products',
  },
  'pages/shopMall/order/orderinfo': {
    screen: () => import('./screens/BuyerOrder.vue'),
    /** An order that was opened from the list can't be deleted here too. */
    query: { id: text, type: maybe(word({ fromList: 2 })), forwarded: maybe(text) },
    title: '订单详情',
    shape: 'order',
  },
  'pages/shopMall/order/fxorderinfo': {
    screen: () => import('./screens/DistributorOrder.vue'),
    query: { id: text },
    title: '订单详情',
    shape: 'order',
  },
  'pages/shopMall/order/orderinfoSell': {
    screen: () => import('./screens/SellerOrder.vue'),
    query: { id: text },
    title: '订单详情',
    shape: 'order',
  },
  'pages/shopMall/order/applyback': {
    screen: () => import('./screens/BuyerCase.vue'),
    ...buyerCase,
    title: '提交申请',
  },
  'pages/shopMall/order/aftersale': {
    screen: () => shown(import('./cases/CaseList.vue'), { role: 'distributor' }),
    title: '售后/退款',
    shape: 'orders',
    pullDown: true,
  },
  'pages/shopMall/order/aftersale_buy': {
    screen: () => shown(import('./cases/CaseList.vue'), { role: 'buyer' }),
    title: '售后/退款',
    shape: 'orders',
    pullDown: true,
  },
  'pages/shopMall/order/aftersale_supplier': {
    screen: () => shown(import('./cases/CaseList.vue'), { role: 'supplier' }),
    title: '售后/退款',
    shape: 'orders',
    pullDown: true,
  },
  'pages/shopMall/order/aftersaleInfo': {
    screen: () => shown(import('./cases/CaseDetail.vue'), { role: 'distributor' }),
    query: { id: text },
    title: '退款详情',
    shape: 'order',
  },
  'pages/shopMall/order/aftersaleInfo_buy': {
    screen: () => import('./screens/BuyerCase.vue'),
    ...buyerCase,
    title: '退款详情',
  },
  'pages/shopMall/order/aftersaleInfo_supplier': {
    screen: () => shown(import('./cases/CaseDetail.vue'), { role: 'supplier' }),
    query: { id: text },
    refusal: { of: 'openCaseId', button: '去处理' },
    title: '退款详情',
    shape: 'order',
  },
  'pages/shopMall/shopCar/shopCar': {
    screen: () => import('./screens/Cart.vue'),
    title: '购物车',
    shape: 'orders',
    buttons: [{ text: '管理' }],
  },
  'pages/shopMall/shopCar/shared': {
    screen: () => import('./screens/SharedCart.vue'),
    query: { buyerId: text, sellerId: text },
    title: '购物清单',
    shape: 'order',
  },
  'pages/shopCar/shared': {
    screen: () => import('./screens/SharedAlbumCart.vue'),
    query: { key: text },
    title: '购物清单',
    shape: 'order',
  },
  'pages/shopCar/shopCar': {
    screen: () => import('./screens/AlbumCart.vue'),
    title: '购物车',
    shape: 'orders',
    buttons: [{ text: '管理' }],
  },
  'pages/order/order': {
    screen: () => import('./screens/AlbumCheckout.vue'),
    /** `sta`: goods chosen in the cart; `id`: an order whose goods are wanted again. */
    query: { sta: maybe(record<ChosenColour[]>()), id: maybe(text) },
    title: '确认订单',
    shape: 'order',
  },
  'pages/order/manage': {
    screen: () => import('./screens/Customers.vue'),
    shape: 'people',
    title: '客户管理',
    buttons: [{ text: '导出' }, { text: '添加客户' }],
  },
  'pages/order/orderSuccess': {
    screen: () => import('./screens/AlbumOrderMade.vue'),
    /** `name`: of a customer without an account. */
    query: { data: record<AlbumOrderMade>(), name: maybe(text) },
    title: '操作成功',
  },
  'pages/order/orderLogistics': {
    screen: () => import('./screens/AlbumTracking.vue'),
    query: { id: text },
    title: '物流信息',
  },
  'pages/order/orderListMarket': {
    screen: () => import('./screens/AlbumSales.vue'),
    shape: 'orders',
    /** The tab: all, to be paid, to be packed, sent, on hold; `fromNav`: from the album's centre. */
    query: { type: maybe(oneOf(0, 1, 2, 3, 4)), fromNav: maybe(oneOf(0, 1)) },
    search: { placeholder: '单号/备注/货号/名称/姓名/电话', align: 'left' },
    pullDown: true,
  },
  'pages/order/orderDetail': {
    query: { id: text, type: maybe(word({ change: 1 })) },
    screen: () => import('./screens/AlbumSale.vue'),
    shape: 'order',
    title: '订单详情',
  },
  'pages/order/orderDetailPurchase': {
    screen: () => import('./screens/AlbumPurchase.vue'),
    query: { id: text },
    title: '订单详情',
    shape: 'order',
  },
  'pages/order/orderUpdateUser': {
    screen: () => import('./screens/AlbumDelivery.vue'),
    query: { id: text },
    title: '修改订单信息',
    shape: 'form',
  },
  'pages/share/order': {
    screen: () => import('./screens/SharedOrder.vue'),
    query: { id: text, key: text },
    title: '订单详情',
    shape: 'order',
  },
  /** The shop whose parcels are looked for. */
  'pages/share/parcels': {
    screen: () => import('./screens/AwaitedParcels.vue'),
    query: { id: text },
    title: '查件',
  },
  'pages/order/orderListPurchase': {
    screen: () => import('./screens/AlbumPurchases.vue'),
    shape: 'orders',
    search: { placeholder: '单号/备注/货号/名称/姓名/电话', align: 'left' },
  },
  'pages/order/orderSend': {
    screen: () => import('./screens/AlbumShipping.vue'),
    /** Facts that the order has already: number and name of its courier, its freight. */
    query: {
      id: text,
      num: maybe(text),
      name: maybe(text),
      price: maybe(text),
      remark: maybe(text),
    },
    title: '发货',
    shape: 'form',
  },
  'pages/order/orderSendData': {
    screen: () => import('./screens/CourierChooser.vue'),
    answers: answers<CourierPick>(),
    title: '选择快递',
    shape: 'form',
  },
  'pages/order/orderAdminImg': {
    screen: () => import('./screens/ParcelCode.vue'),
    query: { user: maybe(text) },
    title: '查件码',
    buttons: [{ text: '分享' }],
  },
  'pages/order/orderAdminPostage': {
    screen: () => import('./screens/FreightSettings.vue'),
    title: '邮费设置',
    shape: 'form',
  },
  'pages/order/orderAdminStock': {
    screen: () => import('./screens/BeyondStock.vue'),
    title: '负库存销售设置',
  },
  'pages/order/orderAdminDel': {
    screen: () => import('./screens/SalesClearing.vue'),
    title: '删除订单',
  },
  'pages/order/orderExport/orderExport': {
    screen: () => import('./screens/OrderExport.vue'),
    query: { type: word(orderSides) },
    title: '批量导出',
    buttons: [{ text: '导出记录' }],
  },
  'pages/order/orderExport/orderExportRecord': {
    screen: () => import('./screens/SavedExports.vue'),
    title: '导出记录',
  },
} satisfies Record<string, RouteRow>

export const ordersPopups = {
  'pages/order/subnvue/popup': {
    screen: () => import('./popups/WholePrice.vue'),
    at: 'centre',
    width: '100%',
    height: '100%',
    transparent: true,
  },
} satisfies Record<string, PopupRow>
