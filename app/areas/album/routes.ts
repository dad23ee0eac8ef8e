import {
  fromBottom,
  maybe,
  number,
  ofFrame,
  oneOf,
  type PopupRow,
  type RouteRow,
  text,
  yesNo,
} from '@/shell/rows'

export const albumRoutes = {
  'pages/home/gallery': { bar: 'custom' },
  'pages/home/start': { bar: 'transparent', noRebound: true, noBackArrow: true },
  'pages/home/oneself': {
    shape: 'posts',
    bar: 'transparent',
    buttons: [{ icon: 'share' }],
    pullDown: true,
    popups: {
      oneself: 'pages/home/subnvue/classify',
      oneselfShare: 'popups/share',
      oneselfShareNew: 'popups/shareNew',
    },
  },
  'pages/home/others': {
    shape: 'posts',
    query: { id: text },
    bar: 'transparent',
    buttons: [{ icon: 'settings' }],
    pullDown: true,
    popups: {
      othersFilter: 'pages/home/subnvue/filterOthers',
      othersClassify: 'pages/home/subnvue/classify',
    },
  },
  'pages/home/detail': {
    screen: () => import('./screens/PostDetail.vue'),
    /** 1 opens the buying sheet at once. */
    query: { id: text, buy: maybe(oneOf(0, 1)) },
    title: '详情',
    shape: 'posts',
    popups: {
      detailShare: 'popups/share',
      detailBuyGoods: 'pages/home/subnvue/popup',
    },
  },
  'pages/home/classify': {
    buttons: [{ text: '分享' }],
    pullDown: true,
    popups: {
      classifyShare: 'popups/share',
      classifyShareNew: 'popups/classifyShareNew',
    },
  },
  'pages/home/complain': {
    /** 2: about a seller. */
    query: { type: maybe(oneOf(2)), sellerId: maybe(text) },
    title: '反馈',
  },
  'pages/home/photos': { title: '图集' },
  'pages/home/photo': { query: { productType: maybe(oneOf(1, 2)) }, title: '图集' },
  'pages/home/tutorialMessage': { title: '教程', buttons: [{ icon: 'share' }] },
  'pages/home/batch/batchHome': { title: '批量管理' },
  'pages/home/batch/batch0': { title: '批量修改分类' },
  'pages/home/batch/batch1': { title: '批量修改价格' },
  'pages/home/batch/batch2': { title: '批量修改规格' },
  'pages/home/batch/batch3': { title: '批量修改文案' },
  'pages/home/batch/batch4': { title: '批量修改可见' },
  'pages/home/batch/skuAdd': { title: '添加规格', buttons: [{ text: '完成', finishes: true }] },
  'pages/essay/essayRelease': {
    /** 1 a video; `imgLink`: addresses of pictures that it begins with, comma-joined. */
    query: {
      type: maybe(oneOf(0, 1)),
      teamId: maybe(text),
      spaceId: maybe(text),
      imgLink: maybe(text),
    },
    title: '发布',
    shape: 'form',
  },
  'pages/essay/essayReleases': { title: '发布' },
  'pages/essay/essayRules': { title: '谁可以看', buttons: [{ text: '完成', finishes: true }] },
  'pages/essay/essaySku': { title: '选择规格', buttons: [{ text: '编辑' }] },
  'pages/essay/essayTable': { title: '设置价格' },
  'pages/essay/essayTeam': { title: '团队素材同步', buttons: [{ text: '说明' }] },
  'pages/essay/essayTeamLabel': { title: '团队分类标签' },
  'pages/essay/redactEssay': {
    query: {
      id: text,
      /** Own posts are edited, others copied. */
      isMe: yesNo,
      /** Yuan on top of the prices of a copy; one that has them, if only 0, can be shared at once. */
      raise: maybe(number),
      /** The copy is for everybody. */
      share: maybe(yesNo),
      /** The copy goes to teams. */
      isTeam: maybe(oneOf(1)),
      /** What follows an edit: back to its list, or on to the mall. */
      types: maybe(oneOf('fenlei', 'bj', 'upstore')),
    },
    title: '编辑',
    shape: 'form',
    popups: { essayRulesShare: 'popups/share' },
  },
  'pages/essay/eassyTeamDet': {
    title: '说明',
    buttons: [{ icon: 'share' }],
    popups: { homeShare: 'popups/share' },
  },
  'pages/essay/setGroup': {},
  'pages/essay/watermark/watermark': {
    title: '添加水印',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/essay/watermark/watermarkAdd': { title: '添加水印' },
  'pages/essay/watermark/watermarkAddText': {
    title: '添加文字',
    buttons: [{ text: '保存', finishes: true }],
    noRebound: true,
  },
  'pages/essay/watermark/demo': {},
  'pages/kucun/kucun': { title: '库存' },
  'pages/kucun/kucunImport': { title: '导入' },
  'pages/kucun/kucunDet': { title: '库存管理', buttons: [{ text: '保存', finishes: true }] },
  'pages/my/collect/collect': {
    title: '我的收藏',
    buttons: [{ text: '批量分享' }],
    popups: { collectShare: 'popups/share' },
  },
  'pages/my/soldOut/soldOut': {
    title: '下架商品管理',
    popups: { soldOutShare: 'popups/share' },
  },
} satisfies Record<string, RouteRow>

export const albumPopups = {
  'pages/home/subnvue/popup': fromBottom(1200),
  'pages/home/subnvue/classify': fromBottom(772),
  'pages/home/subnvue/filter': fromBottom(548),
  'pages/home/subnvue/filterOthers': fromBottom(548),
  'pages/home/subnvue/raise': { at: 'centre', width: '90%', height: ofFrame(700) },
} satisfies Record<string, PopupRow>
