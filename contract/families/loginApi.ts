import { flag, me, mobile, needed, oneOf, optional, picture, text } from '../fields'
import { answers, get, post } from '../operation'
import type { AccountCodes } from '../rules/account'
import { codePurposes } from '../rules/signIn'

/** The signed-in user as every sign-in returns it; the phone keeps it whole. */
export interface SessionUser extends AccountCodes {
  userId: string
  token: string
  /** "1": the account belongs to a company. */
  isCompany: string
  staffName: string
  accountType: string
  head: string
  name: string
}

interface VersionInfo {
  /** Major, minor and patch, joined by dots. */
  versionCode: string
  /** Installed without asking. */
  isForce: boolean
  /** The installation package, where there is one for this system. */
  path: string
  wgtPath: string
}

const code = needed(6, '请输入验证码')
const password = needed(64, '请输入密码')
const wechat = needed(100, '微信授权已失效，请重新登录')
const ownTransaction = { open: true, reads: true }
/** Operations that tell who is registered, or send a message to any phone. */
const scarce = { hourly: 40 }

export interface SentCode {
  /** How many more this phone can get today. */
  left: number
  /** How many of them within the hour. */
  leftThisHour: number
  /** Seconds in which it gets no other one, whatever for. */
  pause: number
}

export const loginApi = {
  /** `type`: "1" a new account, "2" a new password, "3" signing in, "4" other checks, "5" binding WeChat, "6" parcels. */
  sendCode: post(
    { phone: mobile, type: oneOf(...Object.values(codePurposes)) },
    answers<SentCode>(),
    {
      ...ownTransaction,
      ...scarce,
    },
  ),
  /** Signs in by password ("1") or by a code sent to the phone ("2"). */
  appLogin: post(
    { phone: mobile, password: text(64), code: text(6), loginType: oneOf('1', '2') },
    answers<SessionUser>(),
    ownTransaction,
  ),
  /** `wxCode` is WeChat's one-time code. A `userId` of "" says that nobody is bound to this WeChat. */
  wxLogin: post({ openId: wechat, unionId: wechat, wxCode: wechat }, answers<SessionUser>(), {
    open: true,
  }),
  /** Binds a WeChat to the account of a phone, which is made if there is none. */
  wxBindingPhone: post(
    {
      openId: wechat,
      unionId: wechat,
      wxCode: wechat,
      phone: mobile,
      code,
      name: text(50),
      head: picture(),
    },
    answers<SessionUser>(),
    { open: true },
  ),
  registerAccount: post({ phone: mobile, code, password }, answers<SessionUser>(), {
    ...ownTransaction,
    ...scarce,
  }),
  registerCheckCode: post({ phone: mobile, code }, undefined, { open: true }),
  registerSetPassword: post({ phone: mobile, code, password }, answers<SessionUser>(), {
    ...ownTransaction,
    ...scarce,
  }),
  forgetPasswordCheckCode: post({ phone: mobile, code }, answers<{ phone: string }>(), {
    open: true,
  }),
  forgetPasswordSetPassword: post({ phone: mobile, code, password }, undefined, ownTransaction),
  /** The own shop as a seller's ("1") or a partner's ("2"); without `shopType` a new one is a seller's. */
  updateAccountType: post({
    userId: me,
    accountType: text(2),
    shopType: optional(oneOf('1', '2')),
  }),

  /** A change of phone: a code to the current one, its check, a code to the new one, the change. */
  updateBindingPhoneOne: post({ userId: me, phone: mobile }, answers<SentCode>(), { reads: true }),
  updateBindingPhoneTwo: post({ phone: mobile, code }),
  updateBindingPhoneThree: post({ userId: me, phone: mobile }, answers<SentCode>(), {
    reads: true,
    ...scarce,
  }),
  updateBindingPhoneFour: post({ userId: me, phone: mobile, code }),

  /**
   * Signs out, also where the session has ended before. Only `removeAccount` asks for the removal; what
   * would be lost with it is asked first, and `agreed` is the question that got a yes.
   */
  logOut: post(
    {
      userId: text(40),
      token: text(100),
      removeAccount: flag,
      agreed: optional(text(500)),
    },
    undefined,
    { open: true },
  ),
  /** `type`: "1" Android, "2" iOS. */
  doGetVersion: get({ type: text(1) }, answers<VersionInfo>(), { open: true }),
  /** Pictures that explain the mall ("1") or the album ("2") to newcomers. */
  doGetGuidePage: get({ type: text(1) }, answers<{ list: string[] }>(), { open: true }),
}
