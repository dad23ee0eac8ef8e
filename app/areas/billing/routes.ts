import type { RouteRow } from '@/shell/rows'

export const billingRoutes = {
  'pages/shopMall/person/bill/billing': {
    title: '开单',
    buttons: [{ text: '查询' }, { text: '导出' }],
  },
  'pages/shopMall/person/bill/enterProduct': { title: '录入商品' },
  'pages/shopMall/person/bill/chooseCustomer': { title: '选择客户', buttons: [{ text: '新建' }] },
  'pages/shopMall/person/bill/billdetail': { title: '详情' },
  'pages/shopMall/person/bill/showBillDetail': { title: '销售出库单' },
  'pages/shopMall/person/bill/accountlist': { title: '实收账管理', buttons: [{ text: '导出' }] },
  'pages/shopMall/person/bill/accountDetail': { title: '实收账单详情' },
  'pages/shopMall/person/billnew/billing': {
    title: '开单',
    buttons: [{ text: '导出' }, { text: '查询' }, { text: '管理' }, { text: '设置' }],
  },
  'pages/shopMall/person/billnew/enterProduct': { title: '录入商品' },
  'pages/shopMall/person/billnew/setting': {
    title: '设置',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/billnew/chooseCustomer': {
    title: '选择客户',
    buttons: [{ text: '新建' }],
  },
  'pages/shopMall/person/billnew/billdetail': { title: '详情' },
  'pages/shopMall/person/billnew/showBillDetail': { title: '销售出库单' },
  'pages/shopMall/person/billnew/accountlist': { title: '实收账管理', buttons: [{ text: '导出' }] },
  'pages/shopMall/person/billnew/accountDetail': { title: '实收账单详情' },
  'pages/shopMall/person/billnew/manage': { title: '管理' },
  'pages/shopMall/person/billnew/transferOrderManage': {
    title: '调拨单管理',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/billnew/manageDetail': { title: '调拨单明细' },
  'pages/shopMall/person/billnew/billingGoods': { title: '选择商品' },
} satisfies Record<string, RouteRow>
