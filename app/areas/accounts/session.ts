import type { SessionUser } from '@contract/families/loginApi'
import { bindPushAlias, setBadge, turnPush } from '@/platform/push'
import { storage } from '@/platform/storage'
import { screensFor } from '@/session/signInFirst'
import {
  freshScreen,
  reopenScreens,
  restartAt,
  saveAll,
  screenPaths,
  startAnew,
} from '@/shell/stack'
import { beginAs, forgetAccount, remember, signedIn, store } from '@/session/store'
import { request } from '@/server/request'
import { closeSocket } from '@/server/socket'

/** Storage keys that stay, whoever signs in: what belongs to the phone, and unfinished work that names its owner. */
const lastingKeys = [
  'userList',
  'hideGuide',
  'yindaoShow',
  'askedScreen',
  'signature',
  'wechatNames',
  'remarks',
  'parkedBills',
  'savedBill',
  'unsentMessages',
  'goodsCards',
  'halfWritten',
  'wishes',
]

const heldSessions = () => storage.get<Record<string, SessionUser>>('sessions') ?? {}

/**
 * An account that is still signed in below a lone sign-in screen was signed in on another device.
 * The next person here is not to find that account, not even in the list of accounts; whoever is in
 * that list too has had both all along.
 */
function forgetReplaced(next: SessionUser) {
  const { userId } = store.userInfo
  if (!signedIn() || userId === next.userId || screenPaths()[0] !== 'pages/login/login') return
  const accounts = storage.get<{ userId: string }[]>('userList') ?? []
  if (accounts.some((account) => account.userId === next.userId)) return
  storage.set(
    'userList',
    accounts.filter((account) => account.userId !== userId),
  )
  storage.set('sessions', { ...heldSessions(), [userId]: undefined })
}

interface SignIn {
  /** As it was typed, for the list of accounts on this phone. */
  phone?: string
  /** The account was made just now: its shop begins with the guide. */
  fresh?: boolean
  /** The screen that opens after the sign-in. */
  next?: 'pages/shopMall/index' | 'pages/login/choseident'
}

/**
 * Every road into an account ends here: password, code, WeChat, registration, binding and the
 * account switch. The page is loaded anew, so nothing that somebody else has begun goes on for this one.
 */
export async function completeSignIn(user: SessionUser, options: SignIn = {}) {
  const { phone = '', fresh = false, next = 'pages/shopMall/index' } = options
  await saveAll()
  forgetReplaced(user)
  const staying = lastingKeys.filter((key) => !fresh || key !== 'hideGuide')
  // First of all it makes room: the next page knows only what finds a place here.
  storage.keepOnly(['state', 'sessions', ...staying])
  storage.set('sessions', { ...heldSessions(), [user.userId]: user })
  beginAs(user, phone)
  bindPushAlias(user.userId)
  const left = next === 'pages/shopMall/index' ? screensFor(user.userId) : [freshScreen(next)]
  // Another page would know of nobody.
  if (storage.isFleeting('state')) {
    closeSocket()
    forgetAccount()
    remember({ userInfo: user, loginInputPhone: phone })
    return reopenScreens(left)
  }
  startAnew(left)
  // Whoever waits for the sign-in goes on in no page.
  await new Promise(() => {})
}

/** The sign-in that this phone still holds for one of its accounts; none after a sign-out. */
export const heldSession = (userId: string): SessionUser | undefined => heldSessions()[userId]

/**
 * Every road out of an account. `keep` names storage keys that stay; without `tellServer` the
 * session has ended there already.
 */
export function endSession({ keep = [] as string[], tellServer = true } = {}) {
  if (tellServer) {
    const { userId, token } = store.userInfo
    void request.post('/api/loginApi/logOut', { userId, token }, { quiet: true })
  }
  closeSocket()
  forgetAccount()
  remember({})
  storage.keepOnly(['state', 'wechatNames', ...keep])
  turnPush(false)
  setBadge(0)
  restartAt('pages/login/login')
}
