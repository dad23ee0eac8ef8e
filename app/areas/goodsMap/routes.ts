import { type PopupRow, type RouteRow } from '@/shell/rows'

export const goodsMapRoutes = {
  'pages/shopMall/map/index': {
    bar: 'custom',
    popups: { map: 'popups/map' },
  },
  'pages/shopMall/map/setting': { title: '设置' },
  'pages/shopMall/map/people': { title: '授予查询人员', buttons: [{ text: '新增' }] },
  'pages/shopMall/map/addPeople': { title: '新增授予查询人员' },
  'pages/shopMall/map/condition': { title: '控货条件设置' },
  'pages/shopMall/map/password': { title: '设置登录密码' },
  'pages/shopMall/map/peopleList': { title: '名单', buttons: [{ text: '新增' }] },
  'pages/shopMall/map/peopleDetail': { title: '客户信息', buttons: [{ text: '修改' }] },
  'pages/shopMall/map/addSettingPeople': {},
} satisfies Record<string, RouteRow>

export const goodsMapPopups = {
  'popups/map': { at: 'bottom', width: '100%', height: '100%' },
} satisfies Record<string, PopupRow>
