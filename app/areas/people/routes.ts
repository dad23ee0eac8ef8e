/*
 * Maps the paths of the screens about friends, fans and visitors to what the shell needs in order
 * to open them: the component, the typed query, the title and the buttons. Each `screen` is a
 * function around a dynamic import, so a component's module is asked for when that function is
 * called, not when this table is loaded. What a row declares in `query` and `answers` is the
 * agreement between a screen and those who open it, so a change there concerns both sides.
 */
import type { FriendEntry } from '@contract/families/friendsApi'
import type { VisitorCounters } from '@contract/families/shopDataApi'
import { relationKinds } from '@contract/rules/relation'
import { audiences } from '@contract/rules/shelf'
import { answers, maybe, oneOf, record, text, word, type RouteRow, yesNo } from '@/shell/rows'

/**
 * For the rows that take the codes of `relationKinds`. Two rows below bring maps of their own, 1
 * and 2 in one and 0 and 1 in the other, so a number for `fans` can't be carried from one path to
 * another.
 */
const kind = word(relationKinds)

/**
 * The paths are keys that openers spell letter by letter, so a respelled one is another route.
 * `satisfies` at the end checks each row against `RouteRow` and still keeps the exact paths and
 * query types for inference; an annotation would widen them to `string` and `RouteRow`.
 */
