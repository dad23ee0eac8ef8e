/*
 * Signs people up and in by password, texted code or WeChat, resets forgotten passwords, moves an
 * account to another phone and ends sessions. Registering, signing in by code and resetting share
 * one pattern: acceptCode runs on the plain connection, then useAcceptedCode runs within the
 * transaction that changes the account, so the code is spent together with the change. Password
 * sign-in goes through countGuess instead, which counts the try before the password is compared.
 * Changing the phone takes four calls, and the last relies on the code accepted in the second.
 */
import { loginApi, type SessionUser } from '@contract/families/loginApi'
import { codePurposes, signInProofs } from '@contract/rules/signIn'
import { answer } from '../answer'
import type { Context } from '../context'
import type { Db } from '../db/connection'
import { transaction } from '../db/transaction'
import {
  accountByPhone,
  readAccount,
  changeAccount,
  createAccount,
  isPhoneProved,
  newPassword,
  provePhone,
  refuseTakenPhone,
  signIn,
} from '../domain/accounts/accounts'
import {
  acceptCode,
  sendCode,
  useAcceptedCode,
  useCode,
  wasJustUsed,
} from '../domain/accounts/codes'
import { askRemoval } from '../domain/accounts/removal'
import { countTry, forgetTries, takeBackTry } from '../domain/accounts/tries'
import {
  accountOfWechat,
  confirmWechat,
  hasOtherWechat,
  noteWechat,
  sharedIdOf,
  useWechatGrant,
} from '../domain/accounts/wechat'
import { chooseShopType } from '../domain/owner/shopType'
import { isFromOutside } from '../http/address'
import { passwordFits } from '../passwords'
import { found, refuse } from '../refusal'
import { endSession, endSessionsOf, isUsedFrom } from '../sessions'
import { version } from '../settings'

/**
 * One wording for the three places where a phone without an account ends the call: asking for a
 * code, signing in by code and setting a new password.
 */
const unknownPhone = '该手机号尚未注册'
/**
 * What wxLogin answers when the WeChat identity has no account yet. It keeps the full shape with
 * blanks, so the app tells it by the empty userId and token and not by a refusal.
 */
const noSession: SessionUser = {
  userId: '',
  token: '',
  isCompany: '0',
  sysLevel: '',
  companyId: '',
  jumpShopId: '',
  isExpert: false,
  staffName: '',
  shopType: '',
  accountType: '',
  head: '',
  name: '',
}

/**
 * Both registerAccount and registerSetPassword are called with this, since one function serves the
 * two.
 */
interface Registration {
  phone: string
  code: string
  password: string
}
/** Deriving a password's hash takes long: no transaction is open meanwhile. */
async function register({ phone, code, password }: Registration, { db, ...place }: Context) {
  // A repeat needs all three: an account at the phone, this code just used to register, and a
  // password that fits. If one is lacking, the call goes on like a first one.
  const known = await accountByPhone(db, phone)
  // Asked again, because the answer was lost: the account is there already, and is theirs.
  if (known && (await wasJustUsed(db, phone, codePurposes.register, code)))
    if (await passwordFits(password, known.passwordHash))
      return transaction(db, (tx) => signIn(tx, known.id, place))
  await refuseTakenPhone(db, phone)
  // Accepted but not yet used: a code that isn't right ends the call before the slow hash is
  // derived.
  await acceptCode(db, phone, codePurposes.register, code, place.from)
  const passwordHash = await newPassword(password, phone)
  return transaction(db, async (tx) => {
    // Spent in the same transaction as the account is made, so that both stand or fall together.
    await useAcceptedCode(tx, phone, codePurposes.register)
    // Asked a second time because another registration may have taken the phone while the hash was
    // being derived.
    await refuseTakenPhone(tx, phone)
    // The name is made from the last four digits: a phone ending in 5678 gives 用户5678.
    const { id } = await createAccount(tx, { phone, name: `用户${phone.slice(-4)}`, passwordHash })
    return signIn(tx, id, place)
  })
}

/**
 * Each address has a few tries at a phone. Beside that strangers share theirs: those at one phone from
 * anywhere, and those from one address at any phone. Where its owner is at home they lock nobody out.
 * Answers what takes the try back, should it prove right.
 */
async function countGuess(db: Db, phone: string, userId: string | undefined, from: string) {
  // Two keys give three counts: the first joined with the address, the first alone, and the second
  // alone.
  const [atPhone, fromThere] = [`password ${phone}`, `passwords from ${from}`]
  // Counted for everybody, also where the owner is at home: 8 tries for this phone from this
  // address.
  await countTry(db, `${atPhone} ${from}`, { most: 8 })
  // Without an account userId is undefined and nobody is at home, so guesses at unknown phones are
  // counted as a stranger's.
  const atHome = userId && (await isUsedFrom(db, userId, from))
  // An address that isn't from outside spends the phone's 60 tries but not the 40 an hour of its
  // own, which it may share with others.
  const shared = !atHome && isFromOutside(from)
  if (!atHome) await countTry(db, atPhone, { most: 60 })
  if (shared) await countTry(db, fromThere, { most: 40, minutes: 60 })
  // To be called only once the password has proved right. The phone's tries are forgotten, while
  // the address gets back just this one, so its wrong guesses at other phones stay counted.
  return async () => {
    await forgetTries(db, atPhone)
    if (shared) await takeBackTry(db, fromThere)
  }
}

