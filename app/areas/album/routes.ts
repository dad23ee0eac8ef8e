import type { RouteRow } from '@/shell/routeTypes'
import { fromBottom } from '@/shell/popupSize'

export const albumRoutes = {
  'pages/home/gallery': { bar: 'custom' },
  'pages/home/start': { bar: 'transparent', noRebound: true, noBackArrow: true },
  'pages/home/oneself': {
    bar: 'transparent',
    buttons: [{ icon: 'share' }],
    pullDown: true,
    popups: [
      fromBottom('oneself', 'pages/home/subnvue/classify', 772),
      fromBottom('oneselfShare', 'popups/share', 200),
      fromBottom('oneselfShareNew', 'popups/shareNew', 200),
    ],
  },
  'pages/home/others': {
    bar: 'transparent',
    buttons: [{ icon: 'settings' }],
    pullDown: true,
    popups: [
      fromBottom('othersFilter', 'pages/home/subnvue/filterOthers', 548),
      fromBottom('othersClassify', 'pages/home/subnvue/classify', 772),
    ],
  },
  'pages/home/detail': {
    title: '详情',
    popups: [
      fromBottom('detailShare', 'popups/share', 200),
      fromBottom('detailBuyGoods', 'pages/home/subnvue/popup', 1200),
    ],
  },
  'pages/home/classify': {
    buttons: [{ text: '分享' }],
    pullDown: true,
    popups: [
      fromBottom('classifyShare', 'popups/share', 200),
      fromBottom('classifyShareNew', 'popups/classifyShareNew', 200),
    ],
  },
  'pages/home/complain': { title: '反馈' },
  'pages/home/photos': { title: '图集' },
  'pages/home/photo': { title: '图集' },
  'pages/home/tutorialMessage': { title: '教程', buttons: [{ icon: 'share' }] },
  'pages/home/batch/batchHome': { title: '批量管理' },
  'pages/home/batch/batch0': { title: '批量修改分类' },
  'pages/home/batch/batch1': { title: '批量修改价格' },
  'pages/home/batch/batch2': { title: '批量修改规格' },
  'pages/home/batch/batch3': { title: '批量修改文案' },
  'pages/home/batch/batch4': { title: '批量修改可见' },
  'pages/home/batch/skuAdd': { title: '添加规格', buttons: [{ text: '完成' }] },
  'pages/shopCar/shopCar': { title: '购物车', buttons: [{ text: '管理' }] },
  'pages/essay/essayRelease': { title: '发布' },
  'pages/essay/essayReleases': { title: '发布' },
  'pages/essay/essayRules': { title: '谁可以看', buttons: [{ text: '完成' }] },
  'pages/essay/essaySku': { title: '选择规格', buttons: [{ text: '编辑' }] },
  'pages/essay/essayTable': { title: '设置价格' },
  'pages/essay/essayTeam': { title: '团队素材同步', buttons: [{ text: '说明' }] },
  'pages/essay/essayTeamLabel': { title: '团队分类标签' },
  'pages/essay/redactEssay': {
    title: '编辑',
    popups: [fromBottom('essayRulesShare', 'popups/share', 200)],
  },
  'pages/essay/eassyTeamDet': {
    title: '说明',
    buttons: [{ icon: 'share' }],
    popups: [fromBottom('homeShare', 'popups/share', 200)],
  },
  'pages/essay/setGroup': {},
  'pages/essay/watermark/watermark': { title: '添加水印', buttons: [{ text: '保存' }] },
  'pages/essay/watermark/watermarkAdd': { title: '添加水印' },
  'pages/essay/watermark/watermarkAddText': {
    title: '添加文字',
    buttons: [{ text: '保存' }],
    noRebound: true,
  },
  'pages/essay/watermark/demo': {},
  'pages/kucun/kucun': { title: '库存' },
  'pages/kucun/kucunImport': { title: '导入' },
  'pages/kucun/kucunDet': { title: '库存管理', buttons: [{ text: '保存' }] },
  'pages/my/my': { title: '个人中心' },
  'pages/my/collect/collect': {
    title: '我的收藏',
    buttons: [{ text: '批量分享' }],
    popups: [fromBottom('collectShare', 'popups/share', 200)],
  },
  'pages/my/soldOut/soldOut': {
    title: '下架商品管理',
    popups: [fromBottom('soldOutShare', 'popups/share', 200)],
  },
} satisfies Record<string, RouteRow>