export const peopleRoutes = {
  'pages/home/personList': {
    screen: () => import('./screens/PermittedPeople.vue'),
    /** The post, and whether some people alone see it, or all others. */
    query: { ids: text, seeType: word({ some: audiences.some, others: audiences.others }) },
    title: '权限好友',
    shape: 'people',
  },
  'pages/shopMall/friend/index': {
    // Here `etype` has 1 for fans and 2 for follows; it may be missing, as may `type`, which knows
    // the single value `shop`.
    screen: () => import('./screens/FansManagement.vue'),
    shape: 'people',
    query: { type: maybe(oneOf('shop')), etype: maybe(word({ fans: 1, follows: 2 })) },
    title: '粉丝管理',
    buttons: [{ text: '导出   ', hidden: true }],
    pullDown: true,
  },
  'pages/shopMall/visitor/index': {
    screen: () => import('./screens/ShopVisitors.vue'),
    shape: 'people',
    title: '访客',
    pullDown: true,
    buttons: [{ text: '导出   ', hidden: true }],
  },
  'pages/shopMall/person/birthday': {
    screen: () => import('./screens/Birthdays.vue'),
    title: '会员生日',
    shape: 'people',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/customer/visitor': {
    screen: () => import('./screens/Customers.vue'),
    title: '客户管理',
    shape: 'people',
  },
  'pages/friend/friend': {
    // This path is also the second entry of `albumTabs`, so the two have to change together.
    screen: () => import('./screens/Contacts.vue'),
    shape: 'people',
    title: '通讯录',
    buttons: [{ icon: 'tutorial', text: '教程', side: 'left' }, { icon: 'search' }],
    pullDown: true,
  },
  'pages/friend/friendGroup': {
    // The kind may be left out here, whereas `fansGroupSet`, with the same title, demands it.
    screen: () => import('./screens/QuickGroups.vue'),
    query: { type: maybe(kind) },
    title: '分组设置',
    buttons: [{ icon: 'help' }],
  },
  'pages/friend/friendGroupHint': {
    screen: () => import('./screens/GroupHelp.vue'),
    title: '帮助',
  },
  'pages/friend/newFans': {
    screen: () => import('./screens/NewFollowers.vue'),
    title: '新增粉丝',
    shape: 'people',
  },
  'pages/friend/addGrounp': {
    // `ids` has to be given; without `groupid` the screen must do without a present group. Whoever
    // opens it gets an object with `left` as the answer.
    screen: () => import('./screens/GroupChooser.vue'),
    /** The fan, and the group in which they stand. */
    query: { ids: text, groupid: maybe(text) },
    answers: answers<{ left: string }>(),
    title: '编辑',
    shape: 'people',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/friend/addFriend': {
    screen: () => import('./screens/AddFriend.vue'),
    title: '添加好友',
    shape: 'people',
  },
  'pages/friend/searchFriend': {
    // Codes of this path alone: 0 is fans and 1 follows, so the 1 that means fans for `etype`
    // above means follows here.
    screen: () => import('./screens/FriendSearch.vue'),
    query: { type: maybe(word({ fans: 0, follows: 1 })) },
    title: '搜索好友',
    shape: 'people',
    buttons: [{ text: '搜索' }],
    search: { placeholder: '请输入您要搜索的用户', align: 'centre' },
    noRebound: true,
  },
  'pages/friend/fansGroupSet': {
    screen: () => import('./screens/GroupList.vue'),
    query: { type: kind },
    title: '分组设置',
    buttons: [{ icon: 'help' }],
  },
  'pages/friend/addNewGrooup': {
    screen: () => import('./screens/GroupEditor.vue'),
    query: { type: kind, editId: maybe(text) },
    title: '添加分组',
    shape: 'form',
  },
  'pages/friend/chooseFans': {
    // The type arguments of `record` and `answers` vanish at compile time, so neither call can
    // compare a value with its shape; opener and screen have to agree on them.
    screen: () => import('./screens/MemberChooser.vue'),
    query: { type: kind, editId: maybe(text), chosen: maybe(record<string[]>()) },
    answers: answers<FriendEntry[]>(),
    title: '选择粉丝',
    shape: 'people',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/my/visitor': {
    // `Partial` lets an opener hand over some of the counters, so each one may be undefined even
    // where `info` is there.
    screen: () => import('./screens/LatestVisitors.vue'),
    query: {
      info: maybe(record<Partial<VisitorCounters>>()),
      type: maybe(word({ album: 1, mall: 2 })),
    },
    title: '访客',
    shape: 'people',
  },
  'pages/my/fans/fansHome': {
    screen: () => import('./screens/FansHome.vue'),
    title: '我的粉丝',
    buttons: [{ text: '分组设置' }],
  },
  'pages/my/fans/myFans': {
    screen: () => import('./screens/FansByGroup.vue'),
    title: '我的粉丝',
    shape: 'people',
    buttons: [{ icon: 'more' }],
  },
  'pages/my/fans/fansSet': {
    screen: () => import('./screens/FriendSettings.vue'),
    query: { id: text, type: kind, isFans: yesNo },
    title: '设置',
  },
  'pages/my/fans/fansAuthority': {
    // `type` is optional here, unlike in `fansSet` above, so the screen has to cope without a
    // kind.
    screen: () => import('./screens/AlbumPermissions.vue'),
    query: { id: text, type: maybe(kind) },
    title: '权限设置',
    shape: 'form',
  },
  'pages/my/fans/fansGroup': {
    screen: () => import('./screens/FanGroupChooser.vue'),
    /** `isShow`: the groups are only managed; else `id` is put into one of them. */
    query: { type: kind, isShow: maybe(oneOf(0, 1)), id: maybe(text) },
    title: '分组设置',
    buttons: [{ text: '添加分组' }],
  },
  'pages/my/fans/fansRule': {
    screen: () => import('./screens/VisiblePrices.vue'),
    title: '设置可见价格',
  },
  'pages/my/fans/fansRuleUser': {
    // The one row without a title; its openers have to pass the group's `name` along with its
    // `id`.
    screen: () => import('./screens/PeopleOfGroup.vue'),
    query: { id: text, name: text },
    shape: 'people',
  },
  'pages/my/fans/fansChoose': {
    screen: () => import('./screens/GroupMembers.vue'),
    query: { id: text, type: kind },
    title: '选择用户',
    shape: 'people',
    buttons: [{ text: '全选' }],
  },
  'pages/my/fans/fansNew': {
    screen: () => import('./screens/AllNewFans.vue'),
    title: '新的粉丝',
    shape: 'people',
  },
} satisfies Record<string, RouteRow>
