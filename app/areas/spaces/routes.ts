import type { RouteRow } from '@/shell/routeTypes'
import { fromBottom, ofFrame } from '@/shell/popupSize'

export const spacesRoutes = {
  'pages/home/space': {
    title: '空间',
    buttons: [{ text: '保存排序', side: 'left' }, { text: '新建相册' }],
  },
  'pages/home/addSpace': { title: '新建相册', buttons: [{ text: '保存' }] },
  'pages/home/spaceDet': {
    title: '空间',
    buttons: [{ text: '编辑' }, { text: '分享' }],
    pullDown: true,
    popups: [
      fromBottom('homeShareNews', 'popups/shareNew', 200),
      {
        id: 'shareRaise',
        screen: 'pages/home/subnvue/raise',
        at: 'centre',
        width: '90%',
        height: ofFrame(700),
      },
      fromBottom('homeShare', 'popups/share', 200),
    ],
  },
  'pages/home/editSpaceDet': { title: '编辑' },
  'pages/home/removeShop': { title: '添加' },
  'pages/home/otherSpace': { title: '空间' },
} satisfies Record<string, RouteRow>
