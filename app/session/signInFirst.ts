import { storage } from '@/platform/storage'
import { screenAddress } from '@/shell/address'
import {
  closeOverlays,
  freshScreen,
  leftScreens,
  restartAt,
  screenPaths,
  startAnew,
  type LeftScreen,
} from '@/shell/stack'
import { forgetAccount, isSomebody, store } from './store'

interface Left {
  screens: LeftScreen[]
  /** The account that was signed in there until now; no other one returns to it. */
  userId: string
  /** Where a guest went on to from there. */
  further?: LeftScreen
}
const key = 'askedScreen'
/** The storage key of what the own mall home showed last. */
export const homeKey = 'lastHome'
export const signIn = 'pages/login/login'
/** A guest sees this screen of a shared link first; it leads on to the sign-in. */
const look = 'pages/share/look'
const home = 'pages/shopMall/index'

/**
 * Asks for a sign-in, after which everything is as it was left, typed work too, or the screen opens
 * that a shared link has asked for.
 */
export function signInFirst(userId = '') {
  if ([signIn, look].includes(screenPaths()[0]!)) return
  const open = leftScreens()
  const over = open.findIndex(({ path }) => path === signIn)
  const screens = over < 0 ? open : open.slice(0, over)
  const asked = screens.some(({ path, shop }) => path !== home || shop)
  if (asked) storage.set(key, { screens, userId } satisfies Left)
  storage.remove(homeKey)
  closeOverlays()
  // Whoever sends its address on means what was shared.
  if (asked && !userId) restartAt(look, { link: screenAddress(screens.at(-1)!) })
  else restartAt(signIn)
}

/** The screen that a guest asked for, by a link that somebody has shared. */
export function askedScreen() {
  const left = storage.get<Left>(key)
  return left?.userId === '' ? left.screens.at(-1) : undefined
}

/** A guest signs in for something that the link has shown, or for the link itself. */
export function askFurther(further?: LeftScreen) {
  const left = storage.get<Left>(key)
  if (left) storage.set(key, { ...left, further } satisfies Left)
}

/** The mall home, or what this person was at when the sign-in ended. */
export function screensFor(userId: string): LeftScreen[] {
  const left = storage.get<Left>(key)
  storage.remove(key)
  if (!left || !['', userId].includes(left.userId)) return [freshScreen(home)]
  return [...left.screens, ...(left.further ? [left.further] : [])]
}

/** Another tab has signed in somebody else, or nobody any more. Nothing is saved here: it would be saved as theirs. */
export function followAccount(userId: string) {
  if (isSomebody(userId)) return startAnew(screensFor(userId))
  const before = store.userInfo.userId
  forgetAccount()
  signInFirst(before)
}
