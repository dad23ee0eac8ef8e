import type { SessionUser } from '@contract/families/loginApi'
import { bindPushAlias, setBadge, turnPush } from '@/platform/push'
import { storage } from '@/platform/storage'
import { enterMall } from '@/session/signInFirst'
import { restartAt, screenPaths } from '@/shell/stack'
import { forgetAccount, nobody, remember, signedIn, store } from '@/session/store'
import { request } from '@/server/request'
import { closeSocket } from '@/server/socket'

/** Storage keys that belong to the phone, whoever is signed in. */
const phoneKeys = ['userList', 'hideGuide', 'yindaoShow', 'askedScreen']
/** Storage keys of unfinished work, which waits for the same person. */
const ownKeys = [
  'remarks',
  'billDetail',
  'savedBill',
  'unsentMessages',
  'goodsCards',
  'halfWritten',
  'wishes',
]

function clearStorage(keep: string[]) {
  // Names at WeChat outlive every account of the app.
  const kept = [...keep, 'wechatNames'].map((key) => [key, storage.get(key)] as const)
  storage.clear()
  for (const [key, value] of kept) if (value !== undefined) storage.set(key, value)
}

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

/** The same person was here until the sign-in ended by itself. */
function returns({ userId }: SessionUser) {
  const before = signedIn() ? store.userInfo.userId : storage.get('askedScreen')?.userId
  return userId === before
}

function leaveAccount() {
  closeSocket()
  forgetAccount()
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
 * account switch. Nothing of whoever was signed in before remains but what belongs to the phone.
 */
export function completeSignIn(user: SessionUser, options: SignIn = {}) {
  const { phone = '', fresh = false, next = 'pages/shopMall/index' } = options
  forgetReplaced(user)
  const sessions = heldSessions()
  const own = returns(user) ? ownKeys : []
  leaveAccount()
  clearStorage([...phoneKeys.filter((key) => !fresh || key !== 'hideGuide'), ...own])

  storage.set('sessions', { ...sessions, [user.userId]: user })
  remember({ userInfo: user, loginInputPhone: phone })
  bindPushAlias(user.userId)
  turnPush(true)
  if (next === 'pages/shopMall/index') enterMall(user.userId)
  else restartAt(next)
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
  leaveAccount()
  clearStorage(keep)
  remember({ userInfo: nobody() })
  turnPush(false)
  setBadge(0)
  restartAt('pages/login/login')
}
