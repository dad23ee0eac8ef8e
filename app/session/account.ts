import { accountOf, may, type AccountCodes, type Right } from '@contract/rules/account'
import { remember, store } from './store'

/** The signed-in account, as the server has told it last. */
export const account = () => accountOf(store.userInfo)

/** The shop's own name is known once its home was read; a screen opened by its link comes before that. */
export const ownShopName = () => store.shopInfo.name || store.userInfo.name || ''

export const mayI = (right: Right) => may(account().kind, right)

/** The server has told who the signed-in account is by now. */
export function noteAccount(codes: Partial<AccountCodes> & { staffName?: string }) {
  remember({ userInfo: { ...store.userInfo, ...codes } })
}
