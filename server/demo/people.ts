/*
 * Holds the people of the demo, from whom the accounts, shops and ties between them are seeded.
 * People refer to each other by name, and index.ts swaps names for ids while it fills a new
 * database. The names must therefore match letter for letter, which demo.test.ts checks for the
 * fields of this table.
 */
import type { ProductRow } from './products'
import {
  chaonanProducts,
  linxiProducts,
  marketProducts,
  qingheProducts,
  yunshangProducts,
} from './clothes'
import { bubuProducts, laozhouProducts, shiguangProducts } from './otherProducts'

/**
 * One account with what hangs on it. The initials should be two letters, because gallery.ts takes
 * the first two letters of an article number to find the shop's pictures.
 */
export interface DemoPerson {
  /**
   * Has to be unique and begin with demoPhones: the start command finds the accounts by phone, and
   * closing the demo ends the sessions of those with that prefix.
   */
  phone: string
  /** The first letters of the shop's article numbers, and the name of its pictures. */
  initials: string
  /**
   * Serves as the key for idOf, so it must be unique: two people with one name would end up with
   * the same id.
   */
  name: string
  /** Said of the account where the start command lists it. */
  role: string
  autograph: string
  wechat: string
  /**
   * Does not tell whether there are goods: 云裳小雅 has '1' without any products.
   */
  shopType: '0' | '1' | '2'
  /**
   * Place within a company or beside a shop. In the list the head of the company has '0', its
   * employee '88' and the shop below it '1.1', a levelCode that fronts.ts seeds. The head names
   * itself as its company.
   */
  sysLevel?: string
  /** Names in this list, exchanged for ids when they are stored. */
  company?: string
  staffName?: string
  /** The shop whose expert it is. */
  expertOf?: string
  forChildren?: true
  /**
   * Leave it out for people without goods: bannersOf tests only whether it is there, so even an
   * empty list would ask for three banners.
   */
  products?: ProductRow[]
  /** Shops whose products it lists, and how far its application there got. */
  sellsFor?: { [name: string]: 'approved' | 'applied' }
  /**
   * Runs one way only: four people follow 拾光饰品, which itself follows just 林夕女装.
   */
  follows: string[]
}

/**
 * Shared by all demo accounts and printed at the start beside those that exist, so it protects
 * nothing.
 */
export const demoPassword = 'velvora1'

/**
 * The start command lists the accounts in this order. Seeding happens only while the account table
 * is empty, so a person added here appears in new databases, not in ones already filled.
 */
