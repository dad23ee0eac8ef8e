import { computed, nextTick, shallowReactive, shallowRef, type InjectionKey } from 'vue'
import { screenAddress, screenOfAddress } from './address'
import {
  align,
  depthWanted,
  followScreens,
  historyDepth,
  keepEntries,
  ownMove,
  travel,
} from './browserHistory'
import { leaveField } from './leaveField'
import { endPage, isPageOver } from './pageEnd'
import { savedScreens } from './savedScreens'
import type { Opening, ScreenPath } from './routes'
import type { BarState } from './bar'
import { somethingMoves } from './strayTap'
import { homeOfTabs } from './tabs'

export type Query = Record<string, unknown>
interface BackAsked {
  /** The phone's back key or gesture or the browser's back, not an arrow on the screen. */
  phoneKey: boolean
}

export interface ScreenHooks {
  show: () => unknown
  hide: () => unknown
  close: () => unknown
  /** The screen comes back in place of another tab. */
  tabShown: () => unknown
  pullDown: () => unknown
  reachBottom: () => unknown
  barButton: (index: number) => unknown
  search: (text: string) => unknown
  searchInput: (text: string) => unknown
  backAsked: (asked: BackAsked) => unknown
  /** A picker above has answered. */
  answered: () => unknown
}

/** The part of a screen that is remembered through a reload. */
export interface SavedScreen {
  id: number
  path: ScreenPath
  query: Query
  /** The shop in view; none means the own one. */
  shop: string
  /** The tabs of a shop share one place in the stack. */
  slot: number
}

export interface PopupWindow {
  id: number
  path: string
  /** The properties of its component. */
  question: object
  open: boolean
  /** Only the first answer counts; without one it was just closed. */
  close: (answer?: unknown) => void
}

export interface Screen extends SavedScreen {
  hooks: { [K in keyof ScreenHooks]?: Set<ScreenHooks[keyof ScreenHooks]> }
  /** The component has been set up at least once. */
  mounted: boolean
  /** A tap or a search on the bar that came before that. */
  tapped?: () => void
  closed: boolean
  /** Its work is done and said so: it closes by itself, and a back asks nothing any more. */
  finished?: boolean
  bar?: BarState
  /** At most one window is open; those before it are sliding away. */
  windows: PopupWindow[]
  /** The answers of pickers by their paths, until they are heard. */
  answers: Map<string, { answer: unknown; asked: Query }>
  scroller?: HTMLElement
  scrolledTo?: number
  /** Notes how far its parts are scrolled, before it leaves the page. */
  keepPlaces?: () => void
  toTop?: () => void
}

export const screenKey: InjectionKey<Screen> = Symbol('screen')

/** The open screens, the top one last. This list is the truth; the browser's history follows it. */
export const screens = shallowRef<Screen[]>([])
export const topScreen = () => screens.value.at(-1)
/** Living tabs that aren't shown. They go with their slot. */
export const parked = shallowRef<Screen[]>([])
/** How many screens lie below; that of a parked tab is its slot's. */
export const depthOf = ({ slot }: Screen) =>
  screens.value.findIndex((screen) => screen.slot === slot)
const paths = computed(() => screens.value.map((screen) => screen.path))
export const screenPaths = () => paths.value

/** The screen that is sliding away or being covered at this moment. */
export const passing = shallowRef<{ screen: Screen; move: 'push' | 'back' }>()
const slideTime = 240
/** Some grow dizzy of it, and have told their phone so. */
const mayMove = () => !matchMedia('(prefers-reduced-motion: reduce)').matches

let lastId = 0
/** Screens closed by a back, for the browser's forward; the next one to open comes first. */
let ahead: SavedScreen[] = []

function alive(saved: SavedScreen): Screen {
  lastId = Math.max(lastId, saved.id)
  return {
    ...saved,
    hooks: {},
    mounted: false,
    closed: false,
    windows: shallowReactive([]),
    answers: new Map(),
  }
}

const savedOf = ({ id, path, query, shop, slot }: Screen): SavedScreen => ({
  id,
  path,
  query,
  shop,
  slot,
})

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value))

