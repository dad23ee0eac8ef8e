/*
 * A table from a path to the static description of its screen: title, bar buttons, search field,
 * pull-down and the popup windows laid over it. It holds plain data, and the one call,
 * `fromBottom`, runs once while the module loads. A popup's `screen` is itself a path in text and
 * not a loader, so it has to match the key under which that window's code is registered.
 */
import type { RouteRow } from '../routeTypes'
import { fromBottom } from '../popupSize'

/**
 * `satisfies` checks each row against `RouteRow` but keeps the exact paths as keys; a
 * `Record<string, RouteRow>` annotation would widen them to any string. Buttons carry no id and
 * `onBarButton` hears only an index, so their order counts: in `pages/order/manage` 导出 stands at 0
 * and 添加客户 at 1.
 */
export const tradeRoutes = {
  'pages/changepro/index': {
    title: '货品调配广场',
    buttons: [{ text: '我的调配中心', side: 'left' }],
    pullDown: true,
  },
  'pages/changepro/piliang': { pullDown: true },
  'pages/changepro/seekpro': { title: '求货大厅' },
  'pages/changepro/proinfo': { title: '求货商品信息' },
  'pages/changepro/orderinfo': { title: '订单详情' },
  'pages/changepro/chooselist': { title: '指派列表' },
  'pages/changepro/mychange': {
    title: '我的调配中心',
    buttons: [{ text: '设置' }],
    pullDown: true,
  },
  'pages/changepro/setting': { title: '设置' },
  'pages/changepro/creatpro': { title: '求货', buttons: [{ text: '取消' }] },
  'pages/order/order': { title: '确认订单' },
  'pages/order/manage': { title: '客户管理', buttons: [{ text: '导出' }, { text: '添加客户' }] },
  'pages/order/orderSuccess': { title: '操作成功' },
  'pages/order/orderAdmin': { title: '开单', buttons: [{ text: '教程' }], pullDown: true },
  'pages/order/orderLogistics': { title: '物流信息' },
  'pages/order/orderListMarket': {
    search: { placeholder: '单号/备注/货号/名称/姓名/电话', align: 'left' },
    pullDown: true,
  },
  'pages/order/orderDetail': {
    title: '订单详情',
    popups: [
      {
        id: 'orderDetailPopup',
        screen: 'pages/order/subnvue/popup',
        at: 'centre',
        width: '100%',
        height: '100%',
        transparent: true,
      },
    ],
  },
  'pages/order/orderDetailPurchase': { title: '订单详情' },
  'pages/order/orderUpdateUser': { title: '修改订单信息' },
  'pages/order/orderListPurchase': {
    search: { placeholder: '单号/备注/货号/名称/姓名/电话', align: 'left' },
  },
  'pages/order/orderSend': { title: '发货' },
  'pages/order/orderSendData': { title: '选择快递' },
  'pages/order/orderAdminImg': { title: '查件码', buttons: [{ text: '分享' }] },
  'pages/order/orderAdminPostage': { title: '邮费设置' },
  'pages/order/orderAdminStock': { title: '负库存销售设置' },
  'pages/order/orderAdminDel': { title: '删除订单' },
  'pages/order/orderExport/orderExport': { title: '批量导出', buttons: [{ text: '导出记录' }] },
  'pages/order/orderExport/orderExportRecord': { title: '导出记录' },
  'pages/order/billing/billing': { title: '开单', buttons: [{ text: '通讯录选择' }] },
  'pages/order/billing/billingUser': { title: '选择用户' },
  'pages/order/billing/billingGoods': {
    title: '选择商品',
    popups: [fromBottom('billingGoods', 'pages/order/billing/subnvue/popup', 772)],
  },
} satisfies Record<string, RouteRow>
