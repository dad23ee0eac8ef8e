import { fromBottom, number, oneOf, text, type PopupRow, type RouteRow } from '@/shell/rows'

export const teamsRoutes = {
  'pages/changepro/index': {
    query: { teamId: text },
    title: '货品调配广场',
    buttons: [{ text: '我的调配中心', side: 'left' }],
    pullDown: true,
  },
  'pages/changepro/piliang': { pullDown: true },
  'pages/changepro/seekpro': { title: '求货大厅' },
  'pages/changepro/proinfo': { query: { id: text }, title: '求货商品信息' },
  'pages/changepro/orderinfo': { title: '订单详情' },
  'pages/changepro/chooselist': { title: '指派列表' },
  'pages/changepro/mychange': {
    title: '我的调配中心',
    buttons: [{ text: '设置' }],
    pullDown: true,
  },
  'pages/changepro/setting': { title: '设置' },
  'pages/changepro/creatpro': { title: '求货', buttons: [{ text: '取消' }] },
  'pages/team/team': {
    notice: 2,
    title: '团队素材同步',
    buttons: [{ text: '创建团队' }, { icon: 'help', side: 'left' }],
    pullDown: true,
  },
  'pages/team/teamCreate': { title: '创建团队' },
  'pages/team/asynclist': { title: '同步成员' },
  'pages/team/teamDetail': {
    title: '小组主页',
    buttons: [{ icon: 'invite' }, { icon: 'settings' }],
    popups: { teamDetailPopup: 'pages/team/subnvue/popup' },
  },
  'pages/team/teamChat': {
    screen: () => import('./screens/TeamRoom.vue'),
    query: { id: text, num: number, role: oneOf('0', '1', '2') },
    shape: 'chat',
    title: '团队聊天室',
    buttons: [{ icon: 'settings' }],
    noRebound: true,
    noKeyboardBar: true,
  },
  'pages/team/teamUserDel': {
    screen: () => import('./screens/MemberRemoval.vue'),
    query: { id: text },
    shape: 'people',
    title: '删除成员',
    buttons: [{ text: '完成', finishes: true }],
    noRebound: true,
  },
  'pages/team/teamSet': { query: { id: text }, title: '团队管理' },
  'pages/team/teamSetUser': { query: { id: text }, title: '团队管理' },
  'pages/team/teamData': { title: '团队数据' },
  'pages/team/teamPeople': { title: '团队成员' },
  'pages/team/teamUserDetail': { title: '成员详情', noKeyboardBar: true },
  'pages/team/myasync': {
    title: '我同步的',
    noKeyboardBar: true,
    popups: { homeShare: 'popups/share' },
  },
  'pages/team/teamAdd': { title: '团队成员', buttons: [{ text: '保存', finishes: true }] },
  'pages/team/teamEssay': { title: '团队素材', buttons: [{ text: '批量选择' }] },
  'pages/team/teamEssayList': {
    popups: { teamEssayListPopup: 'pages/team/subnvue/popup' },
  },
  'pages/team/teamEssayDetail': {
    title: '详情',
    popups: {
      teamEssayDetailPopup: 'pages/team/subnvue/popup',
      teamEssayDetailShare: 'popups/shareTeam',
    },
  },
  'pages/team/teamLabel': { title: '分类标签管理' },
  'pages/team/teamEssayLabel': { title: '素材分类' },
} satisfies Record<string, RouteRow>

export const teamsPopups = {
  'pages/team/subnvue/popup': fromBottom(798),
} satisfies Record<string, PopupRow>