function opened(path: ScreenPath, query: unknown, shop: string, slot = lastId + 1) {
  const id = lastId + 1
  savedScreens.forget(new Set([id]))
  return alive({ id, path, query: copy(query ?? {}) as Query, shop, slot })
}

/** What is done isn't there again when the app starts anew before it has closed. */
const unfinished = () => screens.value.filter(({ finished }) => !finished)

let shown: Screen | undefined

function change(next: Screen[], move?: 'push' | 'back', tabs = parked.value) {
  if (isPageOver()) return
  const before = [...parked.value, ...screens.value]
  const leaving = before.at(-1)
  leaving?.keepPlaces?.()
  const slots = new Set(next.map(({ slot }) => slot))
  screens.value = next
  parked.value = tabs.filter(({ slot }) => slots.has(slot))
  const open = new Set([...next, ...parked.value])
  const closing = before.filter((screen) => !open.has(screen))
  savedScreens.keep(unfinished(), parked.value)

  if (leaving && leaving !== next.at(-1)) {
    somethingMoves()
    leaveField()
    passing.value = move && mayMove() ? { screen: leaving, move } : undefined
    const own = passing.value
    if (own) setTimeout(() => passing.value === own && (passing.value = undefined), slideTime)
  }
  if (shown && shown !== next.at(-1)) {
    run(shown, 'hide')
    shown = undefined
  }
  for (const screen of closing) {
    screen.closed = true
    closeWindows(screen)
    run(screen, 'close')
  }
  // Several moves in one tick are one: a screen that is opened and covered at once never shows.
  void nextTick(tellShown)
  void align()
}

function tellShown() {
  const top = topScreen()
  if (top === shown) return
  shown = top
  if (top?.mounted) run(top, 'show')
}

export function run<K extends keyof ScreenHooks>(
  screen: Screen,
  hook: K,
  ...args: Parameters<ScreenHooks[K]>
): unknown[] {
  return [...(screen.hooks[hook] ?? [])].map((fn) => {
    try {
      return (fn as (...args: unknown[]) => unknown)(...args)
    } catch (error) {
      reportError(error)
    }
  })
}

let lastOpened = { what: '', at: 0 }

/** Puts a screen on top. A double tap opens one. */
export const openScreen = <P extends ScreenPath>(path: P, ...query: Opening<P>) =>
  openInShop(topScreen()?.shop ?? '', path, ...query)

/** The same, with this shop in view. */
export function openInShop<P extends ScreenPath>(shop: string, path: P, ...[query]: Opening<P>) {
  const what = JSON.stringify([path, query, shop])
  const now = performance.now()
  if (what === lastOpened.what && now - lastOpened.at < 500) return
  lastOpened = { what, at: now }
  ahead = []
  change([...screens.value, opened(path, query, shop)], 'push')
}

/** Puts a screen in the place of the current one. */
export function replaceScreen<P extends ScreenPath>(path: P, ...[query]: Opening<P>) {
  ahead = []
  change([...screens.value.slice(0, -1), opened(path, query, topScreen()?.shop ?? '')])
}

/**
 * Shows another tab in the place of this one; both live on, each with its place. A tap on the tab one
 * is on leads to its top. With a query a tab begins anew.
 */
export function showTab<P extends ScreenPath>(path: P, ...[query]: Opening<P>) {
  const now = topScreen()!
  const { slot, shop } = now
  if (now.path === path && !query) return now.toTop?.()
  ahead = []
  const left = parked.value.find((tab) => tab.slot === slot && tab.path === path)
  const tab = left && !query ? left : opened(path, query, shop, slot)
  const others = parked.value.filter((other) => other !== left)
  const tabs = now.path === path ? others : [...others, now]
  change([...screens.value.slice(0, -1), tab], undefined, tabs)
  if (tab === left) void nextTick(() => tab === topScreen() && run(tab, 'tabShown'))
}

function keepPlaces() {
  topScreen()?.keepPlaces?.()
  for (const { id, scrolledTo } of [...screens.value, ...parked.value])
    if (scrolledTo !== undefined) savedScreens.keepPlace(id, scrolledTo)
}

