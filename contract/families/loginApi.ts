import { needed, oneOf, text } from '../fields'
import { answers, post } from '../operation'

/** The signed-in user as every sign-in returns it; the phone keeps it whole. */
export interface SessionUser {
  userId: string
  token: string
  /** "1": the account belongs to a company. */
  isCompany: string
  sysLevel: string
  companyId: string
  staffName: string
  shopType: string
  accountType: string
  head: string
  name: string
}

export const loginApi = {
  /** Signs in by password ("1") or by a code sent to the phone ("2"). */
  appLogin: post(
    {
      phone: needed(11, '请输入手机号'),
      password: text(64),
      code: text(6),
      loginType: oneOf('1', '2'),
    },
    answers<SessionUser>(),
    { open: true },
  ),
}
