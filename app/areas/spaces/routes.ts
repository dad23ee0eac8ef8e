import { text, type RouteRow } from '@/shell/rows'

export const spacesRoutes = {
  'pages/home/space': {
    title: '空间',
    buttons: [{ text: '保存排序', finishes: true, side: 'left' }, { text: '新建相册' }],
  },
  'pages/home/addSpace': { title: '新建相册', buttons: [{ text: '保存', finishes: true }] },
  'pages/home/spaceDet': {
    title: '空间',
    buttons: [{ text: '编辑' }, { text: '分享' }],
    pullDown: true,
    popups: {
      homeShareNews: 'popups/shareNew',
      shareRaise: 'pages/home/subnvue/raise',
      homeShare: 'popups/share',
    },
  },
  'pages/home/editSpaceDet': { title: '编辑' },
  'pages/home/removeShop': { title: '添加' },
  'pages/home/otherSpace': { query: { id: text }, title: '空间' },
} satisfies Record<string, RouteRow>
