import { storage } from '@/platform/storage'
import { openScreen, restartAt, topScreen, type SavedScreen } from './stack'

interface Asked extends Pick<SavedScreen, 'path' | 'query' | 'shop'> {
  /** Who was signed in there until now; nobody else returns to it. */
  userId: string
}
const key = 'askedScreen'

/** Whoever must sign in first comes to the screen that was asked for, by a shared link for one. */
export function signInFirst(userId = '') {
  const { path, query, shop } = topScreen()!
  if (path === 'pages/login/login') return
  if (path !== 'pages/shopMall/index' || shop) storage.set(key, { path, query, shop, userId })
  restartAt('pages/login/login')
}

/** The mall home, with the screen that was asked for on top. */
export function enterMall(userId: string) {
  const asked = storage.get<Asked>(key)
  storage.remove(key)
  restartAt('pages/shopMall/index')
  if (asked && ['', userId].includes(asked.userId)) openScreen(asked.path, asked.query, asked.shop)
}