/** A screen with all that was typed into it, for `reopenScreens`. */
export interface LeftScreen extends Omit<SavedScreen, 'id' | 'slot'> {
  memory: Record<string, string>
}

export const freshScreen = (path: ScreenPath): LeftScreen => ({
  path,
  query: {},
  shop: '',
  memory: {},
})

export function leftScreens(): LeftScreen[] {
  keepPlaces()
  return unfinished().map(({ id, path, query, shop }) => ({
    path,
    query,
    shop,
    memory: savedScreens.readMemory(id),
  }))
}

function reopened({ path, query, shop, memory }: LeftScreen) {
  const screen = opened(path, query, shop)
  savedScreens.keepMemory(screen.id, memory)
  return screen
}

/** Puts these screens in the place of all. */
export function reopenScreens(left: LeftScreen[]) {
  ahead = []
  change(left.map(reopened))
}

/** Ends when all screens have saved what they save as they close. They can be seen until the page goes. */
export const saveAll = () =>
  Promise.allSettled([...parked.value, ...screens.value].flatMap((screen) => run(screen, 'close')))

/** Loads the page anew with these screens. Nothing that runs in this one goes on there. */
export function startAnew(left: LeftScreen[]) {
  savedScreens.keep(left.map(reopened), [])
  history.replaceState(history.state, '', screenAddress(left.at(-1)!))
  endPage()
  location.reload()
}

/** Empties the stack first. The one screen shows the own shop. */
export function restartAt<P extends ScreenPath>(path: P, ...[query]: Opening<P>) {
  ahead = []
  change([opened(path, query, '')])
}

/** Closes the top `n` screens without asking them. The first screen stays. */
export const goBack = (n = 1) => closeTop(n, 'back')

function closeTop(n: number, move?: 'back') {
  const rest = screens.value.slice(0, Math.max(1, screens.value.length - n))
  const gone = screens.value.slice(rest.length)
  if (!gone.length) return
  lastOpened.at = -Infinity
  ahead = [...gone.map(savedOf), ...ahead]
  change(rest, move)
}

/** Closes this very screen, wherever in the stack it lies. */
export function closeScreen(screen: Screen) {
  if (screen === topScreen()) return goBack()
  const rest = screens.value.filter((other) => other !== screen)
  if (rest.length) change(rest)
}

/** The same a little later, once somebody could read that its work is done. */
export function finishScreen(screen: Screen, after: number) {
  screen.finished = true
  savedScreens.keep(unfinished(), parked.value)
  setTimeout(closeScreen, after, screen)
}

/** Gives a picker's answer to the screen below, with the question, and closes the picker. */
export function answerFrom(picker: Screen, answer: unknown) {
  const asker = screens.value[screens.value.indexOf(picker) - 1]
  if (picker.closed || !asker) return
  asker.answers.set(picker.path, { answer: copy(answer), asked: picker.query })
  run(asker, 'answered')
  closeScreen(picker)
}

/** Something that lies over a screen, or over all of them, and that a back closes. */
interface Layer {
  close: () => unknown
  screen?: Screen
}
/** In the order in which they came: a back closes the newest, and a screen is asked only when none is left. */
const layers: Layer[] = []

/** Answers what takes it out again. */
export function openLayer(close: Layer['close'], screen?: Screen) {
  const layer = { close, screen }
  layers.push(layer)
  somethingMoves()
  return () => {
    const place = layers.indexOf(layer)
    if (place >= 0) layers.splice(place, 1)
    somethingMoves()
  }
}

function closeNewest(top: Screen) {
  const newest = layers.findLast(({ screen }) => !screen || screen === top)
  newest?.close()
  return newest !== undefined
}

/** Closes what lies over all screens: it concerns somebody who isn't here any more. */
export const closeOverlays = () =>
  layers
    .filter(({ screen }) => !screen)
    .reverse()
    .forEach(({ close }) => close())

/** Asks as a back arrow does: the screen may refuse. */
export async function askBack(asked: BackAsked = { phoneKey: false }) {
  const top = topScreen()
  const answer = top && mayClose(top, asked)
  if ((await answer) && top === topScreen()) goBack()
}

