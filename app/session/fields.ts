import type { SessionUser } from '@contract/families/loginApi'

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
  storeInfo: {} as Row,
  shopInfo: { name: '', head: '' },
  autograph: '',
  expertList: [] as string[],
  /** Names of the two variant dimensions by shop id. */
  specsNameList: {} as Record<string, { specsOne: string; specsTwo: string }>,

  carNum: '' as number | string,
})

/** Never stored: they mean nothing after a reload. */
export const liveFields = () => ({
  socketobj: null as WebSocket | null,
  /** The mall home has greeted whoever has started the app. */
  hasOnLaunch: false,
})

export type Fields = ReturnType<typeof sharedFields> & ReturnType<typeof liveFields>

export const setters = {
  SET_SHOPINFO: 'shopInfo',
  SET_STOREIF: 'storeInfo',
  SET_AUTOGRAPH: 'autograph',
  SET_USER_INFO: 'userInfo',
} as const satisfies Record<string, keyof Fields>

export type Setter = keyof typeof setters
export type ValueOf<S extends Setter> = S extends 'SET_USER_INFO'
  ? Fields['userInfo'] | ''
  : Fields[(typeof setters)[S]]
