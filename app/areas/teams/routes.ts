/*
 * Ties the address of each team screen to what the shell needs to open it: a loader, the
 * parameters it takes and the look of the page around it. The loaders wrap `import()` in a
 * function, so the code of a screen is fetched when its row is used, not when the table is loaded.
 * `satisfies` checks the rows against `RouteRow` yet keeps their literal paths and queries for
 * types derived from them. The popup has a table of its own, with a place and a size instead of a
 * title.
 */
import { allocationKinds } from '@contract/rules/allocation'
import { groupRoles } from '@contract/rules/group'
import type { Allocation } from './reads'
import {
  answers,
  maybe,
  number,
  oneOf,
  recordInWords,
  text,
  word,
  type PopupRow,
  type RouteRow,
} from '@/shell/rows'

/**
 * Shared by the three rows that take a plain kind, so that they accept the same words.
 */
const kind = word(allocationKinds)

/**
 * Links and notices outside the app may hold these addresses, so renaming a key cuts them off.
 */
export const teamsRoutes = {
  'pages/changepro/index': {
    screen: () => import('./screens/Square.vue'),
    query: { teamId: text },
    title: '货品调配广场',
    shape: 'orders',
    buttons: [{ text: '我的调配中心', side: 'left' }],
    pullDown: true,
  },
  'pages/changepro/piliang': {
    // Hands a list of strings back to the screen that opened it; no other row of this table
    // declares an answer.
    screen: () => import('./screens/GoodsPictures.vue'),
    query: { teamId: text },
    answers: answers<string[]>(),
    title: '选择商品',
    shape: 'products',
    pullDown: true,
  },
  'pages/changepro/seekpro': {
    screen: () => import('./screens/Hall.vue'),
    query: { type: kind, teamId: text },
    title: '求货大厅',
    shape: 'orders',
  },
  'pages/changepro/proinfo': {
    // `type` may be missing, so the screen has to manage with `id` alone.
    screen: () => import('./screens/AllocationPost.vue'),
    query: { id: text, type: maybe(kind) },
    title: '求货商品信息',
    shape: 'product',
  },
  'pages/changepro/orderinfo': {
    screen: () => import('./screens/AllocationOrder.vue'),
    query: { id: text },
    title: '订单详情',
    shape: 'order',
  },
  'pages/changepro/chooselist': {
    // The kind is called `protype` in this query, not `type` as in the two rows above that take
    // one.
    screen: () => import('./screens/Responders.vue'),
    query: { id: text, protype: kind },
    title: '指派列表',
    shape: 'people',
  },
  'pages/changepro/mychange': {
    // `side` has the same words and codes as `sides` in the reads, here as numbers instead of
    // text.
    screen: () => import('./screens/AllocationCentre.vue'),
    /** Without a group: the trades that go on where the user isn't any more. */
    query: { teamId: maybe(text), side: maybe(word({ published: 1, taken: 2 })) },
    title: '我的调配中心',
    shape: 'orders',
    buttons: [{ text: '设置' }],
    pullDown: true,
  },
  'pages/changepro/setting': {
    screen: () => import('./screens/AllocationSettings.vue'),
    title: '设置',
  },
  'pages/changepro/creatpro': {
    // `type` does two jobs: it names the kind of a new post, or is `edit`, a word added for this
    // row alone. The types don't tie it to the rest: `teamId` and `info` are optional whatever
    // `type` says, so the screen must expect either to be absent.
    screen: () => import('./screens/AllocationEditor.vue'),
    /** A new post of a team, or an old one in `info` to be changed. */
    query: {
      type: word({ ...allocationKinds, edit: 'edit' }),
      teamId: maybe(text),
      info: maybe(recordInWords<Allocation>({ type: allocationKinds })),
    },
    title: '求货',
    shape: 'form',
    buttons: [{ text: '取消' }],
  },
  'pages/team/team': {
    screen: () => import('./screens/Teams.vue'),
    notice: 2,
    title: '团队素材同步',
    shape: 'people',
    buttons: [{ text: '创建团队' }, { icon: 'help', side: 'left' }],
    pullDown: true,
  },
  'pages/team/teamCreate': {
    screen: () => import('./screens/NewTeam.vue'),
    title: '创建团队',
    shape: 'form',
  },
  'pages/team/asynclist': {
    // The team is spelled `teamid` here, all in small letters, unlike `teamId` in other rows;
    // callers must keep to that.
    screen: () => import('./screens/Syncers.vue'),
    /** The post of the album, and the team in which it stands. */
    query: { pid: text, teamid: text },
    title: '同步成员',
    shape: 'people',
  },
  'pages/team/teamDetail': {
    screen: () => import('./screens/TeamHome.vue'),
    query: { id: text },
    title: '小组主页',
    shape: 'posts',
    buttons: [{ icon: 'invite' }, { icon: 'settings' }],
  },
  'pages/team/teamChat': {
    screen: () => import('./screens/TeamRoom.vue'),
    /** A notice knows only the team. */
    query: { id: text, num: maybe(number), role: maybe(word(groupRoles)) },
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
  'pages/team/teamSet': {
    screen: () => import('./TeamSettings.vue'),
    query: { id: text },
    title: '团队管理',
  },
  'pages/team/teamSetUser': {
    // Loads the same component with the same query and title as the row above; only the address
    // differs.
    screen: () => import('./TeamSettings.vue'),
    query: { id: text },
    title: '团队管理',
  },
  'pages/team/teamData': {
    screen: () => import('./screens/TeamFigures.vue'),
    query: { id: text },
    title: '团队数据',
  },
  'pages/team/teamPeople': {
    // Borrowed from the chat area, so a change to that screen shows here too. `change`, with code
    // 2, is the one word that `type` accepts, and it may be left out.
    screen: () => import('../chat/screens/MemberRoles.vue'),
    query: { id: text, type: maybe(word({ change: 2 })) },
    title: '团队成员',
    shape: 'people',
  },
  'pages/team/teamUserDetail': {
    screen: () => import('./screens/MemberProfile.vue'),
    query: { id: text, userId: text },
    title: '成员详情',
    shape: 'posts',
    noKeyboardBar: true,
  },
  'pages/team/myasync': {
    screen: () => import('./screens/OwnSynced.vue'),
    query: { id: text, userId: text },
    title: '我同步的',
    shape: 'posts',
    noKeyboardBar: true,
  },
  'pages/team/teamAdd': {
    // `type` is required and says which permission the list is about. Its words are the names of
    // the two fields that `homeOf` turns into `mayPublish` and `mayInvite`.
    screen: () => import('./screens/ListedMembers.vue'),
    query: { id: text, type: word({ publishPermission: 1, invitationPermission: 2 }) },
    title: '团队成员',
    shape: 'people',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/team/teamEssay': {
    // `unopened` lists this address: nothing in the app leads here, and the row keeps it working
    // for links from outside.
    screen: () => import('./screens/TeamMaterials.vue'),
    query: { id: text },
    title: '团队素材',
    shape: 'grid',
    buttons: [{ text: '批量选择' }],
  },
  'pages/team/teamEssayList': {
    // The team comes as `teamId` here, so `id` is something else than in the neighbouring rows.
    // The row sets no title; a `name` is required in the query.
    screen: () => import('./screens/LabelledPosts.vue'),
    query: { id: text, teamId: text, name: text, role: maybe(word(groupRoles)) },
    shape: 'posts',
  },
  'pages/team/teamEssayDetail': {
    // `id` is the `teamProductRecordId` of a post. `useTeamPostActions` leaves `share` out
    // altogether unless the post is to be forwarded, since 1 is the only value accepted.
    screen: () => import('./screens/TeamPostDetail.vue'),
    /** `share`: it is to be sent on at once. */
    query: { id: text, share: maybe(oneOf(1)) },
    title: '详情',
    shape: 'posts',
  },
  'pages/team/teamLabel': {
    screen: () => import('./screens/TeamLabels.vue'),
    query: { id: text },
    title: '分类标签管理',
  },
  'pages/team/teamEssayLabel': {
    screen: () => import('./screens/PostLabel.vue'),
    query: { id: text, goodsId: text },
    title: '素材分类',
  },
} satisfies Record<string, RouteRow>

/**
 * `more` in `useTeamPostActions` opens this window with the settings of a post and a callback,
 * then waits for the wish that comes back.
 */
export const teamsPopups = {
  'pages/team/subnvue/popup': {
    screen: () => import('./popups/TeamPostWindow.vue'),
    at: 'bottom',
    width: '100%',
    // A plain member has one row of deeds, the captain three.
    height: 'auto',
  },
} satisfies Record<string, PopupRow>
