import type { SessionUser } from '@contract/families/loginApi'
import { config } from '@/shell/config'

/** Records whose shape belongs to the subject that fills them. */
type Row = Record<string, any>

/**
 * The signed-in account as the server told it last; what it may do says `account.ts`. `userId` is also the id of its own shop, and "-1"
 * while nobody is signed in.
 */
type UserInfo = Pick<SessionUser, 'userId' | 'token'> & Partial<SessionUser>

export const nobody = (): UserInfo => ({ userId: '-1', token: '' })

/** Shared by all tabs of the browser, and kept when it closes. */
export const sharedFields = () => ({
  userInfo: nobody(),
  loginInputPhone: '',
  /** "And" on Android, "iOS" on iOS. */
  system: '',
  popupFirst: 0 as number | string,
  phone: '',
  storeInfo: {} as Row,

  shopInfo: { name: '', head: '' },
  autograph: '',
  showVisitorPhone: false,
  expertList: [] as string[],
  openStore: false,
  /** Names of the two variant dimensions by shop id. */
  specsNameList: {} as Record<string, { specsOne: string; specsTwo: string }>,

  miniType: config.isProduction ? 0 : 2,
  carNum: '' as number | string,
  goodsPrice: '0',
  storedValue: '0',
  certificatesState: '0',
  /** The sales bill being composed. */
  billDetail: '' as Row | string,

  loginPhone: '',
  companyId: '',
  regionUserId: '',
  companyName: '',
  jurisdiction: '',
  isPwd: false,
})

/** Belong to one tab: two tabs may look at two shops and edit two products. */
export const tabFields = () => ({
  otherShopInfo: { name: '', head: '' },
  nowversion: '1.0.0',
  hasOnLaunch: false,
  teamId: '',
  /** The shop whose partner the user wants to become, and who invited them. */
  inviteShopUserId: '',
  inviteUserId: '',

  topLeft: '' as Row | string,
  topRight: '' as Row | string,
  center: '' as Row | string,
  bottomLeft: '' as Row | string,
  bottomRight: '' as Row | string,
  watermarkList: [] as any[],
  classifyList: [] as string[],
  classifyNameList: [] as string[],
  eassyShopMsg: {} as Row,
  essayRulesType: '0',
  essayRulesList: [] as any[],
  chosgroupid: [] as any[],
  colorList: [] as any[],
  sizeList: [] as any[],
  sizeListlm: '' as any,
  skuList: [] as any[],
  priceList: [] as any[],
  eassyShopPrice: '' as any,
  eassyShopkucun: [] as any[],
  eassyShopkucun1: [] as any[],
  zuheKuCUn1: [] as any[],
  zuheKuCUn2: [] as any[],
  teamList: [] as any[],
  teamLabelId: '',
  teamLabelName: '',
  takePrice: '111',
  specs: '',
  statement: '',
})

/** Never stored: they mean nothing after a reload. */
export const liveFields = () => ({
  socketobj: null as WebSocket | null,
})

export type Fields = ReturnType<typeof sharedFields> &
  ReturnType<typeof tabFields> &
  ReturnType<typeof liveFields>

export const setters = {
  SET_SHOPINFO: 'shopInfo',
  SET_PHONE: 'phone',
  SET_OPENSTORE: 'openStore',
  SET_WHOSEE: 'chosgroupid',
  SET_STOREIF: 'storeInfo',
  ZU_HE_KUCUN_1: 'zuheKuCUn1',
  ZU_HE_KUCUN_2: 'zuheKuCUn2',
  SET_SHOPPRICE: 'eassyShopPrice',
  SET_SHOPKUCUN1: 'eassyShopkucun1',
  SET_SHOPKUCUN: 'eassyShopkucun',
  SET_ESSAY_SHOPMSG: 'eassyShopMsg',
  SET_TAKEPRICE: 'takePrice',
  SET_POPUP_FIRST: 'popupFirst',
  SET_USER_INFO: 'userInfo',
  SET_TOP_LEFT: 'topLeft',
  SET_AUTOGRAPH: 'autograph',
  SET_TOP_RIGHT: 'topRight',
  SET_CENTER: 'center',
  SET_BOTTOM_LEFT: 'bottomLeft',
  SET_BOTTOM_RIGHT: 'bottomRight',
  SET_WATERMARK_LIST: 'watermarkList',
  SET_CLASSIFY_LIST: 'classifyList',
  SET_CLASSIFY_NAME_LIST: 'classifyNameList',
  SET_ESSAY_RULES_TYPE: 'essayRulesType',
  SET_ESSAY_RULES_LIST: 'essayRulesList',
  SET_COLOR_LIST: 'colorList',
  SET_SIZE_LIST: 'sizeList',
  SET_SIZELM_LIST: 'sizeListlm',
  SET_SKU_LIST: 'skuList',
  SET_PRICE_LIST: 'priceList',
  SET_TEAM_LIST: 'teamList',
  SET_TEAM_LABEL_ID: 'teamLabelId',
  SET_TEAM_LABEL_NAME: 'teamLabelName',
  SET_OTHER_SHOPINFO: 'otherShopInfo',
} as const satisfies Record<string, keyof Fields>

export type Setter = keyof typeof setters
export type ValueOf<S extends Setter> = S extends 'SET_USER_INFO'
  ? Fields['userInfo'] | ''
  : Fields[(typeof setters)[S]]