export const demoPeople: DemoPerson[] = [
  {
    phone: '12000000001',
    initials: 'LX',
    name: '林夕女装',
    role: '独立卖家',
    autograph: '杭州四季青源头女装，每周二、周五上新\n实拍现货，支持一件代发',
    wechat: 'linxi_nvzhuang',
    shopType: '1',
    products: linxiProducts,
    follows: ['老周皮具', '步步鞋仓', '拾光饰品', '云裳服饰总部'],
  },
  {
    phone: '12000000002',
    initials: 'SS',
    name: '苏苏爱逛街',
    role: '买家',
    autograph: '',
    wechat: 'susu_0921',
    shopType: '0',
    follows: [
      '林夕女装',
      '拾光饰品',
      '步步鞋仓',
      '青禾童装',
      '小满优选',
      '阿May穿搭日记',
      '云裳服饰杭州武林店',
    ],
  },
  {
    phone: '12000000003',
    initials: 'XM',
    name: '小满优选',
    role: '合伙人（林夕女装已通过）',
    autograph: '宝妈小满，替你挑好每一件',
    wechat: 'xiaoman_mama',
    shopType: '2',
    sellsFor: { 林夕女装: 'approved', 老周皮具: 'approved', 拾光饰品: 'applied' },
    follows: ['林夕女装', '老周皮具', '拾光饰品'],
  },
  {
    phone: '12000000004',
    initials: 'YS',
    name: '云裳服饰总部',
    role: '公司总部（控货系统也用此账号登录）',
    autograph: '云裳服饰，全国二十六家门店',
    wechat: 'yunshang_hq',
    shopType: '1',
    sysLevel: '0',
    company: '云裳服饰总部',
    products: yunshangProducts,
    follows: ['林夕女装', '潮男研究所'],
  },
  {
    phone: '12000000005',
    initials: 'XY',
    name: '云裳小雅',
    role: '公司员工',
    autograph: '云裳服饰客户经理，上班时间秒回',
    wechat: 'yunshang_xiaoya',
    shopType: '1',
    sysLevel: '88',
    company: '云裳服饰总部',
    staffName: 'A07 小雅',
    follows: ['云裳服饰总部'],
  },
  {
    phone: '12000000006',
    initials: 'WL',
    name: '云裳服饰杭州武林店',
    role: '公司下级店铺',
    autograph: '武林广场地铁C口，欢迎到店试穿',
    wechat: 'yunshang_wulin',
    shopType: '1',
    sysLevel: '1.1',
    company: '云裳服饰总部',
    follows: ['云裳服饰总部', '林夕女装'],
  },
  {
    phone: '12000000007',
    initials: 'AM',
    name: '阿May穿搭日记',
    role: '达人',
    autograph: '158cm小个子穿搭，全网三十万姐妹的衣橱',
    wechat: 'amay_style',
    shopType: '2',
    sysLevel: '3',
    expertOf: '林夕女装',
    follows: ['林夕女装', '步步鞋仓', '拾光饰品', '云裳服饰总部'],
  },
  {
    phone: '12000000008',
    initials: 'LZ',
    name: '老周皮具',
    role: '独立卖家',
    autograph: '做了三十年包，只卖自己敢背的',
    wechat: 'laozhou_piju',
    shopType: '1',
    products: laozhouProducts,
    follows: ['林夕女装', '步步鞋仓'],
  },
  {
    phone: '12000000009',
    initials: 'BB',
    name: '步步鞋仓',
    role: '独立卖家',
    autograph: '温州工厂直发，鞋码问题包退换',
    wechat: 'bubu_shoes',
    shopType: '1',
    products: bubuProducts,
    follows: ['老周皮具', '潮男研究所', '林夕女装'],
  },
  {
    phone: '12000000010',
    initials: 'SG',
    name: '拾光饰品',
    role: '独立卖家',
    autograph: '把时光戴在身上',
    wechat: 'shiguang_shop',
    shopType: '1',
    products: shiguangProducts,
    follows: ['林夕女装'],
  },
  {
    phone: '12000000011',
    initials: 'CN',
    name: '潮男研究所',
    role: '独立卖家',
    autograph: '不追潮流，只做好穿的男装',
    wechat: 'chaonan_lab',
    shopType: '1',
    products: chaonanProducts,
    follows: ['步步鞋仓', '老周皮具'],
  },
  {
    phone: '12000000012',
    initials: 'QH',
    name: '青禾童装',
    role: '独立卖家',
    autograph: 'A类面料，妈妈放心',
    wechat: 'qinghe_kids',
    shopType: '1',
    products: qingheProducts,
    forChildren: true,
    follows: ['林夕女装', '小满优选'],
  },
  {
    phone: '12000000013',
    initials: 'GZ',
    name: '广州十三行新中国大厦三楼A区十二档口韩版女装一手货源批发',
    role: '名称很长的卖家',
    autograph: '凌晨四点开档，下午一点收档，五件起批',
    wechat: 'gz13hang_a12',
    shopType: '1',
    products: marketProducts,
    follows: ['林夕女装', '云裳服饰总部'],
  },
  {
    phone: '12000000014',
    initials: 'GX',
    name: '顾先生',
    role: '买家',
    autograph: '',
    wechat: 'gu_mr',
    shopType: '0',
    follows: [
      '潮男研究所',
      '步步鞋仓',
      '老周皮具',
      '阿May穿搭日记',
      '云裳服饰杭州武林店',
      '林夕女装',
    ],
  },
  {
    phone: '12000000015',
    initials: 'DD',
    name: '豆豆妈妈日常',
    role: '达人（阿May邀请）',
    autograph: '两个娃的妈，只晒自己买的',
    wechat: 'doudou_mama',
    shopType: '0',
    follows: ['阿May穿搭日记', '林夕女装', '青禾童装'],
  },
  {
    phone: '12000000016',
    initials: 'LU',
    name: '小鹿的衣柜',
    role: '达人（阿May邀请）',
    autograph: '通勤五天不重样',
    wechat: 'xiaolu_closet',
    shopType: '0',
    follows: ['阿May穿搭日记', '林夕女装'],
  },
]
