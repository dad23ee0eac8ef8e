/*
 * Ties page paths of the shop front and its category pages to rows that tell how to load the
 * screen, which query it takes, what it answers, and its title, shape and buttons. Each `screen`
 * is a function around a dynamic `import`, so the code of a screen loads only when that function
 * is called. The editor, the manager and the sorter of categories stand under two paths each, one
 * for the album and one for the mall. `satisfies` checks the rows without widening them, so the
 * exact paths and query types stay visible to importers.
 */
import type { CategoryLabel } from '@contract/families/labelApi'
import { priceTypes } from '@contract/rules/priceTypes'
import { answers, maybe, oneOf, record, shown, text, word, type RouteRow } from '@/shell/rows'

/** A new group, a new category in its group, or the one that is changed. */
const category = {
  type: word({ group: '1', category: '2' }),
  parentId: maybe(text),
  label: maybe(record<CategoryLabel>()),
}

export const storefrontRoutes = {
  'pages/home/home': {
    screen: () => import('./screens/Start.vue'),
    buttons: [
      { side: 'left' },
      { icon: 'search', side: 'left' },
      { icon: 'scan' },
      { icon: 'share' },
      { text: '教程' },
    ],
    pullDown: true,
  },
  'pages/home/piliang': {
    // `productType` may be left out, but a given one has to be a word of `priceTypes`.
    screen: () => import('./screens/BatchForwarding.vue'),
    query: { productType: maybe(word(priceTypes)) },
    title: '批量转发',
    shape: 'posts',
    buttons: [{ icon: 'tutorial', text: '教程' }],
    pullDown: true,
  },
  'pages/essay/label/label': {
    // `chosen` goes in as bare ids, while the answer comes back as pairs of `id` and `name`, so
    // that the opener can show the choice without looking up names.
    screen: () => import('./screens/CategoryChooser.vue'),
    /** The ids of those already chosen. */
    query: { chosen: maybe(record<string[]>()), type: maybe(word({ choose: '1', look: '2' })) },
    answers: answers<{ id: string; name: string }[]>(),
    title: '选择分类',
    shape: 'chips',
    buttons: [{ text: '设置' }],
  },
  'pages/essay/label/labelAdd': {
    // `pages/shopMall/categroup/labelAdd` loads the same editor with the same query, title and
    // button. Only `side` differs, 'album' here and 'mall' there, so a change to the editor
    // touches both.
    screen: () => shown(import('./categories/CategoryEditor.vue'), { side: 'album' }),
    query: category,
    title: '添加分类',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/essay/label/labelSet': {
    screen: () => shown(import('./categories/CategoryManager.vue'), { side: 'album' }),
    title: '管理分类',
    shape: 'chips',
    buttons: [{ text: '排序' }, { text: '完成', finishes: true }],
  },
  'pages/essay/label/labelsort': {
    // The sorter gets no `side`, unlike the manager: the tree in the query is all that this row
    // hands it, and even that may be missing.
    screen: () => import('./categories/CategorySorter.vue'),
    query: { tree: maybe(record<CategoryLabel[]>()) },
    title: '分类排序',
  },
  'pages/shopMall/batchHome': {
    // Neither field is wrapped in `maybe`: whoever opens this has to name the shop and decide
    // between copying and selling.
    screen: () => import('./screens/BatchSync.vue'),
    /** Products of the company are copied into the own shop, or sold for it. */
    query: { shopId: text, type: word({ copy: '1', sell: '2' }) },
    title: '批量同步',
    shape: 'posts',
  },
  'pages/shopMall/index': {
    builtIn: true,
    query: { guidetype: maybe(oneOf('cate')) },
    bar: 'custom',
    pullDown: true,
  },
  'pages/shopMall/friendShop': {
    screen: () => import('./screens/FriendShops.vue'),
    title: '去好友商城逛逛',
    shape: 'people',
  },
  'pages/shopMall/categroup/index': {
    // The last two buttons are declared `hidden`, so they don't belong to the first look of the
    // page.
    screen: () => import('./screens/Categories.vue'),
    query: { guidetype: maybe(oneOf('person')) },
    title: '分类',
    buttons: [
      { text: '  设置', side: 'left' },
      { text: '多选   ' },
      { text: '确定   ', finishes: true, hidden: true },
      { text: '取消   ', hidden: true },
    ],
  },
  'pages/shopMall/categroup/labelSet': {
    // The album's row for this manager also has a finishing button; here there is only the one for
    // sorting.
    screen: () => shown(import('./categories/CategoryManager.vue'), { side: 'mall' }),
    title: '管理分类',
    shape: 'chips',
    buttons: [{ text: '排序' }],
  },
  'pages/shopMall/categroup/labelsort': {
    screen: () => import('./categories/CategorySorter.vue'),
    query: { tree: maybe(record<CategoryLabel[]>()) },
    title: '分类排序',
  },
  'pages/shopMall/categroup/labelAdd': {
    screen: () => shown(import('./categories/CategoryEditor.vue'), { side: 'mall' }),
    query: category,
    title: '添加分类',
    buttons: [{ text: '完成', finishes: true }],
  },
  'pages/shopMall/categroup/catemain': {
    shape: 'grid',
    screen: () => import('./screens/Category.vue'),
    /** Of several categories names and `ids` are comma-joined; without any it shows all products. */
    query: { name: maybe(text), id: maybe(text), ids: maybe(text) },
    buttons: [{ text: '分享' }],
  },
  'pages/shopMall/person/ranking': {
    screen: () => import('./screens/Ranking.vue'),
    /** A second-level category narrows another shop's ranking. */
    query: { id: maybe(text), name: maybe(text) },
    title: '人气排行',
    shape: 'grid',
    buttons: [{ text: '分享' }, { text: '手动排序' }],
  },
  'pages/shopMall/cheap/index': {
    screen: () => import('./screens/Offers.vue'),
    title: '活动区',
    shape: 'products',
    buttons: [{ text: '转发   ' }, { text: '移到首页' }],
  },
  'pages/shopMall/cheap/addpro': {
    screen: () => import('./screens/OfferAdding.vue'),
    title: '添加商品',
    shape: 'products',
  },
  'pages/shopMall/person/cheatsetting/index': {
    screen: () => import('./screens/OfferSettings.vue'),
    title: '活动区设置',
    shape: 'products',
  },
} satisfies Record<string, RouteRow>
