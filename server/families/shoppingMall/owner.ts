import { owner } from '@contract/families/shoppingMall/owner'
import { answer } from '../../answer'
import { changeAccount, provePhone, readAccount } from '../../domain/accounts/accounts'
import { acceptCode, useAcceptedCode, wasJustUsed } from '../../domain/accounts/codes'
import { ownerSummary } from '../../domain/owner/ownerCentre'
import { switchShopType } from '../../domain/owner/shopType'
import { setLayout, shopLayout } from '../../domain/storefront/layout'
import { refuseNewPassword, setPayPassword } from '../../domain/wallet/payPassword'
import { refuse } from '../../refusal'

export default answer(owner, {
  doGetUserInfo: (_, { caller, db }) => ownerSummary(db, caller, true),
  doGetUserInfoByBuy: (_, { caller, db }) => ownerSummary(db, caller, false),
  updateName: ({ name }, { caller, db }) => changeAccount(db, caller.userId, { name: name.trim() }),
  updateHead: ({ head }, { caller, db }) => changeAccount(db, caller.userId, { head }),

  layoutSettings: (_, { caller, db }) => shopLayout(db, caller.userId),
  updateLayoutSettings: ({ userId: _, ...wish }, { caller, db }) =>
    setLayout(db, caller.userId, wish),
  async shopTypeSwitch({ shopType, agreed }, { caller, db }) {
    return { state: (await switchShopType(db, caller, shopType, agreed)) ? 0 : 1 }
  },

  async forgetPasswordCheckCode({ phone, code }, { caller, db }) {
    const own = await readAccount(db, caller.userId)
    if (phone !== own.phone) refuse('请使用当前账号的手机号')
    await acceptCode(db, own.phone, '2', code, own.id, own.id)
  },
  async forgetPasswordSetPassword({ phone, password }, { caller, db }) {
    const own = await readAccount(db, caller.userId)
    if (phone !== own.phone) refuse('请使用当前账号的手机号')
    // Asked again, because the answer was lost: it is the password already.
    if (await wasJustUsed(db, own.phone, '2', undefined, own.id))
      return refuseNewPassword(db, own.id, password)
    await useAcceptedCode(db, own.phone, '2', own.id)
    await provePhone(db, own.id)
    await setPayPassword(db, caller.userId, password)
  },
})