export const closeWindows = (screen: Screen) =>
  screen.windows.filter((popup) => popup.open).forEach((popup) => popup.close())

/** A keyboard's Escape closes what lies over the top screen, never the screen itself. */
function escape({ key, isComposing }: KeyboardEvent) {
  const top = topScreen()
  if (key === 'Escape' && !isComposing && top) closeNewest(top)
}

function mayClose(screen: Screen, asked: BackAsked): boolean | Promise<boolean> {
  if (asked.phoneKey && closeNewest(screen)) return false
  const answers = screen.finished ? [] : run(screen, 'backAsked', asked)
  if (answers.includes(false)) return false
  if (!answers.some((answer) => answer instanceof Promise)) return !showHomeFirst(screen)
  return Promise.all(answers).then(
    (all) => !all.includes(false) && !showHomeFirst(screen),
    () => true,
  )
}

/** From another tab a back leads to the shop's home; a cart that a product has opened leads back there. */
function showHomeFirst(tab: Screen) {
  const home = homeOfTabs(tab.path)
  const came = depthOf(tab) > 0 && !parked.value.some(({ slot }) => slot === tab.slot)
  if (!home || home === tab.path || came || tab !== topScreen()) return false
  showTab(home)
  return true
}

/** The browser's own back and forward. */
async function userMoved(): Promise<void> {
  if (ownMove()) return
  const open = screens.value.length
  const to = depthWanted()
  if (to > open) {
    const again = ahead.splice(0, to - open)
    change([...screens.value, ...again.map(({ path, query, shop }) => opened(path, query, shop))])
    return
  }
  if (to === open) return void align()

  const top = topScreen()!
  let answer = mayClose(top, { phoneKey: true })
  if (answer instanceof Promise) {
    keepEntries(open)
    void align()
    answer = (await answer) && top === topScreen()
    if (!answer) return
    if (open === 1) await travel(-1)
  }
  if (!answer || (historyDepth() < Math.max(1, to) && open > 1)) keepEntries(open)
  if (!answer) void align()
  // From the first screen a back leaves the app.
  else if (open === 1) history.back()
  // An iPhone has slid the screen away itself when somebody swiped.
  else closeTop(open - to, /iPhone|iPad/.test(navigator.userAgent) ? undefined : 'back')
}

const wasReloaded = () =>
  performance
    .getEntriesByType('navigation')
    .some((entry) => 'type' in entry && entry.type === 'reload')

/** Opens the screens of before a reload, or those that the address asks for. */
export function startStack() {
  addEventListener('popstate', userMoved)
  addEventListener('keydown', escape)
  addEventListener('pagehide', keepPlaces)
  history.scrollRestoration = 'manual'
  const open = {
    count: () => screens.value.length,
    address: () => screenAddress(topScreen()!),
    back: () => askBack({ phoneKey: true }),
  }
  const visit = savedScreens.visit()
  const { screens: before, parked: tabs } = savedScreens.read()
  const last = before.at(-1)
  // A reload without a connection, tried again: the browser has forgotten what its entry stands for.
  const forgotten =
    !history.state && !!last && screenAddress(last) === location.pathname + location.search
  const saved = forgotten || history.state?.visit === visit ? before : []
  if (visit && saved.length) {
    followScreens(open, visit, forgotten)
    // A reload may come while the history is still on its way to the top screen.
    const at = forgotten || wasReloaded() ? saved.length : Math.max(1, historyDepth())
    if (!forgotten) keepEntries(at)
    ahead = saved.slice(at)
    screens.value = saved.slice(0, at).map(alive)
    parked.value = tabs.map(alive).filter((tab) => depthOf(tab) >= 0)
  } else {
    followScreens(open, savedScreens.startVisit(), true)
    const asked = screenOfAddress(location)
    const beneath = asked.path === 'pages/login/login' || (asked.isHome && !asked.shop)
    screens.value = [
      ...(beneath ? [] : [opened('pages/shopMall/index', undefined, '')]),
      opened(asked.path, asked.query, asked.shop),
    ]
  }
  savedScreens.keep(screens.value, parked.value)
  shown = topScreen()
  void align()
}