/** The address that asks for a code; "" where it says nothing, or the phone's owner is at home there. */
async function strangeLine(db: Db, phone: string, from: string) {
  if (!isFromOutside(from)) return ''
  const owner = await accountByPhone(db, phone)
  // A phone without an account has no owner to be at home, so the address is answered for it too.
  return owner && (await isUsedFrom(db, owner.id, from)) ? '' : from
}

export default answer(loginApi, {
  async sendCode({ phone, type }, { db, from }) {
    // Registering needs a free phone; a new password and signing in need a registered one. A code
    // of another type is sent either way, which wxBindingPhone needs, as it serves phones with and
    // without an account.
    if (type === codePurposes.register) await refuseTakenPhone(db, phone)
    if (type === codePurposes.password || type === codePurposes.signIn)
      found(await accountByPhone(db, phone), unknownPhone)
    return sendCode(db, phone, type, await strangeLine(db, phone, from))
  },

  async appLogin({ phone, password, code, loginType }, { db, ...place }) {
    if (loginType === signInProofs.code) {
      await acceptCode(db, phone, codePurposes.signIn, code, place.from)
      return transaction(db, async (tx) => {
        // Within one transaction with the lookup and the sign-in: if the phone turns out to have
        // no account, the code isn't spent.
        await useAcceptedCode(tx, phone, codePurposes.signIn)
        const { id } = found(await accountByPhone(tx, phone), unknownPhone)
        // Receiving the code shows that the phone is theirs. logOut asks for this proof before an
        // account can be removed.
        await provePhone(tx, id)
        return signIn(tx, id, place)
      })
    }
    const user = await accountByPhone(db, phone)
    // Counted before the comparison, so that guesses sent at the same moment are each counted
    // before they learn anything.
    const right = await countGuess(db, phone, user?.id, place.from)
    // An unknown phone goes through the same comparison and gets the same words as a wrong
    // password, so this reply doesn't tell which phones are registered. Whatever the comparison
    // gives, !user refuses it.
    if (!(await passwordFits(password, user?.passwordHash ?? '')) || !user)
      return refuse('手机号或密码错误')
    // Reached only with the right password; a failed guess leaves all its counts in place.
    await right()
    return transaction(db, (tx) => signIn(tx, user.id, place))
  },

  async wxLogin({ openId, unionId, wxCode }, { db, ...place }) {
    const grant = await confirmWechat(db, wxCode, { openId, unionId })
    const user = await accountOfWechat(db, grant)
    // Returns before useWechatGrant, so the grant isn't spent and wxBindingPhone can be called
    // next with the same wxCode.
    if (!user) return noSession
    await useWechatGrant(db, wxCode, { openId, unionId })
    await noteWechat(db, user.id, grant)
    return signIn(db, user.id, place)
  },

  async wxBindingPhone({ openId, unionId, wxCode, phone, code, name, head }, { db, ...place }) {
    const grant = await confirmWechat(db, wxCode, { openId, unionId })
    // Comes before the grant is used: a mistyped code ends the call while the WeChat grant is
    // still there for the next attempt.
    await useCode(db, phone, codePurposes.wechat, code, place.from)
    await useWechatGrant(db, wxCode, { openId, unionId })
    const user = await accountByPhone(db, phone)
    const bound = await accountOfWechat(db, grant)
    // Binding the same account again passes. Where the phone has no account, user?.id is
    // undefined, so a WeChat identity that already has an account is refused.
    if (bound && bound.id !== user?.id) refuse('该微信已绑定其他手机号')
    // A grant without a shared id keeps the one the account has, where there is one, and doesn't
    // blank it out.
    const wechat = { openId, unionId: sharedIdOf(grant) || user?.unionId, wechatName: name }
    if (!user) {
      // Spreading splits by code point, so the cut at 15 never halves an emoji. A name of spaces
      // only falls back to 用户 and the last four digits; wechatName keeps the name as it was sent.
      const shown = [...name.trim()].slice(0, 15).join('') || `用户${phone.slice(-4)}`
      const made = await createAccount(db, { ...wechat, phone, name: shown, head, shopType: '0' })
      await noteWechat(db, made.id, grant)
      return signIn(db, made.id, place)
    }
    // Must come before changeAccount, which would otherwise write this openId over the other
    // WeChat's.
    if (await hasOtherWechat(db, user, grant)) refuse('该手机号已绑定其他微信，请直接用手机号登录')
    await changeAccount(db, user.id, wechat)
    await provePhone(db, user.id)
    await noteWechat(db, user.id, grant)
    return signIn(db, user.id, place)
  },

  registerAccount: register,
  registerSetPassword: register,
  // Accepting doesn't use the code up: register is sent the same one with the password, accepts it
  // again and then spends it.
  async registerCheckCode({ phone, code }, { db, from }) {
    await acceptCode(db, phone, codePurposes.register, code, from)
  },

  async forgetPasswordCheckCode({ phone, code }, { db, from }) {
    await acceptCode(db, phone, codePurposes.password, code, from)
    return { phone }
  },
  async forgetPasswordSetPassword({ phone, code, password }, { db, caller, from }) {
    // Asked again, because the answer was lost: it is the password already.
    if (await wasJustUsed(db, phone, codePurposes.password, code)) {
      const known = await accountByPhone(db, phone)
      // A code just used, but with a different password, is no repeat and goes on to acceptCode
      // like a first call.
      if (await passwordFits(password, known?.passwordHash ?? '')) return
    }
    await acceptCode(db, phone, codePurposes.password, code, from)
    // Derived before the transaction opens, as in register.
    const passwordHash = await newPassword(password, phone)
    await transaction(db, async (tx) => {
      await useAcceptedCode(tx, phone, codePurposes.password)
      const user = found(await accountByPhone(tx, phone), unknownPhone)
      await provePhone(tx, user.id)
      await changeAccount(tx, user.id, { passwordHash })
      // Earlier wrong guesses no longer hold the owner back. The key has to stay the same as the
      // one countGuess builds.
      await forgetTries(tx, `password ${phone}`)
      // Who changes it while signed in stays so; anybody else in this account is out.
      if (caller.userId !== user.id) await endSessionsOf(tx, user.id)
    })
  },

  updateAccountType: (choice, { caller, db }) => chooseShopType(db, caller, choice),

  // First of four steps: proves the phone the account has now. No address is passed, since the
  // phone has just been found to be the caller's own.
  async updateBindingPhoneOne({ phone }, { caller, db }) {
    await refuseOtherPhone(db, caller.userId, phone)
    return sendCode(db, phone, 'old', '')
  },
  async updateBindingPhoneTwo({ phone, code }, { caller, db, from }) {
    await refuseOtherPhone(db, caller.userId, phone)
    // Only accepted here; updateBindingPhoneFour spends it.
    await acceptCode(db, phone, 'old', code, from)
  },
  async updateBindingPhoneThree({ phone }, { caller, db, from }) {
    await refusePhoneInUse(db, caller.userId, phone)
    // The phone has no account at this point, so strangeLine answers the address whenever it is
    // from outside.
    return sendCode(db, phone, 'new', await strangeLine(db, phone, from))
  },
  async updateBindingPhoneFour({ phone, code }, { caller, db, from }) {
    const own = await readAccount(db, caller.userId)
    // Asked again, because the answer was lost.
    if (own.phone === phone) return
    await useCode(db, phone, 'new', code, from)
    // Looked up under the phone stored in the account, not one the request names, so the last step
    // can't go around the code for the old phone.
    await useAcceptedCode(db, own.phone, 'old')
    // Asked again, because someone may have taken the phone since the third step.
    await refusePhoneInUse(db, caller.userId, phone)
    await provePhone(db, caller.userId)
    await changeAccount(db, caller.userId, { phone })
  },

  // Signing out without a session ends quietly, while removing an account without one is refused.
  async logOut({ removeAccount, agreed }, { caller, db }) {
    if (removeAccount) {
      if (!caller.userId) refuse('登录已过期，请重新登录后再注销')
      // Nobody gives up what isn't theirs: the phone's owner could neither sign in nor sign up.
      if (!(await isPhoneProved(db, caller.userId))) refuse('请退出后用短信验证码登录，再注销账号')
      await askRemoval(db, caller.userId, agreed)
    } else if (caller.userId) await endSession(db, caller)
  },

  async doGetVersion() {
    return { versionCode: version, isForce: false, path: '', wgtPath: '' }
  },

  // Only type '2' has pages, album-1.svg to album-3.svg. Other types get an empty list and no
  // refusal.
  async doGetGuidePage({ type }) {
    const pages = type === '2' ? [1, 2, 3] : []
    return { list: pages.map((page) => `/static/site/guide/album-${page}.svg`) }
  },
})

/**
 * An account at the phone refuses it whoever owns it; ownership only picks the words. A free phone
 * passes in silence.
 */
async function refusePhoneInUse(db: Db, userId: string, phone: string) {
  const user = await accountByPhone(db, phone)
  if (user) refuse(user.id === userId ? '新手机号与当前手机号相同' : '该手机号已被其他账号使用')
}

/**
 * Compares with the stored phone, so the first two steps can't be aimed at somebody else's number.
 */
async function refuseOtherPhone(db: Db, userId: string, phone: string) {
  if ((await readAccount(db, userId)).phone !== phone) refuse('请使用当前登录手机号')
}
