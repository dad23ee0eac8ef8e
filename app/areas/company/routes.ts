import { type RouteRow } from '@/shell/rows'

export const companyRoutes = {
  'pages/shopMall/person/storelower/index': {
    title: '下级店铺管理',
    buttons: [{ text: '设置' }, { text: '添加' }],
  },
  'pages/shopMall/person/storelower/storeLevel': {
    title: '下级店铺管理',
    buttons: [{ text: '设置' }, { text: '添加' }],
  },
  'pages/shopMall/person/storelower/add': { title: '新增下级店铺' },
  'pages/shopMall/person/storelower/setting': { title: '下级店铺设置' },
  'pages/shopMall/person/storelower/invite': { title: '邀请下级店铺' },
  'pages/shopMall/person/staff/staff': {
    title: '员工管理',
    buttons: [{ text: '设置' }, { text: '添加' }],
  },
  'pages/shopMall/person/staff/add': { title: '员工新增' },
  'pages/shopMall/person/staff/setting': { title: '员工管理' },
  'pages/shopMall/person/staff/detail': { title: '员工业绩', buttons: [{ text: '导出  ' }] },
  'pages/shopMall/person/staff/staffstore': { title: '我邀请的下级店铺' },
  'pages/shopMall/person/newCustomer/index': {
    title: '新客户申请',
    buttons: [{ text: '可见价格设置' }],
  },
  'pages/shopMall/person/newCustomer/setting': { title: '可见价格设置' },
  'pages/shopMall/person/downStore/index': { title: '下级店铺管理' },
  'pages/shopMall/person/downStore/detail': {},
} satisfies Record<string, RouteRow>
