import type { SessionUser } from '@contract/families/loginApi'
import { config } from '@/shell/config'

/** Records whose shape belongs to the subject that fills them. */
type Row = Record<string, any>

/**
 * The signed-in account as the server told it last; `account.ts` says what it may do. `userId` is
 * also the id of its own shop, and "-1" while nobody is signed in.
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

/** Belong to one tab: two tabs may look at two shops. */
export const tabFields = () => ({
  otherShopInfo: { name: '', head: '' },
  nowversion: '1.0.0',
  hasOnLaunch: false,
  teamId: '',
  /** The shop whose partner the user wants to become, and who invited them. */
  inviteShopUserId: '',
  inviteUserId: '',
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
  SET_STOREIF: 'storeInfo',
  SET_POPUP_FIRST: 'popupFirst',
  SET_USER_INFO: 'userInfo',
  SET_AUTOGRAPH: 'autograph',
  SET_OTHER_SHOPINFO: 'otherShopInfo',
} as const satisfies Record<string, keyof Fields>

export type Setter = keyof typeof setters
export type ValueOf<S extends Setter> = S extends 'SET_USER_INFO'
  ? Fields['userInfo'] | ''
  : Fields[(typeof setters)[S]]
